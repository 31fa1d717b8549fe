/*
 * Plays clips from a list on a figure, one at a time or cross-faded. Starting a clip puts it on
 * the stack; Advance, called by the frame loop, moves time on, raises the events that came due and
 * poses the figure. After a stop the step is zero, so the same pose is written again.
 */
#include "engine/animation/clip_player.h"

namespace engine {

static const Register<ClipPlayer> clipPlayer("ClipPlayer");

void ClipPlayer::Describe(Fields& fields) {
    ENGINE_FIELDS(Clips, Default, PlayOnStart, Speed);
    fields("Play", &ClipPlayer::PlayDefault);
    fields("PlayClip", &ClipPlayer::Play);
    fields("Stop", &ClipPlayer::Stop);
    fields("Rewind", &ClipPlayer::Rewind);
}

std::shared_ptr<Clip> ClipPlayer::Find(std::string_view name) const {
    if (name.empty()) name = Default;
    for (auto& clip : Clips)
        if (clip && (name.empty() || clip->Name == name)) return clip;
    return nullptr;
}

void ClipPlayer::Play(std::string_view clip) { CrossFade(clip, 0); }
void ClipPlayer::CrossFade(std::string_view name, float seconds) {
    auto clip = Find(name);
    if (!clip) return;
    _clips.Start(std::move(clip), 0, 1, seconds);
    _stopped = false;
}
void ClipPlayer::Stop() { _stopped = true; }
void ClipPlayer::Rewind() {
    // Leaves _stopped as it is, so a stopped player goes back to the first picture and holds it
    // there.
    if (auto* top = _clips.Top()) _clips.Start(std::shared_ptr(top->clip), 0, 1);
}
bool ClipPlayer::Playing() const { return !_stopped && _clips.Top() && !_clips.Top()->HasRunOut(); }

void ClipPlayer::OnEnabled() {
    ClipPlaying::OnEnabled();
    if (PlayOnStart) Play();
}

void ClipPlayer::Advance(float seconds) {
    if (!_clips.Top()) return;
    double step = _stopped ? 0 : std::max(0., double(seconds) * double(Speed));
    _clips.AdvanceCovered(step, _due);
    _clips.AdvanceTop(step, _due);
    ClipStack::Raise(_due, this);
    // An event raised just before may have doomed or disabled this player, so both are asked
    // before the rig moves anything.
    if (Doomed() || !ActiveAndEnabled()) return;
    _rig.Begin();
    _clips.Pose(_rig, Object());
    _rig.EndLayer(1);
    _rig.Apply();
}
}

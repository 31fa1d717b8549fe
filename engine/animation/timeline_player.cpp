/*
 * Carries the playing timelines forward once in each frame. A player copies the tracks of its
 * timeline into a Run when they are first needed, and keeps it until it gets another timeline or
 * goes. Advance closes the clips that were left, passes the ends up to the new time, and then
 * shows objects and behaviours there. Hooks of the game run in between and may stop, move or
 * rebind the player, so each step asks GoesOn afterwards and holds the Run by a pointer of its
 * own.
 */
#include "engine/animation/timeline_player.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/scene/frame.h"
#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

static const Register<TimelinePlayer> timelinePlayer("TimelinePlayer");

// ---- The tracks of one playing

struct TimelinePlayer::Run {
    // A clip with a behaviour.
    struct Part {
        // The index of its track in the tracks of the Run.
        std::size_t track;
        std::shared_ptr<TimelineBehaviour> behaviour;
        double start, end;

        // It has begun and has not ended. So it stays when the player stops inside of it.
        bool isOpen = false;

        bool Contains(double time) const { return time >= start && time < end; }

        // A clip from 2 to 5 that is stopped at 4 reports 2 and a frame of 0; once it has ended it
        // reports 3 and the length of the frame. After a jump to before its start it reports 0.
        void Pause(double time, double frame) {
            double length = behaviour->ClipLength();
            bool hasEnded = time >= end;
            // Rounding must not make an end of a stop inside the clip.
            double local = hasEnded ? length : std::clamp(time - start, 0., std::nextafter(length, 0.));
            Guard("a behaviour of a timeline", [&] { behaviour->OnPaused(local, hasEnded ? frame : 0); });
        }
    };

    // The figure that an animation track moves now.
    struct Figure {
        Ref<SceneObject> object;
        Ref<ClipPlaying> halted;
        Rig rig;

        // The figure returns to where it stands by itself, and its own clips go on.
        void LetGo() {
            // The rig goes first, so that the figure's own clips start from its rest and not from
            // the timeline's pose. Calling this again does no harm.
            rig.Release();
            if (halted) halted->SetHalted(false);
            halted = nullptr;
            object = nullptr;
        }
    };

    std::shared_ptr<engine::Timeline> timeline;
    std::vector<Track> tracks;
    std::vector<Part> parts;
    // One for each track, by the same index. Those of other kinds of tracks stay empty.
    std::vector<Figure> figures;

    bool IsMuted(const Part& part) const { return tracks[part.track].Muted; }

    // The clip that shows at a time. The last moment of the timeline still shows those that end there.
    const Timeline::Clip* ClipAt(const Track& track, double time) const {
        bool isLast = time >= timeline->Length();
        // Where clips overlap, the first in the list shows.
        for (auto& clip : track.Clips)
            if (clip.Contains(time) || (isLast && clip.Length > 0 && clip.End() >= time)) return &clip;
        return nullptr;
    }

    void Pose(std::size_t index, double time) {
        auto& track = tracks[index];
        auto& figure = figures[index];
        Ref<SceneObject> object = track.Muted ? nullptr : track.Object;
        const Timeline::Clip* clip = ClipAt(track, time);
        if (!clip || !clip->Animation) object = nullptr;
        // In a gap between clips, when muted or when the track gets another object, the old figure
        // is released before a new one is taken.
        if (figure.object != object || !object) figure.LetGo();
        if (!object) return;
        if (!figure.object) {
            figure.object = object;
            figure.halted = object->Find<ClipPlaying>();
            // Otherwise the figure's own clips and the timeline would both write its pose.
            if (figure.halted) figure.halted->SetHalted(true);
        }
        figure.rig.Begin();
        // A clip that starts at 4 and begins with second 1 of its movement shows second 2.5 at a
        // time of 5.5.
        figure.rig.Add(clip->Animation, time - clip->Start + clip->From, 1, *object);
        figure.rig.EndLayer(1);
        figure.rig.Apply();
    }

    // Figures with clips of their own go on with these, all others keep their pose.
    void Rest() {
        for (auto& figure : figures)
            if (figure.halted) figure.LetGo();
    }
};

// Makes an instance of the same derived class and copies the fields that it describes. Others keep
// their initial values.
static std::shared_ptr<TimelineBehaviour> CopyOf(const TimelineBehaviour& authored) {
    const Type& type = *Type::Of(typeid(authored));
    std::shared_ptr<TimelineBehaviour> made(type.MakeAs<TimelineBehaviour>());
    for (auto& field : type.AllFields()) CopyValue(field.In(made.get()), field.In(&authored), *field.kind);
    return made;
}

// Hidden objects count as well, since an activation track may have to switch on one that is off.
// Of several with the name, the first below the top is taken, and the top itself may be it.
static Ref<SceneObject> FindBelow(const SceneObject& top, const std::string& name) {
    for (auto& object : FindObjects(name, Hidden::Include))
        for (auto above = object; above; above = above->Parent())
            if (above.Get() == &top) return object;
    return nullptr;
}

TimelinePlayer::Run& TimelinePlayer::Ready() {
    // This also holds without a timeline: the empty Run is then used again.
    if (_run && _run->timeline == _timeline) return *_run;
    End();
    auto run = _run = std::make_shared<Run>();
    run->timeline = _timeline;
    if (!_timeline) return *run;
    for (auto& written : _timeline->Tracks()) {
        Track track{written};
        track.Object = FindBelow(Object(), written.ObjectName);
        for (auto& clip : track.Clips) {
            if (!clip.Behaviour) continue;
            // Copying the track copied only the pointer, so without this all players would share
            // one behaviour and its state.
            clip.Behaviour = CopyOf(*clip.Behaviour);
            clip.Behaviour->_player = this;
            clip.Behaviour->_start = clip.Start;
            clip.Behaviour->_length = clip.Length;
            run->parts.push_back({run->tracks.size(), clip.Behaviour, clip.Start, clip.End()});
        }
        run->tracks.push_back(std::move(track));
    }
    run->figures.resize(run->tracks.size());
    // The hooks come after all tracks are complete, so that one of them can ask for Tracks() and
    // gets this Run instead of a second one.
    for (auto& part : run->parts) Guard("a behaviour of a timeline", [&] { part.behaviour->OnCreated(); });
    return *run;
}

void TimelinePlayer::End() {
    // Emptied first, so that a hook which leads back here finds nothing, and OnDestroyed comes
    // once.
    auto run = std::exchange(_run, nullptr);
    if (!run) return;
    run->Rest();
    for (auto& part : run->parts) Guard("a behaviour of a timeline", [&] { part.behaviour->OnDestroyed(); });
}

std::span<TimelinePlayer::Track> TimelinePlayer::Tracks() { return Ready().tracks; }

// ---- Play and stop

namespace {
struct TimelinePlayers {
    // Those that play, and the copy that a frame walks through.
    std::vector<Ref<TimelinePlayer>> playing, walk;
};
Global<TimelinePlayers> players;

// Before the animators, so that a figure which a timeline lets go of doesn't stand still for a frame.
const FrameStep timelines(Phase::Animation, 50, [] {
    auto& walk = players->walk;
    // Hooks may start players, which would disturb a walk through the list itself. Those that are
    // started now come in the next frame.
    walk = players->playing;
    for (auto& player : walk)
        if (player && player->Playing() && !player->Doomed() && player->ActiveAndEnabled())
            Guard("a timeline", [&] { player->Advance(double(Time->FrameTime())); });
    // Stop leaves the player in the list, and it is removed here. One that is inactive but still
    // playing stays and goes on later.
    std::erase_if(players->playing, [](auto& player) { return !player || !player->Playing(); });
});
}

void TimelinePlayer::Describe(Fields& fields) {
    fields("Timeline", _timeline);
    ENGINE_FIELDS(PlayOnStart);
    fields("Play", &TimelinePlayer::Play);
    fields("Stop", &TimelinePlayer::Stop);
}

void TimelinePlayer::OnStart() {
    if (PlayOnStart) Play();
}
void TimelinePlayer::OnDestroyed() {
    // Stop isn't called, so open clips get OnDestroyed without an OnPaused.
    _playing = false;
    End();
}

void TimelinePlayer::SetTimeline(std::shared_ptr<engine::Timeline> timeline) {
    // The old Run must still be there for this, because its open clips are paused with the old
    // time.
    Stop();
    End();
    _timeline = std::move(timeline);
    SetTime(0);
}

void TimelinePlayer::SetTime(double seconds) {
    _time = std::clamp(seconds, 0., Length());
    // The next frame then shows exactly this time, without adding its own length. An Advance that
    // is under way sees the flag in GoesOn and breaks off.
    _isNew = true;
    _isOver = false;
}

void TimelinePlayer::Play() {
    if (!_timeline || _playing) return;
    // After the end it begins anew, otherwise it goes on from where it stopped.
    SetTime(_isOver ? 0 : _time);
    _playing = true;
    auto& playing = players->playing;
    if (std::ranges::find(playing, Ref(this)) == playing.end()) playing.push_back(this);
}

void TimelinePlayer::Stop() {
    if (!std::exchange(_playing, false) || !_run) return;
    auto run = _run;
    run->Rest();
    // A hook may move the time. The remaining clips are still paused at the one where the player
    // stopped.
    double time = _time;
    for (auto& part : run->parts) {
        if (!part.isOpen) continue;
        part.isOpen = part.Contains(time);
        part.Pause(time, 0);
    }
}

// ---- The frame

bool TimelinePlayer::GoesOn(const std::shared_ptr<Run>& run) const { return _playing && !_isNew && _run == run; }

void TimelinePlayer::Advance(double seconds) {
    Ready();
    auto run = _run;
    // At 0.9 with a frame of 0.2 the target is 1.1. A clip that ends at 1 is closed at 1 by
    // PassEnds before the time goes on.
    double target = std::exchange(_isNew, false) ? _time : std::min(_time + seconds, Length());
    if (!LeaveClips(run, seconds) || !PassEnds(run, target, seconds)) return;
    _time = target;
    if (!ShowObjects(run) || !ShowBehaviours(run) || _time < Length()) return;
    _playing = false;
    _isOver = true;
    run->Rest();
}

bool TimelinePlayer::LeaveClips(const std::shared_ptr<Run>& run, double seconds) {
    for (auto& part : run->parts) {
        if (!part.isOpen || (part.Contains(_time) && !run->IsMuted(part))) continue;
        // Closed before the hook runs, so that a Stop inside it doesn't pause this clip a second
        // time.
        part.isOpen = false;
        part.Pause(_time, seconds);
        if (!GoesOn(run)) return false;
    }
    return true;
}

// Goes from one end to the next up to the target, so clips close in the order of their ends even
// in a long frame. After a jump the target is the time itself, and clips that were jumped over
// don't run.
bool TimelinePlayer::PassEnds(const std::shared_ptr<Run>& run, double target, double seconds) {
    for (;;) {
        double next = std::numeric_limits<double>::infinity();
        // Only ends after the current time count, so each round moves forward and the loop comes
        // to an end. Clips without length are left out.
        for (auto& part : run->parts)
            if (part.end > std::max(_time, part.start) && !run->IsMuted(part)) next = std::min(next, part.end);
        if (next > target) return true;
        // A clip that is shorter than a frame has one all the same.
        for (auto& part : run->parts) {
            if (part.isOpen || part.end != next || part.start >= next || run->IsMuted(part)) continue;
            // A clip from 1.00 to 1.01 in a frame from 0.99 to 1.02 is shown once at 1.00 and
            // closed at 1.01. The time never goes back when several clips end together.
            _time = std::max(_time, part.start);
            part.isOpen = true;
            Guard("a behaviour of a timeline", [&] {
                part.behaviour->OnBeforeFrame(1);
                part.behaviour->OnFrame(1, run->tracks[part.track].Object);
            });
            if (!GoesOn(run)) return false;
        }
        _time = next;
        if (!LeaveClips(run, seconds)) return false;
    }
}

bool TimelinePlayer::ShowObjects(const std::shared_ptr<Run>& run) {
    for (std::size_t i = 0; i < run->tracks.size(); i++) {
        auto& track = run->tracks[i];
        // A muted activation leaves its object as it is. A muted animation still goes to Pose,
        // which lets its figure go.
        if (track.Kind == Timeline::Kind::Activation && track.Object && !track.Muted)
            track.Object->SetActive(run->ClipAt(track, _time));
        if (track.Kind == Timeline::Kind::Animation) run->Pose(i, _time);
        // Both run the hooks of what they switch.
        if (!GoesOn(run)) return false;
    }
    return true;
}

bool TimelinePlayer::ShowBehaviours(const std::shared_ptr<Run>& run) {
    for (auto& part : run->parts) {
        // Set before the hook, so that a Stop inside it pauses this clip too.
        part.isOpen = part.Contains(_time) && !run->IsMuted(part);
        if (part.isOpen) Guard("a behaviour of a timeline", [&] { part.behaviour->OnBeforeFrame(1); });
        if (!GoesOn(run)) return false;
    }
    // A second walk, so that what OnBeforeFrame prepares in one clip is ready for OnFrame in all
    // the others.
    for (auto& part : run->parts) {
        auto show = [&] { part.behaviour->OnFrame(1, run->tracks[part.track].Object); };
        if (part.isOpen) Guard("a behaviour of a timeline", show);
        if (!GoesOn(run)) return false;
    }
    return true;
}
}

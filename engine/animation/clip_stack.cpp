#include "engine/animation/clip_stack.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include <algorithm>

namespace engine {

// More fades at a time can't be told apart.
static constexpr std::size_t MostPlaying = 4;

void ClipStack::Start(std::shared_ptr<Clip> clip, double position, float speed, float fadeSeconds) {
    // Nobody has seen the last one yet, so it goes at once.
    if (!_playing.empty() && _playing.back().isNew) _playing.pop_back();
    // What time has not reached in this frame may have events up to this very moment, so it goes later.
    if (!(fadeSeconds > 0))
        std::erase_if(_playing, [](const Playing& playing) { return playing.moved == Time->Frame(); });
    if (_playing.size() == MostPlaying) _playing.erase(_playing.begin());
    _playing.reserve(MostPlaying);
    _playing.push_back({std::move(clip), position, speed, fadeSeconds, 0, true, Time->Frame()});
}

// An event belongs to the moment of its time in each loop. Every frame compares the same moments with where the last
// one ended, so none is lost or raised twice.
static void AddEvents(const ClipStack::Playing& playing, double from, double to, std::vector<ClipStack::Due>& due) {
    auto& clip = *playing.clip;
    if (clip.Events.empty()) return;
    double length = clip.Duration();
    double first = clip.Looping ? std::max(std::floor(from / length) - 1, 0.0) : 0;
    double last = clip.Looping ? std::floor(to / length) : 0;
    for (double loop = first; loop <= last; loop++)
        for (auto& event : clip.Events) {
            double moment = loop * length + event.time;
            if ((moment > from || (playing.isNew && moment == from)) && moment <= to)
                due.push_back({playing.clip, &event});
        }
}

void ClipStack::Advance(Playing& playing, double seconds, std::vector<Due>& due, double atLeast) {
    if (playing.asked == Time->Frame()) seconds = 0;
    double from = playing.position;
    double step = seconds * double(playing.speed);
    // A speed may be endless.
    if (step > 0) playing.position += std::min(step, 1000 * playing.clip->Duration());
    playing.position = std::max(playing.position, atLeast);
    playing.faded += float(seconds);
    AddEvents(playing, from, playing.position, due);
    playing.isNew = false;
    playing.moved = Time->Frame();
}
void ClipStack::AdvanceCovered(double seconds, std::vector<Due>& due, bool onlyNewest) {
    std::size_t top = _playing.size() - 1;
    for (std::size_t i = onlyNewest && top > 0 ? top - 1 : 0; i + 1 < _playing.size(); i++)
        Advance(_playing[i], seconds, due);
}
void ClipStack::AdvanceTop(double seconds, std::vector<Due>& due, double atLeast) {
    if (_playing.empty()) return;
    Advance(_playing.back(), seconds, due, atLeast);
    std::size_t first = _playing.size() - 1;
    while (first > 0 && _playing[first].Weight() < 1) first--;
    _playing.erase(_playing.begin(), _playing.begin() + std::ptrdiff_t(first));
}

void ClipStack::Wait() {
    if (!_playing.empty() && _playing.back().isNew) _playing.back().asked = Time->Frame();
}

void ClipStack::Pose(Rig& rig, SceneObject& figure) const {
    for (auto& playing : _playing)
        rig.Add(playing.clip, playing.position, &playing == &_playing[0] ? 1 : playing.Weight(), figure);
}

void ClipStack::Raise(std::vector<Due>& due, Ref<Component> player) {
    for (std::size_t i = 0; i < due.size() && player && !player->Doomed() && player->ActiveAndEnabled(); i++) {
        Due next = due[i];
        player->Object().Send(next.event->operation, next.event->argument);
    }
    due.clear();
}

// ---- Phase 7

namespace {

struct Players {
    // Those that are active, in the order of their objects, and the copy that a frame walks through.
    std::vector<Ref<ClipPlaying>> active, walk;

    // Those that an animation has brought up.
    std::vector<Ref<ClipPlaying>> late;
    bool isWalking = false;

    // Those whose canvas may still wait for its pictures: nobody would see them begin.
    std::vector<Ref<ClipPlaying>> unseen;
};
Global<Players> players;

bool IsUnseen(const Ref<ClipPlaying>& player) {
    auto canvas = player ? player->Object().FindAbove<Canvas>() : nullptr;
    auto root = canvas ? canvas->Root() : nullptr;
    return root && root->ActiveAndEnabled() && !root->Shows();
}

const FrameStep animation(Phase::Animation, 100, [] {
    auto& walk = players->walk;
    walk = players->active;
    std::erase_if(players->unseen, [](auto& player) { return !IsUnseen(player); });
    auto advance = [](const std::vector<Ref<ClipPlaying>>& all, float seconds) {
        for (auto& player : all) {
            if (!player || player->Doomed() || !player->ActiveAndEnabled() || player->Halted()) continue;
            bool waits = std::ranges::find(players->unseen, player) != players->unseen.end();
            Guard("an animation", [&] { player->Advance(waits ? 0 : seconds); });
        }
    };
    players->isWalking = true;
    advance(walk, Time->FrameTime());
    players->isWalking = false;
    // They are seen in this frame already.
    advance(std::exchange(players->late, {}), 0);
});
}

void ClipPlaying::OnEnabled() {
    auto& active = players->active;
    auto after = std::ranges::upper_bound(
        active, Object().Id(), {}, [](const Ref<ClipPlaying>& player) { return player ? player->Object().Id() : 0; });
    active.insert(after, this);
    players->unseen.push_back(this);
    if (players->isWalking) players->late.push_back(this);
}
void ClipPlaying::SetHalted(bool halted) {
    if (std::exchange(_halted, halted) != halted && halted) _rig.Release();
}
void ClipPlaying::OnDisabled() { std::erase(players->active, Ref<ClipPlaying>(this)); }
}

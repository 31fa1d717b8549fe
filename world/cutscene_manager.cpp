/*
 * Makes the newest cutscene reachable from everywhere, and reports the end of its timeline by
 * comparing each frame with the one before.
 */
#include "world/cutscene_manager.h"
#include "engine/animation/timeline_player.h"

static const engine::Register<CutsceneManager> registered("CutsceneManager");
static constinit engine::Global<engine::Ref<CutsceneManager>> current;

engine::Ref<CutsceneManager> CutsceneManager::instance() { return *current; }

void CutsceneManager::OnCreated() { *current = this; }
void CutsceneManager::OnDestroyed() {
    // A newer cutscene may have taken the place, and then it keeps it.
    if (*current == this) *current = nullptr;
}

void CutsceneManager::OnUpdate() {
    auto director = Object().Find<engine::TimelinePlayer>();
    bool isPlaying = director && director->Playing();
    // Fires once for each change from playing to not playing.
    if (std::exchange(_hasPlayed, isPlaying) && !isPlaying) CompletedEvent.Invoke();
}

void CutsceneManager::SkipCutscene() {
    constexpr double lastMoment = 0.1;
    auto director = Object().Find<engine::TimelinePlayer>();
    if (!director) return;
    // Never jumps back: at 9.95 of 10 it stays there instead of going to 9.9.
    director->SetTime(std::max(director->Length() - lastMoment, director->Time()));
    director->Play();
}

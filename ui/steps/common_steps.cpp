/*
 * Holds the small steps that flows are chained from, and the test for a quiet world. Most steps do
 * their work in OnEnter and call ExitState in the same call, so the next can follow; ActionDelay
 * alone stays and counts frames. Steps derived from ActionSkippable are checked before they enter
 * and may be passed over.
 */
#include "ui/steps/common_steps.h"
#include "app/game/world_touch.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include "engine/base/routine.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/transition_manager.h"

static const engine::Register<ActionDelay> delay("ActionDelay");
static const engine::Register<ActionFunction> function("ActionFunction");
static const engine::Register<ActionSetHUDState> setHUDState("ActionSetHUDState");
static const engine::Register<ActionSetGameState> setGameState("ActionSetGameState");
static const engine::Register<ActionShowResourcesHUD> showResourcesHUD("ActionShowResourcesHUD");

bool IsWorldQuiet() {
    return ServiceManager::WorldTouch().IsWorldIdle() && !MenuManager->HasNonResidentMenu() &&
           !TransitionManager::HasTransition();
}
static engine::Routine WaitForQuiet(std::function<void()> action) {
    // The action is a parameter by value because the routine outlives the call that started it.
    co_await engine::Until(&IsWorldQuiet);
    action();
}
void WhenWorldIsQuiet(std::function<void()> action) { engine::Start(*GameManager, &WaitForQuiet, std::move(action)); }

void NotifyWorldStateChanged() {
    if (auto* precaching = ServiceManager::AssetManager().PCManager()) precaching->CacheNext();
    GlobalEvent->WorldStateChanged.Invoke();
}

void ActionSkippable::OnWillEnter() {
    // Passed over only when the skip has been noted and no cutscene is set any more.
    if (!GameManager->CutsceneDidSkip || GameManager->Cutscene) return;
    OnSkipped(false);
    ExitState();
}

void ActionDelay::OnUpdate() {
    _time += engine::Time->FrameTime();
    // A delay of 0.5 with frames of 0.2 ends on the third update, at 0.6. A delay of 0 still waits
    // for the first update.
    if (_time >= _delay) ExitState();
}
void ActionDelay::OnSkipped(bool didEnter) {
    // A step that hasn't entered is ended by OnWillEnter itself, so exiting here as well would do
    // it twice.
    if (didEnter) ExitState();
}

void ActionFunction::OnEnter() {
    if (_function) _function();
    ExitState();
}

void ActionSetHUDState::OnEnter() {
    if (GameManager->State() != GameState::TITLE) GameManager->SetHUDState(_state);
    // Comes after the HUD state is set, so that listeners find the new one.
    if (_state == HUDState::ALL) GlobalEvent->WorldGivenBack.Invoke();
    ExitState();
}

void ActionSetGameState::OnEnter() {
    GameManager->SetState(_state);
    // Other states leave the camera's lock as it is.
    if (_state == GameState::WORLD) CameraManager->Lock(false);
    ExitState();
}

void ActionShowResourcesHUD::OnEnter() {
    ResourcesHUD::ShowAll(_show);
    ExitState();
}

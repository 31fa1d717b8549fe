/*
 * Small steps for story flows: a wait, a function call, and a change of HUD or game state. All but
 * the wait end within their own OnEnter.
 */
#include "story/common_steps.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"

static const engine::Register<ActionDelay> delay("ActionDelay");
static const engine::Register<ActionFunction> function("ActionFunction");
static const engine::Register<ActionSetHUDState> setHUDState("ActionSetHUDState");
static const engine::Register<ActionSetGameState> setGameState("ActionSetGameState");

// Passes false because OnEnter hasn't run yet. ActionDelay then leaves the exit to this method, so
// the step ends only once.
void ActionSkippable::OnWillEnter() {
    if (!GameManager->CutsceneDidSkip) return;
    OnSkipped(false);
    ExitState();
}

void ActionDelay::OnUpdate() {
    _time += engine::Time->FrameTime();
    if (_time >= _delay) ExitState();
}
void ActionDelay::OnSkipped(bool didEnter) {
    if (didEnter) ExitState();
}

void ActionFunction::OnEnter() {
    if (_function) _function();
    ExitState();
}

void ActionSetHUDState::OnEnter() {
    if (GameManager->State() != GameState::TITLE) GameManager->SetHUDState(_state);
    ExitState();
}

void ActionSetGameState::OnEnter() {
    GameManager->SetState(_state);
    ExitState();
}

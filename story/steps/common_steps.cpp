/*
 * Small steps for any flow: wait, call a function, set the HUD or the game state, show the
 * resources. ActionSkippable adds the rule for steps that follow a skipped cutscene. Bringing back
 * the whole HUD also tells the news, through ActionFSM at once or, if an idle event is requested,
 * when WorldIdle comes.
 */
#include "story/steps/common_steps.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include "story/flow/idle_steps.h"
#include "story/flow/promotion_steps.h"
#include "ui/resources_hud.h"
#include "world/camera_manager.h"
#include "world/cutscene_manager.h"

static const engine::Register<ActionDelay> delay("ActionDelay");
static const engine::Register<ActionFunction> function("ActionFunction");
static const engine::Register<ActionSetHUDState> setHUDState("ActionSetHUDState");
static const engine::Register<ActionSetGameState> setGameState("ActionSetGameState");
static const engine::Register<ActionShowResourcesHUD> showResourcesHUD("ActionShowResourcesHUD");

// Once a skipped cutscene is no longer active, the step is passed over: it hears OnSkipped(false)
// and is ended here, so an override needn't exit for that case.
void ActionSkippable::OnWillEnter() {
    if (!GameManager->CutsceneDidSkip || CutsceneManager::IsActive()) return;
    OnSkipped(false);
    ExitState();
}

// The step ends on the first frame that reaches the delay: 0.1 with frames of 0.04 ends on the
// third, at 0.12.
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

static void TellNewsWhenIdle() {
    // It listens for one idle moment only. If ActionFSM has other steps by then, the news is
    // dropped.
    GlobalEvent->WorldIdle.UnRegister(&TellNewsWhenIdle);
    auto& machine = GameManager->ActionFSM;
    if (!machine || !machine->IsEmpty()) return;
    machine->Chain(std::make_shared<ActionHandleContextLink>());
    machine->Chain(std::make_shared<ActionMapReady>());
    machine->Chain(std::make_shared<ActionMapSale>());
    machine->PushChain();
}
static void TellNews() {
    if (GameManager->IdleEventRequested()) {
        // Once, however often the bars came back.
        GlobalEvent->WorldIdle.UnRegister(&TellNewsWhenIdle);
        return GlobalEvent->WorldIdle.Register(&TellNewsWhenIdle);
    }
    auto& machine = GameManager->ActionFSM;
    if (!machine) return;
    machine->PushNext(std::make_shared<ActionHandleContextLink>());
    machine->PushNext(std::make_shared<ActionMapReady>());
    machine->PushNext(std::make_shared<ActionMapSale>());
}

void ActionSetHUDState::OnEnter() {
    // The title screen keeps its HUD state, but ALL tells the news even there.
    if (GameManager->State() != GameState::TITLE) GameManager->SetHUDState(_state);
    if (_state == HUDState::ALL) TellNews();
    ExitState();
}

void ActionSetGameState::OnEnter() {
    GameManager->SetState(_state);
    if (_state == GameState::WORLD) CameraManager->Lock(false);
    ExitState();
}

void ActionShowResourcesHUD::OnEnter() {
    ResourcesHUD::ShowAll(_show);
    ExitState();
}

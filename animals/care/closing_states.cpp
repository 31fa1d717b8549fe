/*
 * Ends a visit and hands the player back to the world. ClosingInteractionState first lets the
 * animal wave, and closes when that animation ends, at a touch, or at once if there is no wave.
 * QuickCloseInteractionState skips all that. Both finish in LeaveFor, which chains the steps,
 * pushes them and empties the visit's own state machine.
 */
#include "animals/care/closing_states.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/interact_animal_animations.h"
#include "core/events/global_event.h"
#include "services/input_controller.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"

using AnimalInteractManager::Now;

static const Register<ClosingInteractionState> closing("ClosingInteractionState");
static const Register<QuickCloseInteractionState> quickClose("QuickCloseInteractionState");

// Closes the menu, and gives the player back to the world. What still waits on the machine would go on in the next visit.
static void LeaveFor(const Ref<AnimalInteractController>& controller) {
    // The panel lies in the menu.
    CareTutorials::End({});
    // CloseView chains the leaves before it calls this, so the menu goes after them. The lambda
    // holds its own Ref to the menu because the step runs later.
    Chain<ActionFunction>([menu = Ref<SceneObject>(controller->Object())] { MenuManager->PopMenu(menu); });
    Chain<ActionSetGameState>(GameState::WORLD);
    GameManager->ActionFSM->PushChain();
    GameManager->AnimalInteractFSM->PopAll();
}

ClosingInteractionState::ClosingInteractionState() : AnimalInteractInteractionState(StateType::Closing) {
    // Both lists exist but are empty, so nothing is named that could follow or interrupt the
    // closing.
    ValidTransitions.emplace();
    ValidActions.emplace();
}

void ClosingInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    if (!Now->InteractView || Now->InteractView->IsSkipped) return CloseView("");
    // Registered before the wave starts, so that its end can't be missed. If there is no wave, the
    // call below closes at once.
    GlobalEvent->AnimalAnimationEndedEvent.Register(this, &ClosingInteractionState::CloseView);
    if (!Now->InteractView->WaveGoodbye()) CloseView("");
}

void ClosingInteractionState::OnUpdate() {
    if (InputController::Now->TapDown) CloseView("");
}

void ClosingInteractionState::CloseView(const std::string& animName) {
    // The end of another animation is ignored. A touch and the end of the wave can both arrive,
    // and _isClosed keeps the second from chaining the steps again.
    if (!MainCtrl || _isClosed || (!animName.empty() && animName != "INT_Goodbye_01")) return;
    _isClosed = true;
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &ClosingInteractionState::CloseView);
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    LeaveFor(MainCtrl);
}

void ClosingInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    // Needed for a state that is left before CloseView got to its own unregistering.
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &ClosingInteractionState::CloseView);
}

void QuickCloseInteractionState::QuickClose() {
    if (MainCtrl) LeaveFor(MainCtrl);
}

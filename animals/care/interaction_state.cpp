/*
 * Holds what the steps of a visit share: the base state, the factory that turns a type into a
 * state object, and the helpers for explanations. A state listens for the skip event from OnEnter
 * to OnExit and announces both moments with its type. Subclasses that override these two have to
 * call the base version, or skipping and the announcements are lost.
 */
#include "animals/care/interaction_state.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/closing_states.h"
#include "animals/care/collections_state.h"
#include "animals/care/play_states.h"
#include "animals/care/washing_states.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_tutorials.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/tutorials.h"

using AnimalInteractManager::Now;

AnimalInteractInteractionState::AnimalInteractInteractionState(StateType state)
    : State(state), MainCtrl(AnimalInteractController::instance()) {}

void AnimalInteractInteractionState::OnEnter() {
    // OnSkip is virtual, so this one registration reaches the override of the subclass.
    Now->SkipInteractionEvent.Register(this, &AnimalInteractInteractionState::OnSkip);
    Now->EnteredInteractionStateEvent.Invoke(State);
}
void AnimalInteractInteractionState::OnExit() {
    Now->SkipInteractionEvent.UnRegister(this, &AnimalInteractInteractionState::OnSkip);
    Now->ExitedInteractionStateEvent.Invoke(State);
}

// A missing list allows everything, an empty one nothing. With the single entry Closing, as in the
// drink, Closing passes and Rinsing doesn't.
template <class T> static bool Allows(const std::optional<std::vector<T>>& list, T wanted) {
    return !list || std::ranges::find(*list, wanted) != list->end();
}
bool AnimalInteractInteractionState::CanTransitionTo(StateType next) const { return Allows(ValidTransitions, next); }
bool AnimalInteractInteractionState::CanPerformAction(ActionType action) const { return Allows(ValidActions, action); }

// Each call makes a new object, so counters and flags of an earlier visit don't carry over. A type
// without a case gives an empty pointer.
std::shared_ptr<AnimalInteractInteractionState> MakeInteractionState(AnimalInteractManager::InteractStateType type) {
    using enum AnimalInteractManager::InteractStateType;
    switch (type) {
    case Scrubbing: return std::make_shared<ScrubbingInteractionState>();
    case Rinsing: return std::make_shared<RinsingInteractionState>();
    case Closing: return std::make_shared<ClosingInteractionState>();
    case QuickClose: return std::make_shared<QuickCloseInteractionState>();
    case WashingEnd: return std::make_shared<WashingEndState>();
    case Bubbles: return std::make_shared<BubblesInteractionState>();
    case Skateboard: return std::make_shared<SkateboardInteractionState>();
    case Ball: return std::make_shared<BallInteractionState>();
    case Feeding: return std::make_shared<FeedingInteractionState>();
    case DressUp: return std::make_shared<DressUpInteractionState>();
    case Drinking: return std::make_shared<DrinkInteractionState>();
    case Collections: return std::make_shared<CollectionsInteractionState>();
    }
    return {};
}

// ---------------------------------------------------------------------- What is explained

void CareTutorials::Play(std::string_view tutorial) {
    auto tutorials = Tutorials::instance();
    if (!tutorials) return;
    tutorials->PlayTutorial(tutorial, false, true);
    // Marked when it is shown, not when End closes it. Without a Tutorials instance the mark isn't
    // set, so PlayFirstTime tries again next time.
    PlayerState::TutorialCompleted(tutorial, true, true);
}
void CareTutorials::PlayFirstTime(std::string_view tutorial) {
    if (!PlayerState::IsTutorialCompleted(tutorial)) Play(tutorial);
}
// The steps are just reported; they don't select what is ended, which is whatever plays at the
// moment. If nothing plays, nothing is reported, so callers may call this on each tap.
bool CareTutorials::End(std::initializer_list<std::string_view> steps) {
    if (!Tutorials::IsPlayingTutorial()) return false;
    Tutorials::EndCurrentTutorial();
    for (auto step : steps) ServiceManager::Analytics().TutorialStep(step, "interact");
    return true;
}
// For number 2 most animals, and a missing one, give WashAnimal-2; the elephant and the aardvark
// get a name of their own before the number.
std::string CareTutorials::WashingStep(int number) {
    auto* animal = Now->MainAnimalData;
    std::string name = animal ? animal->Name : "", who;
    if (name == AnimalConfig::ELEPHANT) who = "Emma-";
    if (name == AnimalConfig::AARDVARK) who = "Arvind-";
    return "WashAnimal-" + who + std::to_string(number);
}

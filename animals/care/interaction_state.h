#pragma once
#include "animals/care/animal_interact_manager.h"
#include "core/flow/fsm.h"
#include <optional>

class AnimalInteractController;

// A step of a visit to an animal. It says which steps may follow, and what the player may do meanwhile.
class AnimalInteractInteractionState : public FSMBase {
public:
    using StateType = AnimalInteractManager::InteractStateType;
    using ActionType = AnimalInteractManager::InteractActionType;

    void OnEnter() override;
    void OnExit() override;

    // The player doesn't want to see the rest.
    virtual void OnSkip() {}

    bool CanTransitionTo(StateType next) const;
    bool CanPerformAction(ActionType action) const;
    const StateType State;

protected:
    explicit AnimalInteractInteractionState(StateType state);

    // None means all.
    std::optional<std::vector<StateType>> ValidTransitions;
    std::optional<std::vector<ActionType>> ValidActions;

    Ref<AnimalInteractController> MainCtrl;
};

// A new one of that kind.
std::shared_ptr<AnimalInteractInteractionState> MakeInteractionState(AnimalInteractManager::InteractStateType type);

// What a visit explains. Each panel comes once, and says in which step the player was when he had understood.
namespace CareTutorials {

// Plays one and marks it as seen.
void Play(std::string_view tutorial);
void PlayFirstTime(std::string_view tutorial);

// Ends the one that plays, if any. Answers whether there was one.
bool End(std::initializer_list<std::string_view> steps);

// The steps of a wash bear the names of some animals.
std::string WashingStep(int number);
}

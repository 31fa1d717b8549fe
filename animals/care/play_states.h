#pragma once
#include "animals/care/interaction_state.h"

// Visits for play, food and clothes. Each begins with what it explains, the first time, and ends with an animation of
// the animal, which AnimalInteractController hears.

// The animal blows bubbles, once the player taps.
class BubblesInteractionState : public AnimalInteractInteractionState {
public:
    BubblesInteractionState() : AnimalInteractInteractionState(StateType::Bubbles) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnSkip() override;
};

// It rides a skateboard.
class SkateboardInteractionState : public AnimalInteractInteractionState {
public:
    SkateboardInteractionState() : AnimalInteractInteractionState(StateType::Skateboard) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnSkip() override;
};

// The player throws a ball, and the animal brings it back.
class BallInteractionState : public AnimalInteractInteractionState {
public:
    static constexpr int BALLS_TO_THROW = 3;
    BallInteractionState();
    void OnEnter() override;
    void OnUpdate() override { UpdateEyeTracking(); }
    void OnExit() override;
    void OnSkip() override;

    // Those that came back.
    int BallsThrown = 0;

private:
    void OnAnimationStateChanged(const std::string& state);
    void OnAnimationEndedEvent(const std::string& name);
    void UpdateEyeTracking();
    void ShowHint(std::string_view menu);
};

// It eats bananas.
class FeedingInteractionState : public AnimalInteractInteractionState {
public:
    FeedingInteractionState() : AnimalInteractInteractionState(StateType::Feeding) {}
    void OnEnter() override;
    void OnExit() override;
    void OnSkip() override;
    void EatItem();
    int BananasEaten = 0;

private:
    void FlyToMouth();
};

// It tries on clothes, of which the last one stays on.
class DressUpInteractionState : public AnimalInteractInteractionState {
public:
    DressUpInteractionState() : AnimalInteractInteractionState(StateType::DressUp) {}
    void OnEnter() override;
    void OnExit() override;
    void OnSkip() override;

private:
    void OnOutfitSelected(const OutfitData* outfit);
    void OnAnimalReloaded();
    const OutfitData* _chosen = nullptr;
};

// The player pours a drink into its mouth. What was poured in between counts.
class DrinkInteractionState : public AnimalInteractInteractionState {
public:
    DrinkInteractionState();
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    static constexpr float MAX_CAPACITY = 20, pourRate = 4;
    void OnPourStarted();
    void OnPourEnded();
    float _remaining = MAX_CAPACITY;
    bool _pouring = false;
};

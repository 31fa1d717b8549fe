#pragma once
#include "animals/care/interaction_state.h"

class AnimalRinsingCloud;

// A wash: the player rubs the animal until it is all foam, holds the shower over it until little is left, and the animal
// shakes itself. AnimalInteractController knows how much foam there is, and leads from one to the next.

class ScrubbingInteractionState : public AnimalInteractInteractionState {
public:
    ScrubbingInteractionState();
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    void OnSkip() override;

    // The animal is covered.
    void ScrubComplete();

private:
    bool Scrub();
    void Soap(Vector3 place, const Ref<SceneObject>& part);
    void EndScrubbing();

    // The game time at which the finger came, 0 without one.
    double _touchdownTime = 0;

    // Where the animal was touched in the frame before.
    std::optional<Vector3> _lastPlace;

    bool _scrubbingBegan = false, _isComplete = false;
};

// The animal counts as clean from here on, whenever the player leaves.
class RinsingInteractionState : public AnimalInteractInteractionState {
public:
    RinsingInteractionState();
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    void OnSkip() override { EndRinsingTutorial(); }

    // Hardly any foam is left.
    void RinseComplete();

private:
    void EndRinsing();
    void EndRinsingTutorial();
    Ref<AnimalRinsingCloud> _cloud;
    double _touchdownTime = 0;
    bool _rinsingBegan = false, _isComplete = false;
};

class WashingEndState : public AnimalInteractInteractionState {
public:
    WashingEndState();
    void OnEnter() override;
    void OnExit() override;
};

#pragma once
#include "board/powers/boosters/booster_sequence.h"
#include "board/rules/board_events.h"
#include <optional>

// Base of the shows in which the animal hops from cell to cell and draws a band behind it.
class HoppingSequence : public BoosterSequence {
public:
    using Jump = BoardEvents::BoosterRainbowJumpData;
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Turns the animal to the side to which it hops.
    Ref<SceneObject> AnimalRotation;
    Vector3 LeftRotation, RightRotation;

protected:
    // The animal comes from the interface onto the board, nearer than what it hops over.
    void StandOnBoard();

    // Looks that way from then on, and answers the place where it will land. None when one of the cells isn't shown.
    std::optional<Vector3> TurnTo(const Jump& jump, float delay);

    // Crouches, flies and lands. The band stays on the board, in the order of the hops.
    struct Leap {
        Vector3 to;
        float duration = 0, height = 0, delay = 0;
        EffectId band = EffectId::BoosterRainbowTrailEffect, landing = EffectId::BoosterRainbowLandEffect;
        float bandSeconds = 0;
        int order = 0;
        bool isLast = false;
    };
    void JumpAnimal(const Leap& leap);

    // What is heard and seen of a landing.
    virtual void Land(const Leap& leap) = 0;
    Effect createTrailEffect(EffectId band, float seconds);

    // In front of all that stands on the board, at the upper left.
    static Vector3 OffTheBoard();

    std::vector<Jump> _jumpDataList;
    std::vector<Effect> _trailEffects;
};

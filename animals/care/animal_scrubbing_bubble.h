#pragma once
#include "core/engine.h"
#include "engine/base/enum.h"

// A ball of foam on an animal. It swells where the player rubs, trembles a little by itself, slides down under the
// shower and drops off. AnimalInteractController has all of them, and uses them again and again.
class AnimalScrubbingBubble : public Component {
public:
    ENGINE_INNER_ENUM(BubbleState, inactive, active, washingaway, fallingoff, shakingoff)

    // Nearer than this there is none but one.
    static constexpr float MIN_SPAWN_RADIUS = 0.1f;

    void Describe(Fields& fields) override;
    void OnEnabled() override { Appear(); }
    void OnUpdate() override;

    // On the bone that it hangs from by then.
    void ActivateWithPosition(Vector3 position);
    void Deactivate();

    // The shower is over that pixel.
    void WashAway(Vector2 pixel, bool force = false);

    void FallOff();

    // Flies aside when the animal shakes itself.
    void ShakeOff();

    void PassiveJiggle();

    // The sponge came by.
    void AnimateJiggle();

    BubbleState State() const { return _currentState; }

    // Smaller balls that turn around it. Every other bubble lacks the second one.
    Ref<SceneObject> Bubble2Rotator, Bubble3Rotator;

private:
    void Appear();
    void RemoveBubble();

    // Its height over the bone, in units of the scene. Animals differ in size.
    float Height() const;
    float BoneScale() const;

    BubbleState _currentState = BubbleState::inactive;
    float _startScale = 0;
    Vector3 _startPosition;
    float _rotSpeed1 = 0, _rotSpeed2 = 0;
    bool _animatePassive = true, _isRinsed = false;
    Tween _nudge;
};

#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

// The ball in the player's hand. A flick upwards throws it, once the animal is ready.
class AnimalFetchBallCursor : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(BallObject, ThrowingSpeed); }
    void OnStart() override;
    void OnUpdate() override;

    // Locked, it doesn't follow the finger.
    void Lock();
    void Unlock();
    void TriggerThrow();

    // The place of the ball in shares of the screen.
    Vector2 GetTouchRelativePosition() const;

    void ToggleSparkles(bool enable);

    Ref<SceneObject> BallObject;

    // A quicker stroke upwards throws the ball. In units of the interface a second, of which a screen is ten high.
    float ThrowingSpeed = 22.5f;

    bool IsLocked = false, IsAnimating = false;

private:
    bool IsAnimalReady() const;
    void FollowFinger();
    void FallBack();
    Ref<EffectController> _sparkleEffect;
    bool _revealed = false;
    Vector3 _startingLocation;

    // Where the finger was in the last frame.
    std::optional<float> _previousHeight;
};

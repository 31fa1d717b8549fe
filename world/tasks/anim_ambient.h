#pragma once
#include "core/engine.h"

// Decorations that move for ever by themselves, from where they stand.

// Goes from one pose to another, there and back or from the start again.
class AnimAmbient : public Component {
public:
    // Added to the pose that the object has.
    Vector3 PositionStart, PositionEnd;
    Vector3 RotationStart, RotationEnd;

    // Factors of its scale.
    Vector3 ScaleStart{1, 1, 1}, ScaleEnd{1, 1, 1};

    bool PingPong = false;

    // Seconds for one way, and before the first.
    float Speed = 1, Delay = 0;

    engine::Ease Ease = engine::Ease::Linear;

    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    void UpdateTransform(float value, Vector3 rotationStart, Vector3 positionStart, Vector3 scaleStart,
                         Vector3 scaleEnd);
};

// Wiggles along the curve that all such decorations share.
class AnimAmbientWiggle : public Component {
public:
    // Degrees about each axis, times the amount.
    bool RotationUseWorld = false;
    Vector3 RotationDirection{0, 1, 0};
    float RotationWiggleAmount = 1;

    bool PositionUseWorld = true;
    Vector3 PositionDirection;
    float PositionWiggleAmount = 0;

    // Seconds for one round, and before the first.
    float Duration = 5, Delay = 0;

    void Describe(Fields& fields) override;
    void OnCreated() override;
};

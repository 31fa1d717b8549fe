#pragma once
#include "core/engine.h"

// Flies its object from one place to another, on each axis by a curve of its own.
class ObjectMover : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void SetStartPosition(Vector3 position) { _startPosition = position; }
    void FlyObject();

    // Without a start it begins where its object stands.
    Ref<SceneObject> FlyDestination, FlyStart;

    // How far it is by the share of the time, both from 0 to 1.
    engine::Curve FlyXCurve, FlyYCurve, FlyZCurve;
    float FlyDuration = 0;

    // Flies as soon as it is enabled.
    bool DebugMode = false;

private:
    Vector3 _startPosition;
};

// Lets its object breathe between two sizes.
class ObjectScaleEffect : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

    // It begins after a random time between these two, in seconds.
    Vector2 startDelay;
    Vector3 startScale{1, 1, 1}, finalScale{1, 1, 1};

    // Ways from one size to the other in a second.
    float scaleSpeed = 0;

private:
    float currentScaleFactor = 0, direction = 1;
    bool _breathes = false;
};

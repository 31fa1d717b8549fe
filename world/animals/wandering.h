#pragma once
#include "core/engine.h"
#include "core/events/event.h"

// Lets its object drift about the place where it began, as butterflies and fish do. It takes no notice of the land. It
// begins at rest, until somebody has it wander.
class Wandering : public Component {
public:
    ENGINE_INNER_ENUM(WanderState, Ready, Idle, Wandering, Paused)

    float WanderRadius = 3, WanderUnitsPerSecond = 1;

    // How much of the radius counts in each direction.
    Vector3 WanderAxes{1, 0, 1};

    // Between which angles it turns, in degrees.
    bool IsClampingRotationY = false;
    float WanderRotationYClampMin = 0, WanderRotationYClampMax = 0;

    // It sets out, and it has arrived.
    OzmEvent<> WanderEvent, IdleEvent;

    void ResumeWandering() { _state = WanderState::Ready; }
    void PauseWandering() { _state = WanderState::Paused; }

    void Describe(Fields& fields) override;
    void OnStart() override { Origin = Object().Position(); }
    void OnUpdate() override;

private:
    void SetOut();
    void Drift();
    WanderState _state = WanderState::Paused;

    // Seconds until it may set out again.
    float _rest = 0;

    Vector3 Origin, _wanderPosition;
};

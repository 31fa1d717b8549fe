/*
 * Moves an object between random places around its origin. Each frame runs a small state machine:
 * Ready becomes Idle and tells so, Idle sets out by chance once its rest is over, and Wandering
 * drifts until it arrives and is Ready again. Paused takes no part in this until ResumeWandering.
 */
#include "world/animals/wandering.h"
#include "ui/tutorials.h"

static const Register<Wandering> registered("Wandering");

void Wandering::Describe(Fields& fields) {
    ENGINE_FIELDS(WanderRadius, WanderUnitsPerSecond, WanderAxes, IsClampingRotationY, WanderRotationYClampMin,
                  WanderRotationYClampMax);
    fields("ResumeWandering", &Wandering::ResumeWandering);
    fields("PauseWandering", &Wandering::PauseWandering);
}

static Vector3 PointInBall() {
    // The cube root spreads the points evenly through the ball instead of crowding them in the
    // middle: a share of 0.125 gives a distance of 0.5.
    Vector3 ahead(0, 0, std::cbrt(engine::Chance->Share()));
    auto side = engine::AngleAxis(engine::Chance->Range(0.f, 360.f), {0, 0, 1});
    float tilt = std::acos(engine::Chance->Range(-1.f, 1.f)) * 180 / engine::Pi;
    return side * (engine::AngleAxis(tilt, {1, 0, 0}) * ahead);
}

void Wandering::OnUpdate() {
    if (_state == WanderState::Ready) {
        _state = WanderState::Idle;
        IdleEvent.Invoke();
    }
    _rest -= engine::Time->FrameTime();
    // About every other second, if it may.
    bool wants = _state == WanderState::Idle && _rest <= 0 && !Tutorials::IsPlayingTutorial();
    if (wants && engine::Chance->Share() < 0.5f * engine::Time->FrameTime()) SetOut();
    if (_state == WanderState::Wandering) Drift();
}

void Wandering::SetOut() {
    constexpr float delayBetweenWanders = 10;
    // The rest counts from setting out, so a way of three seconds leaves seven at its end.
    _rest = delayBetweenWanders;
    Vector3 away = Scaled(PointInBall(), WanderAxes);
    _wanderPosition = Origin + away * WanderRadius;
    _state = WanderState::Wandering;
    WanderEvent.Invoke();
}

void Wandering::Drift() {
    Vector3 place = Object().Position(), way = _wanderPosition - place;
    float step = WanderUnitsPerSecond * engine::Time->FrameTime(), left = Length(way);
    if (left < step) {
        step = left;
        _state = WanderState::Ready;
    }
    Vector3 ahead = Normalized(way);
    Object().SetPosition(place + ahead * step);
    auto wanted = ahead == Vector3() ? engine::Quaternion() : engine::LookRotation(ahead);
    if (IsClampingRotationY) {
        Vector3 angles = engine::ToAngles(wanted);
        // A turn to the left is 270 degrees or -90, whichever is nearer to what is allowed.
        float middle = (WanderRotationYClampMin + WanderRotationYClampMax) / 2;
        // With -120 to -60 allowed, the middle is -90 and 270 becomes -90, whereas a bare clamp
        // would make it -60.
        angles.y =
            std::clamp(middle + engine::DeltaAngle(middle, angles.y), WanderRotationYClampMin, WanderRotationYClampMax);
        wanted = engine::FromAngles(angles);
    }
    Object().SetRotation(engine::Slerp(Object().Rotation(), wanted, 2 * engine::Time->FrameTime()));
}

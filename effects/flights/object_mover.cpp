/*
 * Changes an object over time in two ways. ObjectMover runs a tween from a start it has remembered
 * to a destination read when FlyObject is called. ObjectScaleEffect waits out its delay, then
 * moves a factor to and fro on each update.
 */
#include "effects/flights/object_mover.h"
#include "engine/base/clock.h"

static const Register<ObjectMover> mover("ObjectMover");
static const Register<ObjectScaleEffect> scaleEffect("ObjectScaleEffect");

void ObjectMover::Describe(Fields& fields) {
    ENGINE_FIELDS(DebugMode, FlyDestination, FlyStart, FlyXCurve, FlyYCurve, FlyZCurve, FlyDuration);
    fields("FlyObject", &ObjectMover::FlyObject);
}

// Read once: moving FlyStart later changes nothing, but SetStartPosition does.
void ObjectMover::OnCreated() { _startPosition = FlyStart ? FlyStart->Position() : Object().Position(); }

void ObjectMover::OnEnabled() {
    if (DebugMode) FlyObject();
}

void ObjectMover::FlyObject() {
    if (!FlyDestination) return;
    Vector3 from = _startPosition, way = FlyDestination->Position() - from;
    engine::Schedule->Value(this, 0.f, 1.f, FlyDuration, [=, this](float time) {
        Object().SetPosition(
            from + Vector3(way.x * FlyXCurve.At(time), way.y * FlyYCurve.At(time), way.z * FlyZCurve.At(time)));
    });
}

void ObjectScaleEffect::Describe(Fields& fields) { ENGINE_FIELDS(startDelay, startScale, finalScale, scaleSpeed); }

void ObjectScaleEffect::OnStart() {
    constexpr float none = 0.00001f;
    if (Length(startDelay) < none) {
        _breathes = true;
        return;
    }
    After(engine::Chance->Range(startDelay.x, startDelay.y), [this] { _breathes = true; });
}

void ObjectScaleEffect::OnUpdate() {
    if (!_breathes) return;
    // The direction is set, not flipped, so it can't get stuck outside the range. A factor of 1.05
    // shows as 1 through the clamp below and turns back on the next frame.
    if (currentScaleFactor > 1) direction = -1;
    if (currentScaleFactor < 0) direction = 1;
    currentScaleFactor += engine::Time->FrameTime() * scaleSpeed * direction;
    Object().SetLocalScale(Lerp(startScale, finalScale, std::clamp(currentScaleFactor, 0.f, 1.f)));
}

/*
 * Starts endless tweens when a component is created and writes the pose of its object at each step
 * of them. Both kinds read the object's pose once, in OnCreated, and work out every later pose
 * from that copy, so rounding does not add up from round to round.
 */
#include "world/tasks/anim_ambient.h"
#include "app/config/world/procedural_anim_config.h"

static const Register<AnimAmbient> ambient("AnimAmbient");
static const Register<AnimAmbientWiggle> wiggle("AnimAmbientWiggle");

void AnimAmbient::Describe(Fields& fields) {
    ENGINE_FIELDS(PositionStart, PositionEnd, RotationStart, RotationEnd, ScaleStart, ScaleEnd, PingPong, Speed, Ease,
                  Delay);
}

// The start offsets are applied at once, so they also hold during Delay and for a channel that
// does not change. An object at height 10 with PositionStart.y 1 and PositionEnd.y 3 jumps to 11
// and moves up to 13.
void AnimAmbient::OnCreated() {
    auto& object = Object();
    Vector3 rotation = object.LocalAngles() + RotationStart, position = object.LocalPosition() + PositionStart;
    Vector3 scale = object.LocalScale(), from = Scaled(scale, ScaleStart), to = Scaled(scale, ScaleEnd);
    object.SetLocalAngles(rotation);
    object.SetLocalPosition(position);
    object.SetLocalScale(from);
    auto step = [=, this](float value) { UpdateTransform(value, rotation, position, from, to); };
    auto tween = engine::Schedule->Value(this, 0, 1, Speed, step).With(Ease).Delay(Delay);
    if (PingPong)
        tween.PingPong(-1);
    else
        tween.Repeat(-1);
}

void AnimAmbient::UpdateTransform(float value, Vector3 rotationStart, Vector3 positionStart, Vector3 scaleStart,
                                  Vector3 scaleEnd) {
    // The start values already contain the offsets, so only the difference is added. A channel
    // with equal ends is not written, which leaves it free for other code.
    if (RotationStart != RotationEnd) Object().SetLocalAngles(rotationStart + (RotationEnd - RotationStart) * value);
    if (PositionStart != PositionEnd) Object().SetLocalPosition(positionStart + (PositionEnd - PositionStart) * value);
    if (ScaleStart != ScaleEnd) Object().SetLocalScale(scaleStart + (scaleEnd - scaleStart) * value);
}

void AnimAmbientWiggle::Describe(Fields& fields) {
    ENGINE_FIELDS(RotationUseWorld, RotationDirection, RotationWiggleAmount, PositionUseWorld, PositionDirection,
                  PositionWiggleAmount, Duration, Delay);
}

void AnimAmbientWiggle::OnCreated() {
    auto& object = Object();
    Vector3 angles = RotationUseWorld ? object.Angles() : object.LocalAngles();
    Vector3 place = PositionUseWorld ? object.Position() : object.LocalPosition();
    // Writes rotation and position at each step, even with an amount of 0. With the default
    // direction, a curve value of 0.5 and an amount of 10 turn the object 5 degrees about y.
    auto step = [=, this](float value) {
        float wiggle = ProceduralAnimConfig::instance()->AmbientWiggleCurve.At(value);
        Vector3 turned = angles + RotationDirection * (wiggle * RotationWiggleAmount);
        Vector3 moved = place + PositionDirection * (wiggle * PositionWiggleAmount);
        if (RotationUseWorld)
            Object().SetAngles(turned);
        else
            Object().SetLocalAngles(turned);
        if (PositionUseWorld)
            Object().SetPosition(moved);
        else
            Object().SetLocalPosition(moved);
    };
    engine::Schedule->Value(this, 0, 1, Duration, step).Delay(Delay).Repeat(-1);
}

#include "world/walking_figure.h"
#include "engine/animation/animator.h"
#include "engine/navigation/walker.h"

static const Register<WalkingFigure> walkingFigure("WalkingFigure");

void WalkingFigure::Describe(Fields& fields) { ENGINE_FIELDS(Pace); }

void WalkingFigure::OnUpdate() {
    if (IsCarried) {
        Vector3 place = Object().Position();
        float time = engine::Time->FrameTime();
        Vector3 velocity = _lastPlace && time > 0 ? (place - *_lastPlace) / time : Vector3();
        _lastPlace = place;
        return Turn(velocity, Length(velocity) > 0.2f);
    }
    auto walker = Object().FindAbove<engine::Walker>();
    auto animator = Object().Find<engine::Animator>();
    if (!walker || !animator) return;
    animator->SetBool("Walking", walker->IsWalking());
    animator->Speed = walker->IsWalking() ? std::clamp(Length(walker->Velocity()) / Pace, 0.5f, 2.f) : 1;
    Turn(walker->Velocity(), walker->IsWalking());
}

void WalkingFigure::Turn(const Vector3& velocity, bool isWalking) {
    // Its own right is that of the screen. Straight up or down it stays as it is, and at rest it is as drawn.
    float right = Dot(velocity, Object().Rotation() * Vector3(1, 0, 0));
    bool keepsSide = isWalking && std::abs(right) <= Length(velocity) * 0.2f;
    float wanted = keepsSide ? std::copysign(1.f, _side) : 1;
    if (isWalking && !keepsSide && right < 0) wanted = -1;
    if (_side == wanted) return;
    float turn = 12 * engine::Time->FrameTime();
    _side += std::clamp(wanted - _side, -turn, turn);
    // It is never seen from its edge.
    if (std::abs(_side) < 0.5f) _side = std::copysign(0.5f, wanted);
    Vector3 scale = Object().LocalScale();
    Object().SetLocalScale({scale.y * _side, scale.y, scale.z});
}

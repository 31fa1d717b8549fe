#include "ui/blink_object.h"

static const Register<BlinkObject> registered("BlinkObject");

void BlinkObject::StartBlink() {
    constexpr float depth = 5;
    StopBlink();
    _home = Object().LocalPosition();
    _isMoving = true;
    Object().SetActive(true);
    engine::MoveLocalY(&Object(), _home.y - depth, IntervalSeconds).With(Ease::InOutSine).PingPong(-1);
}

void BlinkObject::StopBlink() {
    engine::CancelTweens(&Object());
    if (std::exchange(_isMoving, false)) Object().SetLocalPosition(_home);
    Object().SetActive(false);
}

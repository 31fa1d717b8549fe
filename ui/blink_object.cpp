/*
 * Bobs a rect between its place and 5 units lower while its object is active, and puts it back
 * when stopped.
 */
#include "ui/blink_object.h"
#include "engine/ui/tweens.h"

static const Register<BlinkObject> registered("BlinkObject");

void BlinkObject::StartBlink() {
    constexpr float depth = 5;
    // A restart ends the old bob first, or _home would be read midway.
    StopBlink();
    _rect = Object().Find<engine::UIRect>();
    _home = _rect->Position();
    Object().SetActive(true);
    engine::MoveAnchored(_rect, _home - Vector2(0, depth), IntervalSeconds).With(Ease::InOutSine).PingPong(-1);
}

void BlinkObject::StopBlink() {
    if (auto rect = std::exchange(_rect, nullptr)) {
        engine::CancelTweens(rect);
        rect->SetPosition(_home);
    }
    Object().SetActive(false);
}

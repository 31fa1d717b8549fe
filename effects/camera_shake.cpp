/*
 * Moves and turns an object by tweens around one remembered pose. Each operation passes through
 * Later, and when its delay is over a new shake calls Begin, which first ends a running one.
 * Targets are reckoned from the remembered pose and not from where the object happens to be, so
 * shakes don't add up to a drift. The flag behind IsShaking is raised by Begin or StopShake and
 * lowered by End.
 */
#include "effects/camera_shake.h"
#include "app/player/player_settings.h"
#include "board/model/board_config.h"
#include "engine/platform/services.h"

static const Register<CameraShake> registered("CameraShake");

// Until this has run, Begin refuses and StopShake does nothing.
void CameraShake::OnStart() { _rest = Pose{Object().LocalPosition(), Object().LocalAngles()}; }

void CameraShake::Later(float delay, engine::Callback<void()> step) {
    engine::After(&Object(), delay, std::move(step));
}

bool CameraShake::Begin() {
    if (!_rest) return false;
    // The abrupt stop also sets the object back at rest, so the new tweens start from there. It
    // lowers the flag too, which is why the flag is raised after it.
    if (_isShaking) StopShakeAbruptly();
    return _isShaking = true;
}

static const engine::Curve& OrSmall(const engine::Curve& ease) {
    return ease.Empty() ? BoardConfig::instance().SmallCameraShakeCurve : ease;
}

// ---------------------------------------------------------------------- A single shake

void CameraShake::Roll(Vector3 axis, float amount, float duration, const engine::Curve& ease) {
    engine::TurnAroundLocal(&Object(), axis, amount, duration).With(ease);
}

void CameraShake::Tumble(Vector3 rotationAxis, float rotationAmount, float duration, engine::Curve ease, float delay) {
    // The curve is chosen now and not after the delay. The step owns a copy, because the parameter
    // is gone by the time the step runs.
    Later(delay, [=, this, ease = std::make_shared<engine::Curve>(OrSmall(ease))] {
        if (!Begin()) return;
        Roll(rotationAxis, rotationAmount, duration, *ease);
        engine::After(&Object(), duration, [this] { End(); });
    });
}

void CameraShake::Shake(Vector3 direction, float shakeAmount, float duration, engine::Curve ease, float delay) {
    Later(delay, [=, this, ease = std::make_shared<engine::Curve>(OrSmall(ease))] {
        if (!Begin()) return;
        // The target is the farthest point, and the curve says how much of the way is covered. A
        // curve that ends at 0 therefore ends at rest.
        engine::MoveLocal(&Object(), _rest->position + direction * shakeAmount, duration)
            .With(*ease)
            .Then(this, [this] { End(); });
    });
}

// The axes set out one after the other, and arrive together.
Tween CameraShake::Push(int axis, float amount, float share, float duration, const engine::Curve& ease) {
    // For 0.4 seconds and a share of 0.85 the push waits 0.06 and moves for 0.34, so it ends at
    // 0.4 like one with any other share.
    float wait = duration * (1 - share), seconds = duration * share;
    Tween push = axis == 0 ? engine::MoveLocalX(&Object(), _rest->position.x + amount, seconds)
                           : engine::MoveLocalY(&Object(), _rest->position.y + amount, seconds);
    return push.Delay(wait).With(ease);
}

void CameraShake::ShakeTumble(float shakeYAmount, float shakeXAmount, float rotationAmount, float duration,
                              engine::Curve ease, float delay) {
    Later(delay, [=, this, ease = std::make_shared<engine::Curve>(OrSmall(ease))] {
        if (!Begin()) return;
        if (PlayerState::UseVibration()) engine::Services->Haptics->Vibrate();
        Roll({0, 0, 1}, rotationAmount, duration, *ease);
        Push(0, shakeYAmount, 0.95f, duration, *ease);
        // Both pushes finish when the duration is over, so the end of this one can stand for the
        // whole shake.
        Push(1, shakeXAmount, 0.85f, duration, *ease).Then(this, [this] { End(); });
    });
}

// ---------------------------------------------------------------------- Without end

CameraShake::Pose CameraShake::NextTarget(const Swing& swing) const {
    // Draws a size between the threshold and 1, then a side. With an amount of 0.2 and a threshold
    // of 0.5 the push on an axis is 0.1 to 0.2 either way, so no swing is too small to see.
    auto part = [](float least) {
        float share = engine::Chance->Range(least, 1.f);
        return engine::Chance->Range(0, 2) ? share : -share;
    };
    Vector3 push = Vector3(part(swing.threshold), part(swing.threshold), 0) * swing.amount;
    Vector3 roll(0, 0, swing.tumble * part(swing.tumbleThreshold));
    return {_rest->position + push, _rest->angles + roll};
}

void CameraShake::Show(const Pose& pose) {
    Object().SetLocalPosition(pose.position);
    Object().SetLocalAngles(pose.angles);
}

void CameraShake::ShakeContinuously(float shakeAmount, float shakeThreshold, float tumbleAmount, float tumbleThreshold,
                                    float frequency, float delay) {
    Swing swing{shakeAmount, shakeThreshold, tumbleAmount, tumbleThreshold};
    // Seconds for one swing: a frequency of 4 gives 0.25. Zero or less would not divide well and
    // means 0.2.
    float seconds = frequency > 0 ? 1 / frequency : 0.2f;
    Later(delay, [=, this] {
        if (!Begin()) return;
        _from = *_rest;
        _to = NextTarget(swing);
        _isFirstSwing = true;
        engine::Schedule
            ->Value(&Object(), 0.f, 1.f, seconds,
                    [this](float share) {
                        Show({Lerp(_from.position, _to.position, share), Lerp(_from.angles, _to.angles, share)});
                    })
            .With(Ease::InOutSine)
            .Repeat(-1)
            .OnLeg(this, [this, swing] {
                // The first call keeps the swing that was set up above. Later calls start from the
                // old target, so the object doesn't jump between swings.
                if (std::exchange(_isFirstSwing, false)) return;
                _from = _to;
                _to = NextTarget(swing);
            });
    });
}

// ---------------------------------------------------------------------- Back to rest

void CameraShake::StopShake(float duration, float delay) {
    Later(delay, [=, this] {
        if (!_rest) return;
        engine::CancelTweens(&Object());
        // The way back counts as shaking too, until End. A shake that begins meanwhile cuts it
        // short.
        _isShaking = true;
        auto turn = Object().LocalRotation();
        auto rest = engine::FromAngles(_rest->angles);
        engine::Schedule
            ->Value(&Object(), 0.f, 1.f, duration,
                    [=, this, place = Object().LocalPosition()](float share) {
                        // InOutBack runs below 0 and above 1. The clamp keeps the object between
                        // where it was and its rest: 1.1 becomes 1.
                        float way = std::clamp(share, 0.f, 1.f);
                        Object().SetLocalPosition(Lerp(place, _rest->position, way));
                        Object().SetLocalRotation(engine::Slerp(turn, rest, way));
                    })
            .With(Ease::InOutBack)
            .Then(this, [this] { End(); });
    });
}

void CameraShake::StopShakeAbruptly() {
    // Tweens go first, or they would move the object away from the rest pose again.
    engine::CancelTweens(&Object());
    if (_rest) Show(*_rest);
    End();
}

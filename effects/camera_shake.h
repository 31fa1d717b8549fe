#pragma once
#include "core/engine.h"
#include <optional>

// Shakes and rolls the camera that it sits on, and always brings it back to where it was in its first frame. Without a
// curve a shake follows that of small shakes; curves that end at 0 come back by themselves. Each operation may wait.
//     BoardScene::BoardCameraShake()->ShakeTumble(0.2f, 0.1f, 1, 0.4f, {}, 0);
class CameraShake : public Component {
public:
    void OnStart() override;
    void OnDisabled() override { StopShakeAbruptly(); }

    void Tumble(Vector3 rotationAxis, float rotationAmount, float duration, engine::Curve ease, float delay);
    void Shake(Vector3 direction, float shakeAmount, float duration, engine::Curve ease, float delay);

    // Both at once, and the device trembles if the player likes that.
    void ShakeTumble(float shakeYAmount, float shakeXAmount, float rotationAmount, float duration, engine::Curve ease,
                     float delay);

    // Goes on until it is stopped. Thresholds are the least share of an amount.
    void ShakeContinuously(float shakeAmount, float shakeThreshold, float tumbleAmount, float tumbleThreshold,
                           float frequency, float delay);

    void StopShake(float duration, float delay);
    void StopShakeAbruptly();
    bool IsShaking() const { return _isShaking; }

private:
    struct Pose {
        Vector3 position, angles;
    };

    // How a shake without end moves.
    struct Swing {
        float amount, threshold, tumble, tumbleThreshold;
    };
    void Later(float delay, engine::Callback<void()> step);

    // Ends a shake that still runs. False before the rest is known.
    bool Begin();
    void End() { _isShaking = false; }
    void Roll(Vector3 axis, float amount, float duration, const engine::Curve& ease);
    Tween Push(int axis, float amount, float share, float duration, const engine::Curve& ease);
    Pose NextTarget(const Swing& swing) const;
    void Show(const Pose& pose);

    std::optional<Pose> _rest;
    Pose _from, _to;
    bool _isShaking = false, _isFirstSwing = false;
};

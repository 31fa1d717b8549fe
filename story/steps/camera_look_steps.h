#pragma once
#include "core/engine.h"
#include "ui/steps/common_steps.h"
#include <optional>

// What stories do with the picture of the world's camera. Its moves are in world/steps/camera_steps.h.

// How much it sees, at once: a horizontal angle in degrees, or what the configuration wants.
class ActionCameraFOV : public FSMBase {
public:
    ActionCameraFOV() = default;
    explicit ActionCameraFOV(float fov) : _fov(fov) {}
    void OnEnter() override;

private:
    std::optional<float> _fov;
};

// The story waits until it is over.
class ActionCameraShake : public ActionSkippable {
public:
    ActionCameraShake(float duration, float shakeIntensity) : _duration(duration), _shakeIntensity(shakeIntensity) {}
    void OnEnter() override;
    void OnSkipped(bool didEnter) override;

private:
    float _duration, _shakeIntensity;
    engine::Tween _end;
};

// Fades the colours of the world, from 0 (grey) to 1, for good. The story waits until it is done.
class ActionCameraSaturation : public FSMBase {
public:
    ActionCameraSaturation(float amount, float duration) : _duration(duration), _amount(amount) {}
    void OnEnter() override;
    void OnExit() override;

private:
    float _duration, _amount;
};

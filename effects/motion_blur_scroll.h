#pragma once
#include "core/engine.h"

namespace engine {
class Sprite;
class Texture;
}

// Lays streaks over something that rushes by: the faster its object moves, the clearer they are.
class MotionBlurScroll : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { StopMotionBlur(); }
    void OnLateUpdate() override;
    void StartMotionBlur(bool up);
    void StopMotionBlur();
    void SetScrollDirection(bool up);
    void SetScrollSpeed(float speed);
    void SetMotionBlurGradient(std::shared_ptr<engine::Texture> texture);

    // Units a frame from which on the streaks begin to show, and at which they show fully.
    float MinSpeed = 0, MaxSpeed = 0;

    float ScrollSpeed = 100;
    Ref<engine::Sprite> spriteRenderer;

private:
    Vector3 _lastPosition;
    bool _isUpdating = false;
};

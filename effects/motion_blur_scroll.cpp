/*
 * Makes a streak sprite clearer the further its object has moved since the last noted position.
 * Starting notes the position and shows the sprite, late updates turn the distance into alpha, and
 * stopping hides the sprite again. Direction is only the sign of the speed given to the material.
 */
#include "effects/motion_blur_scroll.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"

static const Register<MotionBlurScroll> registered("MotionBlurScroll");

void MotionBlurScroll::Describe(Fields& fields) {
    ENGINE_FIELDS(MinSpeed, MaxSpeed, ScrollSpeed, spriteRenderer);
    fields("StartMotionBlur", &MotionBlurScroll::StartMotionBlur);
    fields("StopMotionBlur", &MotionBlurScroll::StopMotionBlur);
    fields("SetScrollDirection", &MotionBlurScroll::SetScrollDirection);
    fields("SetScrollSpeed", &MotionBlurScroll::SetScrollSpeed);
}

void MotionBlurScroll::StartMotionBlur(bool up) {
    // Noted afresh, or the first update would count the whole way since the last run.
    _lastPosition = Object().Position();
    if (spriteRenderer) spriteRenderer->Object().SetActive(true);
    SetScrollDirection(up);
    _isUpdating = true;
}

void MotionBlurScroll::StopMotionBlur() {
    if (spriteRenderer) {
        spriteRenderer->SetAlpha(0);
        spriteRenderer->Object().SetActive(false);
    }
    _isUpdating = false;
}

void MotionBlurScroll::OnLateUpdate() {
    constexpr float least = 0.01f;
    if (!_isUpdating) return;
    float speed = Distance(Object().Position(), _lastPosition);
    // The old position is kept, so a slow drift adds up until it counts.
    if (speed <= least) return;
    // Equal speeds would divide by zero. With 0.1 and 0.5, a distance of 0.3 gives an alpha of
    // 0.5.
    if (spriteRenderer && MaxSpeed != MinSpeed)
        spriteRenderer->SetTint({1, 1, 1, std::clamp((speed - MinSpeed) / (MaxSpeed - MinSpeed), 0.f, 1.f)});
    _lastPosition = Object().Position();
}

void MotionBlurScroll::SetScrollDirection(bool up) { SetScrollSpeed(up ? -ScrollSpeed : ScrollSpeed); }

void MotionBlurScroll::SetScrollSpeed(float speed) {
    if (spriteRenderer && spriteRenderer->OwnMaterial().Has("_Speed"))
        spriteRenderer->OwnMaterial().SetFloat("_Speed", speed);
}

void MotionBlurScroll::SetMotionBlurGradient(std::shared_ptr<engine::Texture> texture) {
    if (spriteRenderer) spriteRenderer->OwnMaterial().SetTexture("_GradientTex", std::move(texture));
}

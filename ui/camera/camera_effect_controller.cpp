/*
 * Blends a blurred photo over the world while a menu or an effect asks for blur, and hides the
 * world below it. Events only set the wanted state; OnUpdate moves the blend towards it, and
 * AfterDraw lays the picture over what the camera drew. The world is hidden only once a photo
 * exists and returns when the blend is back at 0.
 */
#include "ui/camera/camera_effect_controller.h"
#include "core/constants/layers.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "ui/menu_manager.h"

static const Register<CameraEffectController> registered("CameraEffectController");

void CameraEffectController::Describe(Fields& fields) {
    CameraPostCapture::Describe(fields);
    ENGINE_FIELDS(BlendMaterial);
}

void CameraEffectController::OnCreated() {
    CameraPostCapture::OnCreated();
    if (BlendMaterial) {
        // A copy of its own, so that the texture and blend set here don't reach other users of the
        // material.
        BlendMaterial = BlendMaterial->Copy();
        BlendMaterial->SetTexture("_AltTex", BlurTexture);
    }
    // Without a camera no event is registered, so the blend stays 0 and the methods that need the
    // camera aren't reached.
    if (!_camera) return;
    _renderLayers = _camera->Mask;
    CameraEffects->EffectChangedEvent.Register(this, &CameraEffectController::OnEffectChanged);
    MenuManager->MenuPushedEvent.Register(this, &CameraEffectController::OnMenuChanged);
    MenuManager->MenuPoppedEvent.Register(this, &CameraEffectController::OnMenuChanged);
    // A film or a level may hide the world before it is there.
    SetCameraLayers();
}

void CameraEffectController::OnDestroyed() {
    CameraPostCapture::OnDestroyed();
    CameraEffects->EffectChangedEvent.UnRegister(this, &CameraEffectController::OnEffectChanged);
    MenuManager->MenuPushedEvent.UnRegister(this, &CameraEffectController::OnMenuChanged);
    MenuManager->MenuPoppedEvent.UnRegister(this, &CameraEffectController::OnMenuChanged);
    _world.Hide(false);
}

void CameraEffectController::OnEffectChanged() {
    bool hasBlur = CameraEffects->HasBlur() || MenuManager->HasBlur();
    // Many events may come while the answer stays the same; only a change acts.
    if (std::exchange(_hasBlur, hasBlur) != hasBlur) {
        if (hasBlur)
            StartBlur();
        else
            _blurTargetValue = 0;
    }
    SetCameraLayers();
}

void CameraEffectController::ForceBlurHide() {
    // _hasBlur stays set, so further events don't bring the blur back while it is still wanted.
    if (_hasBlur) _blurTargetValue = 0;
}

void CameraEffectController::StartBlur() {
    // A picture that still fades serves the next menu, too.
    if (_world.Hides()) {
        _blurTargetValue = 1;
        return;
    }
    // One photo serves every wish that comes while it is being taken.
    if (std::exchange(_isCaptureRefreshing, true)) return;
    Refresh([this] {
        _isCaptureRefreshing = false;
        // The menu may have closed before the picture was taken.
        if (!_hasBlur) return;
        // The target is set along with the hiding, since OnUpdate shows the world again when value
        // and target are both 0.
        _blurTargetValue = 1;
        _world.Hide(true);
    });
}

void CameraEffectController::SetCameraLayers() {
    bool hasWorld = CameraEffects->HasWorld();
    if (std::exchange(_hasWorld, hasWorld) == hasWorld) return;
    auto blurred = engine::MaskOf({GameConst::UL_BLUR});
    // Read at the moment of hiding, so that changes to the mask since creation are kept.
    if (!hasWorld) _renderLayers = _camera->Mask;
    _camera->Mask = hasWorld ? _renderLayers & ~blurred : blurred;
}

void CameraEffectController::SetBlend(float blend) {
    _blurValue = blend;
    if (BlendMaterial) BlendMaterial->SetFloat("_Blend", blend);
}

void CameraEffectController::OnUpdate() {
    constexpr float seconds = 0.1f;
    if (_blurValue != _blurTargetValue) {
        float step = engine::Time->FrameTime() / seconds;
        // A frame of 0.02 seconds moves the blend by 0.2, so a full fade takes five. The clamp
        // works in both directions and lands exactly on the target, which the comparisons with ==
        // rely on.
        SetBlend(std::clamp(_blurTargetValue, _blurValue - step, _blurValue + step));
    }
    if (_blurValue == 0 && _blurTargetValue == 0) _world.Hide(false);
}

// A sleeping game lets go of what the menu hides. So the world is drawn below the picture for a moment, or parts of it would
// be missing when the menu closes.
void CameraEffectController::OnPaused(bool paused) {
    constexpr float seconds = 0.5f;
    if (paused || !_world.Hides()) return;
    _world.Hide(false);
    After(seconds, [this] {
        // Asked again, since the menu may have closed within the half second.
        if (_hasBlur && !_isCaptureRefreshing) _world.Hide(true);
    });
}

void CameraEffectController::AfterDraw() {
    CameraPostCapture::AfterDraw();
    bool isSeen = _blurValue > 0 && !_camera->IsPaintedOver();
    if (isSeen && !_isCaptureRefreshing && BlendMaterial && MainTexture)
        engine::DrawPass(*MainTexture, _camera->Target.get(), BlendMaterial.get());
}

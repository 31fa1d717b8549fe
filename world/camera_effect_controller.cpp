/*
 * From its creation to its destruction this component listens to CameraEffects, and at each change
 * event it enables its object's camera only if HasWorld is true.
 */
#include "world/camera_effect_controller.h"
#include "world/camera_effects.h"

static const Register<CameraEffectController> registered("CameraEffectController");

void CameraEffectController::OnCreated() {
    _camera = Object().Find<engine::Camera>();
    CameraEffects->EffectChangedEvent.Register(this, &CameraEffectController::OnEffectChanged);
}
void CameraEffectController::OnDestroyed() {
    CameraEffects->EffectChangedEvent.UnRegister(this, &CameraEffectController::OnEffectChanged);
}
void CameraEffectController::OnEffectChanged() {
    if (_camera) _camera->SetEnabled(CameraEffects->HasWorld());
}

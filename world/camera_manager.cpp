#include "world/camera_manager.h"
#include "core/constants/object_names.h"

engine::Ref<engine::Camera> CameraService::GetUICamera() const {
    auto object = engine::FindObject(GameConst::UO_UICAMERA);
    return object ? object->Find<engine::Camera>() : nullptr;
}

void WorldEffects::ShowWorld(bool show) {
    bool wasShown = IsWorldShown();
    _worldRefCount = std::max(_worldRefCount + (show ? -1 : 1), 0);
    if (wasShown != IsWorldShown()) EffectChangedEvent.Invoke();
}

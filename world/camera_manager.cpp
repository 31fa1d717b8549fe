#include "world/camera_manager.h"
#include "board/level/board_util.h"

engine::Ref<engine::Camera> CameraService::GetUICamera() const { return BoardUtil::UICamera(); }

void WorldEffects::ShowWorld(bool show) {
    bool wasShown = IsWorldShown();
    _worldRefCount = std::max(_worldRefCount + (show ? -1 : 1), 0);
    if (wasShown != IsWorldShown()) EffectChangedEvent.Invoke();
}

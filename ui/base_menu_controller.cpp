#include "ui/base_menu_controller.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/device_manager.h"

void BaseMenuController::Describe(Fields& fields) {
    fields("PortraitPanel", PortraitPanel);
    fields("LandscapePanel", LandscapePanel);
    fields("MainAnimator", MainAnimator);
}

void BaseMenuController::OnStart() {
    auto device = DeviceManager::instance();
    if (!LandscapePanel || !device) return;
    device->DeviceOrientationChangedEvent.Register(this, &BaseMenuController::SetOrientation);
    SetOrientation(DeviceManager::IsOnPortrait());
}

void BaseMenuController::SetOrientation(bool) { CGUtil::SetActive(LandscapePanel, true); }

void BaseMenuController::OnDestroyed() {
    engine::CancelTweens(&Object());
    if (auto device = DeviceManager::instance())
        device->DeviceOrientationChangedEvent.UnRegister(this, &BaseMenuController::SetOrientation);
}

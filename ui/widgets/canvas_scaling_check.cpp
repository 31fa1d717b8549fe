/*
 * Shifts or resizes two panels sideways once at the start, in opposite directions, if the device
 * has a notch and a tall or wide screen.
 */
#include "ui/widgets/canvas_scaling_check.h"
#include "services/device_manager.h"

static const Register<CanvasScalingCheck> registered("CanvasScalingCheck");

void CanvasScalingCheck::Describe(Fields& fields) {
    ENGINE_FIELDS(PanelScaler, PanelScaler2, TopOffsetValue, UseAnchoredPosition);
}

void CanvasScalingCheck::OnStart() {
    bool isLong = DeviceManager::IsTallScreenRatio() || DeviceManager::IsWideScreenRatio();
    if (!DeviceManager::HasNotch() || !isLong) return;
    auto move = [this](const Ref<engine::UIRect>& panel, float offset) {
        if (!panel) return;
        // Replaces x, and doesn't add to it. Without this flag an offset of 30 sets the sides to
        // -30 and 30, and -30 pulls them inwards.
        if (UseAnchoredPosition) return panel->SetPosition({offset, panel->Position().y});
        panel->SetOffsetMax({offset, panel->OffsetMax().y});
        panel->SetOffsetMin({-offset, panel->OffsetMin().y});
    };
    move(PanelScaler, TopOffsetValue);
    move(PanelScaler2, -TopOffsetValue);
}

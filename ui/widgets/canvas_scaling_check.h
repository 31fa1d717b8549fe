#pragma once
#include "core/engine.h"
#include "engine/ui/ui_rect.h"

// Moves two panels away from a notch, in screens that don't keep clear of it by themselves.
class CanvasScalingCheck : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    Ref<engine::UIRect> PanelScaler, PanelScaler2;
    float TopOffsetValue = 0;

    // Moves them as they are. Otherwise the first grows to both sides and the second shrinks.
    bool UseAnchoredPosition = false;
};

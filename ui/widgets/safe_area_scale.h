#pragma once
#include "core/engine.h"
#include "engine/ui/ui_rect.h"

// Keeps a panel as wide as the screen clear of notches at its left and right. The top panel of every screen has one.
class SafeAreaScale : public Component {
public:
    Ref<engine::UIRect> Panel;
    engine::Rect LastSafeArea;

    engine::Rect GetSafeArea() const;

    // Applies the device's safe area if it is a new one.
    void Refresh();

    void ApplySafeArea(engine::Rect area);
    void OnCreated() override;

    // The notch changes sides when the phone is turned around.
    void OnLateUpdate() override { Refresh(); }
};

/*
 * Turns the device's safe area into horizontal anchors of a panel, once on creation and again on
 * each late update that finds it changed.
 */
#include "ui/widgets/safe_area_scale.h"
#include "engine/platform/device.h"

static const Register<SafeAreaScale> safeAreaScale("SafeAreaScale");

void SafeAreaScale::OnCreated() {
    Panel = Object().Find<engine::UIRect>();
    Refresh();
}

engine::Rect SafeAreaScale::GetSafeArea() const { return engine::Device->SafeArea(); }

void SafeAreaScale::Refresh() {
    if (GetSafeArea() != LastSafeArea) ApplySafeArea(GetSafeArea());
}

void SafeAreaScale::ApplySafeArea(engine::Rect area) {
    LastSafeArea = area;
    float width = float(engine::Device->ScreenWidth);
    // On a screen 2000 wide, an area at x 100 and 1800 wide gives 0.05 and 0.95.
    if (Panel && width > 0) Panel->SetAnchors({area.x / width, 0}, {(area.x + area.width) / width, 1});
}

/*
 * Shows the balances in a bar and fits its panels to the length of the numbers. A change event
 * rewrites one text and then lays out all three panels, since a longer number pushes those after
 * it. The handlers are registered at the start and taken off when the bar ends, with the same
 * object and method.
 */
#include "ui/resource_top_bar_controller.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "ui/hud/balance_panel.h"
#include "ui/status_menu.h"
#include "world/camera_manager.h"

static const Register<ResourceTopBarController> registered("ResourceTopBarController");

void ResourceTopBarController::Describe(Fields& fields) {
    fields("BarController", BarController);
    fields("GoldPanel", GoldPanel);
    fields("LeavesPanel", LeavesPanel);
    fields("SpecialPanel", SpecialPanel);
    fields("CoinsText", CoinsText);
    fields("LeavesText", LeavesText);
    fields("SpecialText", SpecialText);
}

void ResourceTopBarController::OnStart() {
    AspectCheck();
    OnCoinsChanged();
    OnLeavesChanged();
    GlobalEvent->CoinsChanged.Register(this, &ResourceTopBarController::OnCoinsChanged);
    GlobalEvent->LeavesChanged.Register(this, &ResourceTopBarController::OnLeavesChanged);
    GlobalEvent->SpecialsChanged.Register(this, &ResourceTopBarController::OnSpecialsChanged);
}
void ResourceTopBarController::OnDestroyed() {
    GlobalEvent->CoinsChanged.UnRegister(this, &ResourceTopBarController::OnCoinsChanged);
    GlobalEvent->LeavesChanged.UnRegister(this, &ResourceTopBarController::OnLeavesChanged);
    GlobalEvent->SpecialsChanged.UnRegister(this, &ResourceTopBarController::OnSpecialsChanged);
}

// From an aspect of 0.75 on, as on a screen of 3 to 4, the bar shrinks to 0.85.
void ResourceTopBarController::AspectCheck() {
    constexpr float square = 0.75f;
    Object().SetLocalScale(CameraManager->GetScreenAspect() >= square ? 0.85f : 1);
}

void ResourceTopBarController::OnCoinsChanged() {
    CGUtil::SetText(CoinsText, std::to_string(PlayerState::GetCoinCurrency()));
    UpdateTopPanelSizes();
}
void ResourceTopBarController::OnLeavesChanged() {
    CGUtil::SetText(LeavesText, std::to_string(PlayerState::GetLeavesBalance()));
    UpdateTopPanelSizes();
}
void ResourceTopBarController::OnSpecialsChanged() {
    CGUtil::SetText(SpecialText, "0");
    UpdateTopPanelSizes();
}

void ResourceTopBarController::UpdateTopPanelSizes() {
    // The places depend on each other, so one missing part leaves the whole layout as it is.
    if (!GoldPanel || !LeavesPanel || !SpecialPanel || !CoinsText || !LeavesText || !SpecialText) return;
    constexpr float start = 60, leavesPlace = 273, specialPlace = 345;
    // Two characters fit into the basic width. From the third on, 10 is added for each one but the
    // first: "99" gives 0, "250" gives 20, "1250" gives 30.
    auto extra = [](const engine::Label& text) {
        std::size_t length = text.Text().size();
        return length > 2 ? 10 * float(length - 1) : 0;
    };
    auto place = [](engine::UIRect& panel, float x) { panel.SetPosition({x, panel.Position().y}); };
    float coins = extra(*CoinsText), leaves = extra(*LeavesText);
    GoldPanel->SetSize({start + coins, GoldPanel->Size().y});
    LeavesPanel->SetSize({start + leaves, LeavesPanel->Size().y});
    SetPanelWidth(SpecialPanel, SpecialText);
    // Each panel moves by the growth of those before it. With "1250" coins and "300" leaves, the
    // leaves stand at 273 + 30 = 303 and the specials at 345 + 30 + 20 = 395.
    place(*LeavesPanel, leavesPlace + coins);
    place(*SpecialPanel, specialPlace + coins + leaves);
}

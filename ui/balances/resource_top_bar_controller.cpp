/*
 * Shows the player's balances on three panels and moves these as the numbers grow. OnStart writes
 * coins and leaves once and then listens to the global events, and OnDestroyed takes back the same
 * three registrations. Each handler sets its own label first and then lays out all panels, because
 * a wider number shifts those that follow.
 */
#include "ui/balances/resource_top_bar_controller.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "ui/balances/balance_panel.h"
#include "ui/camera_manager.h"
#include "ui/world_buttons.h"

static const Register<ResourceTopBarController> registered("ResourceTopBarController");

void ResourceTopBarController::Describe(Fields& fields) {
    ENGINE_FIELDS(BarController, GoldPanel, LeavesPanel, SpecialPanel, CoinsText, LeavesText, SpecialText);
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

void ResourceTopBarController::AspectCheck() {
    // An aspect of exactly 0.75 already counts as square and gets the smaller scale.
    constexpr float square = 0.75f;
    Object().SetLocalScale(CameraManager->GetScreenAspect() >= square ? 0.85f : 1);
}

void ResourceTopBarController::OnCoinsChanged() {
    CGUtil::SetText(CoinsText, PlayerState::GetCoinCurrency());
    UpdateTopPanelSizes();
}
void ResourceTopBarController::OnLeavesChanged() {
    CGUtil::SetText(LeavesText, PlayerState::GetLeavesBalance());
    UpdateTopPanelSizes();
}
void ResourceTopBarController::OnSpecialsChanged() {
    CGUtil::SetText(SpecialText, "0");
    UpdateTopPanelSizes();
}

void ResourceTopBarController::UpdateTopPanelSizes() {
    // The layout needs all six parts; if one is missing, no panel is resized or moved.
    if (!GoldPanel || !LeavesPanel || !SpecialPanel || !CoinsText || !LeavesText || !SpecialText) return;
    // From the edge to the panel, without those before it.
    constexpr float toLeaves = 213, toSpecial = 225;
    auto place = [](engine::UIRect& panel, float x) { panel.SetPosition({x, panel.Position().y}); };
    SetPanelWidth(GoldPanel, CoinsText);
    SetPanelWidth(LeavesPanel, LeavesText);
    SetPanelWidth(SpecialPanel, SpecialText);
    // With "1250" coins and "35" leaves the widths are 60 + 10 * 3 = 90 and 60. The leaves panel
    // goes to 213 + 90 = 303, and the special one to 225 + 90 + 60 = 375.
    float coins = WidthOfBalance(*CoinsText), leaves = WidthOfBalance(*LeavesText);
    place(*LeavesPanel, toLeaves + coins);
    place(*SpecialPanel, toSpecial + coins + leaves);
}

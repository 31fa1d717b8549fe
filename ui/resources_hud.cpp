/*
 * Keeps the counters at the top of the screen in step with the player's balances. Events for
 * changed balances lead to the labels, where coins count up or down and leaves are written at
 * once, and each new text makes the panels measure themselves again. Showing and hiding goes
 * through Pop, whose tweens also tell the other methods whether a panel is on its way out. While
 * coins are paused, their label is left alone by events, until resuming lets it count to the
 * balance.
 */
#include "ui/resources_hud.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/ui/canvas.h"
#include "ui/balances/balance_panel.h"
#include "ui/camera_manager.h"
#include <cmath>

static const Register<ResourcesHUD> registered("ResourcesHUD");

void ResourcesHUD::Describe(Fields& fields) {
    ENGINE_FIELDS(CoinPanel, LeavesPanel, KeyPanel, SpecialPanel, CoinIcon, LeavesIcon, LeafIcon, CoinsText, LeavesText,
                  SpecialText, KeyText, Layout, LayoutRect, LayoutRectRight, Place);
    fields("LeavesPressed", &ResourcesHUD::LeavesPressed);
    fields("EventCurrencyPressed", &ResourcesHUD::EventCurrencyPressed);
}

void ResourcesHUD::OnStart() {
    UpdateAllText();
    UpdateTopPanelPositions();
    GlobalEvent->CoinsChanged.Register(this, &ResourcesHUD::OnCoinsChanged);
    GlobalEvent->SpecialsChanged.Register(this, &ResourcesHUD::OnSpecialsChanged);
    GlobalEvent->LeavesChanged.Register(this, &ResourcesHUD::OnLeavesChanged);
    // Also brings the bar to the UI camera and to its place, through JoinUICamera.
    SetOrder(100);
}

void ResourcesHUD::OnDestroyed() {
    GlobalEvent->CoinsChanged.UnRegister(this, &ResourcesHUD::OnCoinsChanged);
    GlobalEvent->SpecialsChanged.UnRegister(this, &ResourcesHUD::OnSpecialsChanged);
    GlobalEvent->LeavesChanged.UnRegister(this, &ResourcesHUD::OnLeavesChanged);
    // The count runs on the label, but its callback uses this component, so it must not outlive
    // it.
    for (auto& text : {CoinsText, SpecialText, LeavesText})
        if (text) engine::CancelTweens(text);
}

void ResourcesHUD::SetOrder(int order) {
    auto canvas = Object().Find<engine::Canvas>();
    if (!canvas) return;
    JoinUICamera();
    canvas->PlaneDistance = 5;
    canvas->SortingOrder = order;
    canvas->SortingLayer = "Foreground2";
}

// ---------------------------------------------------------------------- Numbers

void ResourcesHUD::UpdateAllText() {
    // No number runs up to what the player has had all along.
    if (CoinsText) engine::CancelTweens(CoinsText);
    CGUtil::SetText(LeavesText, PlayerState::GetLeavesBalance());
    CGUtil::SetText(CoinsText, PlayerState::GetCoinCurrency());
    UpdateTopPanelSizes();
}

// Reads back what the label shows: "1,250" gives 1250. Where no number can be read the fallback
// counts. Callers pass the new balance, so that then nothing seems to have grown.
static int ShownNumber(const Ref<engine::Label>& text, int fallback) {
    auto written = text->Text();
    // Thousands are set apart as the language has it.
    std::erase_if(written, [](unsigned char letter) { return !std::isdigit(letter) && letter != '-'; });
    auto number = engine::ToInteger(written);
    return number ? int(*number) : fallback;
}

// A counter that has got more swells. One that is still to come does so at its own time.
static void Swell(const Ref<engine::UIRect>& panel) {
    // Below half its size a panel is still popping in, and cancelling its tweens would break that
    // off.
    if (!panel || !panel->Object().ActiveInTree() || panel->Object().LocalScale().x < 0.5f) return;
    engine::CancelTweens(&panel->Object());
    // A cancelled tween can leave any size behind, so the punch starts from the normal one.
    panel->Object().SetLocalScale(1);
    engine::Scale(&panel->Object(), 1.25f, 0.45f).With(Ease::Punch);
}

void ResourcesHUD::OnCoinsChanged() {
    constexpr float seconds = 0.5f;
    if (CoinsText && !_pauseUpdateCoins) {
        // Starts from the number on the label, not from the last balance. If a change comes while
        // 100 is counting to 200 and 140 is shown, the next count goes on from 140.
        int balance = PlayerState::GetCoinCurrency(), shown = ShownNumber(CoinsText, balance);
        // Not while the panel leaves: Swell would cancel the shrinking that ends in hiding it.
        if (balance > shown && !_coinsLeave.Alive()) Swell(CoinPanel);
        engine::CancelTweens(CoinsText);
        engine::Schedule->Value(CoinsText, float(shown), float(balance), seconds, [this, balance](float coins) {
            // Large balances have more digits than a float.
            CGUtil::SetText(CoinsText, coins == float(balance) ? balance : int(std::ceil(coins)));
            UpdateTopPanelSizes();
        });
    }
    UpdateTopPanelSizes();
}

void ResourcesHUD::OnLeavesChanged() { WriteLeaves(PlayerState::GetLeavesBalance()); }
void ResourcesHUD::WriteLeaves(int leaves) {
    if (!LeavesText) return;
    if (leaves > ShownNumber(LeavesText, leaves) && !_leavesLeave.Alive()) Swell(LeavesPanel);
    CGUtil::SetText(LeavesText, leaves);
    UpdateTopPanelSizes();
}

void ResourcesHUD::OnSpecialsChanged() {
    CGUtil::SetText(SpecialText, "0");
    UpdateTopPanelSizes();
}

void ResourcesHUD::UnregisterCoinUpdate() {
    _coinsLand.Cancel();
    GlobalEvent->CoinsChanged.UnRegister(this, &ResourcesHUD::OnCoinsChanged);
    // Unregistering isn't enough, since ShowGold calls OnCoinsChanged directly. The flag holds the
    // number there, too.
    _pauseUpdateCoins = true;
}
void ResourcesHUD::LeaveOutCoins(int coins) {
    if (!CoinsText) return;
    // A count still running would write over the reduced number. With a balance of 500 and 120
    // coins left out the label says 380, and ReRegisterCoinUpdate later counts from there to 500.
    engine::CancelTweens(CoinsText);
    CGUtil::SetText(CoinsText, PlayerState::GetCoinCurrency() - coins);
    UpdateTopPanelSizes();
}
void ResourcesHUD::ReRegisterCoinUpdate() {
    // The exchange keeps a second resume from registering twice.
    if (std::exchange(_pauseUpdateCoins, false))
        GlobalEvent->CoinsChanged.Register(this, &ResourcesHUD::OnCoinsChanged);
    OnCoinsChanged();
}

// ---------------------------------------------------------------------- Panels

void ResourcesHUD::HideAll() {
    ShowGold(false);
    ShowLeaves(false);
    ShowKeys(false);
}

// Does nothing if the panel is already as wanted or on its way out when it should hide. A panel
// that is shown again while it shrinks counts as hidden: its shrinking is cancelled, so that it
// isn't switched off, and it pops in from zero.
static void Pop(const Ref<engine::UIRect>& panel, engine::Tween& leaving, bool show, float delay) {
    if (!panel) return;
    auto& object = panel->Object();
    bool wasShown = object.ActiveInTree() && !leaving.Alive();
    if (show ? wasShown : leaving.Alive() || !object.Active()) return;
    engine::CancelTweens(&object);
    if (!show) {
        // The object stays active for the 0.1 seconds of shrinking. Until then only the living
        // tween says that it is leaving.
        leaving = engine::Scale(&object, 0, 0.1f).Then(&object, [&object] { object.SetActive(false); });
        return;
    }
    object.SetActive(true);
    // Active but without size, it can't be seen while the delay runs.
    object.SetLocalScale({0, 0, 1});
    engine::Scale(&object, 1, 0.35f).With(Ease::OutBack).Delay(delay);
}

void ResourcesHUD::ShowGold(bool show, float delay) {
    OnCoinsChanged();
    // With no delay given, coins come after 0.075 seconds and leaves after 0.15, one behind the
    // other.
    Pop(CoinPanel, _coinsLeave, show, delay + 0.075f);
}
void ResourcesHUD::ShowLeaves(bool show, float delay) { Pop(LeavesPanel, _leavesLeave, show, delay + 0.15f); }
void ResourcesHUD::ShowKeys(bool) { CGUtil::SetActive(KeyPanel, false); }
void ResourcesHUD::ShowSpecial(bool show) { CGUtil::SetActive(SpecialPanel, show); }

void ResourcesHUD::Show(const Types& types, float delay) {
    JoinUICamera();
    auto isIn = [&](ResourceType type) { return std::ranges::find(types, type) != types.end(); };
    ShowGold(isIn(ResourceType::Coins), delay);
    ShowLeaves(isIn(ResourceType::Leaves), delay);
    ShowKeys(false);
    if (!LayoutRect) return HideAll();
    LayoutRect->SetSize({0, LayoutRect->Size().y});
    UpdateTopPanelSizes();
}

// A shrinking panel is still active but counts as gone. Specials are never listed, though without
// their panel the list stays empty.
ResourcesHUD::Types ResourcesHUD::getActiveTypesList() const {
    Types types;
    if (!CoinPanel || !LeavesPanel || !SpecialPanel) return types;
    if (CoinPanel->Object().Active() && !_coinsLeave.Alive()) types.push_back(ResourceType::Coins);
    if (LeavesPanel->Object().Active() && !_leavesLeave.Alive()) types.push_back(ResourceType::Leaves);
    return types;
}

Vector3 ResourcesHUD::GetLeafIconPosition() const { return LeafIcon ? LeafIcon->Position() : Vector3(); }

void ResourcesHUD::UpdateTopPanelPositions() {
    // Room for the partner's button.
    constexpr float button = 85;
    bool isMirrored = Localizer::IsLeftLanguage() && !_forceLeftToRightLanguage;
    if (LayoutRect) LayoutRect->SetPosition({isMirrored ? button : 0, 0});
    if (LayoutRectRight) LayoutRectRight->SetPosition({isMirrored ? 0 : -button, 0});
}

void ResourcesHUD::UpdateTopPanelSizes() {
    // All four panels and labels must be there, or none is measured.
    if (!CoinPanel || !LeavesPanel || !SpecialPanel || !KeyPanel) return;
    if (!CoinsText || !LeavesText || !SpecialText || !KeyText) return;
    SetPanelWidth(CoinPanel, CoinsText);
    SetPanelWidth(LeavesPanel, LeavesText);
    SetPanelWidth(SpecialPanel, SpecialText);
    SetPanelWidth(KeyPanel, KeyText);
    // After the widths, because the row is laid out from them.
    if (Layout) Layout->LayOut();
}

// In a level rewards fly to the bar from menus that this camera draws, so it must see the bar, too.
void ResourcesHUD::JoinUICamera() {
    auto canvas = Object().Find<engine::Canvas>();
    auto camera = CameraManager->GetUICamera();
    // Show calls this each time, but the bar is placed anew only when the camera has changed.
    if (!canvas || canvas->Viewer == camera) return;
    canvas->Viewer = camera;
    canvas->Fit();
    if (!Place) return;
    bool isLevel = GameManager->State() == GameState::BOARD;
    // Anchor and pivot share this edge. In a level the bar hangs from the top right corner, 40 to
    // the left and 36 down; elsewhere from the middle of the top.
    float edge = isLevel ? 1 : 0.5f;
    Place->SetAnchors({edge, 1}, {edge, 1});
    Place->SetPivot({edge, 1});
    Place->SetPosition({isLevel ? -40.f : 0.f, -36});
}

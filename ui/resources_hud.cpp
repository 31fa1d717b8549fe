#include "ui/resources_hud.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/ui/canvas.h"
#include "ui/status_menu.h"
#include "world/camera_manager.h"
#include <cmath>

static const Register<ResourcesHUD> registered("ResourcesHUD");

static Ref<ResourcesHUD> Bar() {
    auto menu = StatusMenu::instance();
    return menu ? menu->ResourcesHUD : nullptr;
}

void ResourcesHUD::Describe(Fields& fields) {
    fields("CoinPanel", CoinPanel);
    fields("LeavesPanel", LeavesPanel);
    fields("CoinIcon", CoinIcon);
    fields("LeavesIcon", LeavesIcon);
    fields("CoinsText", CoinsText);
    fields("LeavesText", LeavesText);
    fields("Layout", Layout);
}

void ResourcesHUD::OnCreated() {
    GlobalEvent->CoinsChanged.Register(this, &ResourcesHUD::OnCoinsChanged);
    GlobalEvent->LeavesChanged.Register(this, &ResourcesHUD::OnLeavesChanged);
}
void ResourcesHUD::OnStart() {
    _shownCoins = PlayerState::GetCoinCurrency();
    CGUtil::SetText(CoinsText, std::to_string(_shownCoins));
    _shownLeaves = PlayerState::GetLeavesBalance();
    CGUtil::SetText(LeavesText, std::to_string(_shownLeaves));
}
void ResourcesHUD::OnDestroyed() {
    GlobalEvent->CoinsChanged.UnRegister(this, &ResourcesHUD::OnCoinsChanged);
    GlobalEvent->LeavesChanged.UnRegister(this, &ResourcesHUD::OnLeavesChanged);
}

// ---------------------------------------------------------------------- Counters

// A counter that has got more swells.
static void Swell(const Ref<engine::UIRect>& panel) {
    if (!panel || !panel->Object().ActiveInTree()) return;
    engine::CancelTweens(&panel->Object());
    panel->Object().SetLocalScale({1, 1, 1});
    engine::Scale(&panel->Object(), 1.25f, 0.45f).With(Ease::Punch);
}

void ResourcesHUD::OnCoinsChanged() {
    if (!CoinsText || _pauseUpdateCoins) return;
    constexpr float seconds = 0.5f;
    int balance = PlayerState::GetCoinCurrency();
    if (balance == _shownCoins) return;
    if (balance > _shownCoins) Swell(CoinPanel);
    engine::CancelTweens(CoinsText);
    engine::Schedule->Value(CoinsText, float(_shownCoins), float(balance), seconds, [this, balance](float coins) {
        // Large balances have more digits than a float.
        _shownCoins = coins == float(balance) ? balance : int(std::ceil(coins));
        CGUtil::SetText(CoinsText, std::to_string(_shownCoins));
    });
}

void ResourcesHUD::OnLeavesChanged() { WriteLeaves(PlayerState::GetLeavesBalance()); }
void ResourcesHUD::WriteLeaves(int leaves) {
    if (leaves > _shownLeaves) Swell(LeavesPanel);
    _shownLeaves = leaves;
    CGUtil::SetText(LeavesText, std::to_string(leaves));
}

void ResourcesHUD::FakeLeafRemove(bool remove, int cost) {
    if (auto bar = Bar()) bar->WriteLeaves(PlayerState::GetLeavesBalance() - (remove ? cost : 0));
}

void ResourcesHUD::PauseCoinUpdate() {
    if (auto bar = Bar()) bar->_pauseUpdateCoins = true;
}
void ResourcesHUD::ResumeCoinUpdate() {
    auto bar = Bar();
    if (!bar) return;
    bar->_pauseUpdateCoins = false;
    bar->OnCoinsChanged();
}

// ---------------------------------------------------------------------- Panels

void ResourcesHUD::ShowAll(bool show) {
    ShowTypes(show ? std::vector{ResourceType::Coins, ResourceType::Leaves} : std::vector<ResourceType>());
}
void ResourcesHUD::ShowTypes(const std::vector<ResourceType>& types) {
    if (auto bar = Bar()) bar->Show(types);
}

void ResourcesHUD::Show(const std::vector<ResourceType>& types) {
    JoinUICamera();
    auto isIn = [&](ResourceType type) { return std::ranges::find(types, type) != types.end(); };
    ShowPanel(CoinPanel, isIn(ResourceType::Coins), 0.075f);
    ShowPanel(LeavesPanel, isIn(ResourceType::Leaves), 0.15f);
    OnCoinsChanged();
}

void ResourcesHUD::ShowPanel(const Ref<engine::UIRect>& panel, bool show, float delay) {
    if (!panel) return;
    auto& object = panel->Object();
    if (object.Active() == show) return;
    engine::CancelTweens(&object);
    object.SetActive(show);
    if (!show) return;
    object.SetLocalScale({0, 0, 1});
    engine::Scale(&object, 1, 0.35f).With(Ease::OutBack).Delay(delay);
}

// In a level rewards fly to the bar from menus that this camera draws, so it must see the bar, too. There the middle of
// the screen belongs to the animal.
void ResourcesHUD::JoinUICamera() {
    auto canvas = Object().Find<engine::Canvas>();
    auto camera = CameraManager->GetUICamera();
    if (!canvas || canvas->Viewer == camera) return;
    canvas->Viewer = camera;
    canvas->Fit();
    if (!Layout) return;
    float edge = camera ? 1 : 0.5f;
    Layout->SetAnchors({edge, 1}, {edge, 1});
    Layout->SetPivot({edge, 1});
    Layout->SetPosition({camera ? -40.f : 0.f, -36});
}

std::vector<ResourceType> ResourcesHUD::GetActiveTypes() {
    auto bar = Bar();
    std::vector<ResourceType> types;
    if (!bar) return types;
    if (bar->CoinPanel && bar->CoinPanel->Object().Active()) types.push_back(ResourceType::Coins);
    if (bar->LeavesPanel && bar->LeavesPanel->Object().Active()) types.push_back(ResourceType::Leaves);
    return types;
}

static Vector3 PlaceOf(const Ref<engine::UIRect>& icon) {
    if (!icon) return {};
    engine::LayOutCanvases();
    return icon->Object().Position();
}
Vector3 ResourcesHUD::GetLeavesPosition() {
    auto bar = Bar();
    return bar ? PlaceOf(bar->LeavesIcon) : Vector3();
}
Vector3 ResourcesHUD::GetGoldPosition() {
    auto bar = Bar();
    return bar ? PlaceOf(bar->CoinIcon) : Vector3();
}

/*
 * Lets the rest of the game use the one bar that WorldButtons holds, without a reference of its
 * own. Functions that need the bar look it up on every call and do nothing, or answer an empty
 * value, while there is none. They show and hide currencies, tell flying coins and leaves where to
 * land, and hold the coin counter back until those coins arrive. The presses at the end decide
 * from menus, game state and tutorials whether a tap counts.
 */
#include "app/config/soak_test.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "engine/ui/canvas.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"

// What others ask of the bar that the HUD of the world owns.

static Ref<ResourcesHUD> Bar() {
    auto buttons = WorldButtons::instance();
    return buttons ? buttons->ResourcesHUD : nullptr;
}

void ResourcesHUD::ShowAll(bool show) {
    auto bar = Bar();
    if (!bar) return;
    if (show)
        bar->Show({ResourceType::Coins, ResourceType::Leaves});
    else
        bar->HideAll();
}
void ResourcesHUD::ShowTypes(const Types& types, float delay) {
    if (auto bar = Bar()) bar->Show(types, delay);
}
ResourcesHUD::Types ResourcesHUD::GetActiveTypes() {
    auto bar = Bar();
    return bar ? bar->getActiveTypesList() : Types();
}
// The state of the game outranks the given types: three states hide the bar whatever was asked
// for, and an open world without a passing menu shows coins and leaves. In the other cases the
// given types come back.
void ResourcesHUD::Restore(const Types& types, float delay) {
    // These show none, and may open while a menu is still there or fades.
    constexpr GameState without[] = {GameState::PREGAME_SELECT, GameState::ANIMAL_INTERACT, GameState::SOCIALPANEL};
    if (std::ranges::count(without, GameManager->State())) return ShowAll(false);
    bool hasWorld = GameManager->State() == GameState::WORLD && GameManager->HUDState() == HUDState::ALL &&
                    !MenuManager->HasNonResidentMenu();
    ShowTypes(hasWorld ? Types{ResourceType::Coins, ResourceType::Leaves} : types, delay);
}

// Changes what is written, not the balance. With 50 leaves and a cost of 20 it writes 30, and a
// call with false writes 50 again.
void ResourcesHUD::FakeLeafRemove(bool remove, int cost) {
    if (auto bar = Bar()) bar->WriteLeaves(PlayerState::GetLeavesBalance() - (remove ? cost : 0));
}

static Vector3 PlaceOf(const Ref<engine::UIRect>& icon) {
    if (!icon) return {};
    // Icons get their places from the layout, so it has to run before the position is read.
    engine::LayOutCanvases();
    return icon->Object().Position();
}
Vector3 ResourcesHUD::GetLeavesPosition() {
    auto bar = Bar();
    return bar && bar->LeavesPanel ? PlaceOf(bar->LeavesIcon) : Vector3();
}
Vector3 ResourcesHUD::GetGoldPosition() {
    auto bar = Bar();
    return bar && bar->CoinPanel ? PlaceOf(bar->CoinIcon) : Vector3();
}

// Despite its name this answers a point in the world: the one that the world camera sees where the
// UI camera sees the panel. Types other than Special, leaves too, get the place of the coins.
Vector3 ResourcesHUD::GetHUDScreenPos(ResourceType type) {
    auto bar = Bar();
    auto camera = CameraManager->GetUICamera(), worldCamera = CameraManager->GetCamera();
    if (!bar || !camera || !worldCamera) return {};
    Vector3 panel = PlaceOf(type == ResourceType::Special ? bar->SpecialPanel : bar->CoinPanel);
    return worldCamera->ViewportToWorld(camera->WorldToViewport(panel));
}

std::shared_ptr<engine::Picture> ResourcesHUD::GetResourceSprite(ResourceType type) {
    return type == ResourceType::Coins ? RedeemableItem::Create("Coins", 1)->GetRewardSprite() : nullptr;
}

void ResourcesHUD::PauseCoinUpdate(int stillFlying) {
    auto bar = Bar();
    if (!bar) return;
    bar->UnregisterCoinUpdate();
    if (stillFlying) bar->LeaveOutCoins(stillFlying);
}
void ResourcesHUD::ResumeCoinUpdate() {
    if (auto bar = Bar()) bar->ReRegisterCoinUpdate();
}
void ResourcesHUD::PauseCoinUpdateFor(float seconds) {
    auto bar = Bar();
    if (!bar) return;
    bar->UnregisterCoinUpdate();
    // The timer runs on the bar, and ResumeCoinUpdate looks the bar up again when it ends.
    bar->_coinsLand = bar->After(seconds, &ResourcesHUD::ResumeCoinUpdate);
}

// ---------------------------------------------------------------------- Presses

bool ResourcesHUD::isStoreClickable() {
    // These refuse the press even where the state below would allow it.
    if (SoakTest::Active() || MenuManager->GetMenu(GameConst::Menu_AdventureMenu) ||
        MenuManager->GetMenu(GameConst::Menu_PostgameMenu))
        return false;
    if (ServiceManager::WorldTouch().IsInteractiveUI()) return true;
    constexpr GameState states[] = {GameState::ADVENTURE, GameState::ANIMAL_INTERACT, GameState::VOV, GameState::BOARD};
    return std::ranges::count(states, GameManager->State()) > 0;
}

void ResourcesHUD::LeavesPressed() {
    auto buttons = WorldButtons::instance();
    // In a level, and in a story that has just begun: the leaves are still on their way out.
    bool isHidden = GameManager->HUDState() == HUDState::NONE;
    if (!buttons || buttons->WasButtonPressed() || buttons->AreButtonsLocked() || SoakTest::Active() || isHidden)
        return;
    for (auto* menu : {GameConst::Menu_ZoneMenuNew, GameConst::Menu_UpgradeMenuNew,
                       GameConst::Menu_FadeToColorTransitionMenu, GameConst::Menu_AdventureMenu})
        if (MenuManager->GetMenu(menu)) return;
    // The explanation would get in the way of a running tutorial, and it needs a world that takes
    // input.
    if (Tutorials::instance() && !Tutorials::IsPlayingTutorial() && ServiceManager::WorldTouch().IsInteractiveUI())
        buttons->ExplainLeaves();
}

void ResourcesHUD::EventCurrencyPressed() {
    auto buttons = WorldButtons::instance();
    if (buttons && !SoakTest::Active()) buttons->ExplainEvents();
}

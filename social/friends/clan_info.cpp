/*
 * Holds the one popup in a global that OnCreated sets and OnDestroyed clears, and lends it out
 * through instance() while it can be used. Open asks the tracker for the members' display data and
 * shows the clan in the callback, where it looks the popup up again.
 */
#include "social/friends/clan_info.h"
#include "app/game/game_manager.h"
#include "core/text/localizer.h"
#include "engine/ui/control.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/clan_models.h"
#include "services/social/player_display_data_tracker.h"
#include "ui/menu_manager.h"

static constinit Global<Ref<ClanInfo>> shown;

Ref<ClanInfo> ClanInfo::instance() {
    auto info = *shown;
    // A level hides it, and its buttons would lie over the board unseen.
    bool isHidden = GameManager->State() == GameState::BOARD;
    return info && info->Object().ActiveInTree() && !isHidden ? info : nullptr;
}
void ClanInfo::OnCreated() { *shown = this; }
void ClanInfo::OnDestroyed() {
    // If another popup has registered since, its entry stays.
    if (*shown == this) *shown = nullptr;
}

void ClanInfo::Open(const std::shared_ptr<ClanModel>& clan, SceneObject& row) {
    if (!instance() || !clan) return;
    std::vector<std::string> members;
    for (auto& [id, player] : clan->ClanPlayers) members.push_back(id);
    auto button = row.Find<engine::Button>();
    if (button) button->SetInteractable(false);
    ServiceManager::PlayerDisplayDataTracker().Fetch(members, [clan, button, state = GameManager->State()] {
        // First of all the row works again, even if no popup follows. The state copied at the
        // press is compared with the present one, so a late answer opens nothing elsewhere.
        if (button) button->SetInteractable(true);
        // The player may be somewhere else by now.
        if (auto info = instance(); info && GameManager->State() == state) info->ShowClanInfo(clan);
    });
}

void ClanInfo::ShowError() {
    bool isOffline = !DeviceManager::IsDeviceConnectedToNetwork();
    MenuManager->ShowWarning(Localizer::Key("warning"),
                             Localizer::Key(isOffline ? "popup_no_connection_desc" : "clan_change_failed"));
}

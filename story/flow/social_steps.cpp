/*
 * These story steps put a condition in front of a menu or an account action. Each one checks in
 * OnEnter and, when the condition fails, leaves with ExitState so that the flow goes on; otherwise
 * the menu steps hand over to ActionMenu::OnEnter.
 */
#include "story/flow/social_steps.h"
#include "app/player/player_names.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "ui/menu_manager.h"

static const engine::Register<ActionConnectionMenu> connectionMenu("ActionConnectionMenu");
static const engine::Register<ActionSocialMenu> socialMenu("ActionSocialMenu");
static const engine::Register<ActionReconnectSocial> reconnectSocial("ActionReconnectSocial");
static const engine::Register<ActionSetPlayerNameMenu> setPlayerNameMenu("ActionSetPlayerNameMenu");

static void WarnOfNoConnection() {
    MenuManager->ShowWarning(Localizer::Key("popup_error_title"), Localizer::Key("popup_no_connection_desc"));
}

void ActionConnectionMenu::OnEnter() {
    if (DeviceManager::IsDeviceConnectedToNetwork()) return ActionMenu::OnEnter();
    ExitState();
    WarnOfNoConnection();
}

ActionSocialMenu::ActionSocialMenu(std::string menuName, GameStateGroup menuGroup)
    : ActionMenu(std::move(menuName), menuGroup) {}

void ActionSocialMenu::OnEnter() {
    if (!ServiceManager::SocialService().IsSocialConnected()) return ExitState();
    if (!DeviceManager::IsDeviceConnectedToNetwork()) {
        ExitState();
        return WarnOfNoConnection();
    }
    // ActionMenu::OnEnter works from _menuName, so swapping the name here puts the permission
    // popup in place of the wanted menu. _originalMenu stays empty when nothing was swapped, and
    // OnExit relies on that.
    if (!ServiceManager::SocialLogin().HasFriendPermission())
        _originalMenu = std::exchange(_menuName, GameConst::Menu_SocialPermissionPopup);
    ActionMenu::OnEnter();
}
void ActionSocialMenu::OnExit() {
    // The permission is asked for again because the popup may have been closed without granting
    // it; then nothing follows. If it was granted, a new step for the wanted menu comes next, and
    // its own check lets it through without a swap.
    if (!_originalMenu.empty() && ServiceManager::SocialLogin().HasFriendPermission())
        MenuManager->PushMenuStateNext(std::make_shared<ActionSocialMenu>(_originalMenu, _stateGroup));
    ActionMenu::OnExit();
}

void ActionReconnectSocial::OnEnter() {
    // The step doesn't wait for the logout, and its result is dropped.
    if (SocialNetworkConfig::Network != SocialNetwork::Weibo) ServiceManager::SocialService().Logout([](auto) {});
    ExitState();
}

ActionSetPlayerNameMenu::ActionSetPlayerNameMenu() : ActionMenu(GameConst::Menu_NameEnterMenu, GameStateGroup::WORLD) {}
void ActionSetPlayerNameMenu::OnEnter() {
    if (PlayerState::IsPlayersNameSet()) return ExitState();
    ActionMenu::OnEnter();
}

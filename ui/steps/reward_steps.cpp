/*
 * Runs the steps that put reward, calendar, end-of-content and login popups between the other
 * steps of a state machine. The menu steps build on ActionMenu: IsWanted decides whether there is
 * something to open, and the OnEnter overrides let the base class open the menu before they fill
 * or start it. The rewards step also hides the balances while its menu shows and gives them back
 * on exit. The login step hands out gifts, pushes a message above itself and goes on in OnResume
 * once that has gone.
 */
#include "ui/steps/reward_steps.h"
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_flags.h"
#include "app/player/player_state.h"
#include "app/rewards/login_calendar.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "services/social/social_login_reward_cost.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

static const engine::Register<ActionRewardsMenu> rewardsMenu("ActionRewardsMenu");
static const engine::Register<ActionCalendarRewardsMenu> calendarRewardsMenu("ActionCalendarRewardsMenu");
static const engine::Register<ActionEndOfContentMenu> endOfContentMenu("ActionEndOfContentMenu");
static const engine::Register<ActionResetRewards> resetRewards("ActionResetRewards");
static const engine::Register<ActionLoginRewards> loginRewards("ActionLoginRewards");

ActionRewardsMenu::ActionRewardsMenu(RewardsToShow rewards)
    : ActionMenu(GameConst::Menu_RewardsMenu, GameStateGroup::WORLD), _rewards(std::move(rewards)) {}
// This and the chest constructor go through the plain one and then set a single field. The other
// field keeps its default, and OnEnter tells crate, gift and chest apart by that.
ActionRewardsMenu::ActionRewardsMenu(GiftBoxType giftBoxType, RewardsToShow rewards)
    : ActionRewardsMenu(std::move(rewards)) {
    _giftBoxType = giftBoxType;
}
ActionRewardsMenu::ActionRewardsMenu(std::string chestName, RewardsToShow rewards)
    : ActionRewardsMenu(std::move(rewards)) {
    _chestName = std::move(chestName);
}

void ActionRewardsMenu::OnEnter() {
    // Asked before the base class opens the menu, as afterwards it would be found in any case.
    bool isOpenAlready = bool(MenuManager->GetMenu(GameConst::Menu_RewardsMenu));
    ActionMenu::OnEnter();
    // A menu that stood there before keeps its contents, and the balances are left as they are.
    if (isOpenAlready || !_menuGO) return;
    // Noted before ShowAll hides them, or OnExit would have nothing to bring back.
    _restoreTypes = ResourcesHUD::GetActiveTypes();
    ResourcesHUD::ShowAll(false);
    auto menu = _menuGO->Find<RewardsMenu>();
    if (!menu) return;
    if (!_chestName.empty())
        menu->InitChest(_chestName, _rewards);
    else if (_giftBoxType != GiftBoxType::NONE)
        menu->InitGiftBox(_giftBoxType, _rewards);
    else
        menu->InitCrate(_rewards);
}
void ActionRewardsMenu::OnUpdate() {
    // What has closed in the same frame may bring them back after that, such as what tells of the fog.
    auto shown = ResourcesHUD::GetActiveTypes();
    // Only while this menu is on top, so that balances shown for a menu above it stay visible. The
    // set that has come back replaces the old one, and OnExit restores the latest.
    if (_menuGO && !shown.empty() && MenuManager->TopMenu() == _menuGO) {
        _restoreTypes = std::move(shown);
        ResourcesHUD::ShowAll(false);
    }
    ActionMenu::OnUpdate();
}
void ActionRewardsMenu::OnExit() {
    ResourcesHUD::Restore(_restoreTypes, RewardsMenu::FADE_SECONDS);
    ActionMenu::OnExit();
}

ActionCalendarRewardsMenu::ActionCalendarRewardsMenu(bool forcedEntry)
    : ActionMenu(GameConst::Menu_CalendarMenu, GameStateGroup::WORLD), _forcedEntry(forcedEntry) {}
bool ActionCalendarRewardsMenu::IsWanted() { return _forcedEntry || CalendarDayReward::CanCollect(); }

ActionEndOfContentMenu::ActionEndOfContentMenu(bool force)
    : ActionMenu(GameConst::Menu_EndOfContentPopup, GameStateGroup::WORLD), _force(force) {}
// Has a side effect: whenever the answer is yes, listeners hear that the end was reached, so
// asking twice tells them twice.
bool ActionEndOfContentMenu::IsWanted() {
    auto& last = GameManager->PostGameInfo;
    // With 300 playable levels, the highest completed one must be 300 and the last game must be a
    // won one whose result is to be shown. At 299 this is false.
    bool isReached =
        PlayerState::MaxLevelCompleted() == GameConfig::MaxPlayableLevel() && last.showPost && last.wonGame;
    if (!_force && !isReached) return false;
    GlobalEvent->ReachedEndOfContent.Invoke();
    return true;
}

ActionResetRewards::ActionResetRewards() : ActionMenu(GameConst::Menu_VeteranRewardsPopup, GameStateGroup::WORLD) {}
void ActionResetRewards::OnEnter() {
    ActionMenu::OnEnter();
    if (HasOpened() && _menuGO) _menuGO->Send("Show");
}

// ---------------------------------------------------------------------- A login

void ActionLoginRewards::OnEnter() {
    bool isFirst = _result.WasFirstTimeRedemption;
    std::string message = isFirst ? Localizer::Key("popup_redeem_benefits_desc", {SocialLoginRewardCost::Cost()})
                                  : Localizer::Key("popup_no_benefits_desc");
    // Set before the gifts and the message, and cleared in OnExit, so that a reload is held back
    // for the whole step.
    if (isFirst) GameManager->PauseReload = true;
    GiveGifts();
    // Goes on top of this step, which stays on the stack. The message needs no callbacks, since
    // OnResume takes over when it closes.
    _myFSM->PushState(std::make_shared<ActionWarningMenu>(Localizer::Key("success"), message,
                                                          WarningController::ButtonCategories::Okay, nullptr, nullptr));
}

void ActionLoginRewards::GiveGifts() {
    PlayerChange login;
    // A repeated login skips the gifts but still sets the flag and raises the events below.
    if (_result.WasFirstTimeRedemption)
        PlayerState::AddGameBonus(RedeemableItem::Create(GameConfig::instance().SocialLoginGifts), "FacebookLogin",
                                  false);
    PlayerState::SetHasReceivedSocialBenefit(true);
    PlayerChange::Raise(GlobalEvent->AchievementCheck, "");
    // The account may have brought another balance.
    PlayerChange::Raise(GlobalEvent->CoinsChanged);
    PlayerChange::Raise(GlobalEvent->LeavesChanged);
}

void ActionLoginRewards::OnResume() {
    if (_result.WasFirstTimeRedemption) GlobalEvent->SocialBenefitsAccepted.Invoke();
    // Done before ExitState, so that the next step finds the change of state already asked for.
    if (_shouldReturnToWorldState) GameManager->SetState(GameState::WORLD);
    ExitState();
}
// Clears the flag after both kinds of login, though only a first one sets it.
void ActionLoginRewards::OnExit() { GameManager->PauseReload = false; }

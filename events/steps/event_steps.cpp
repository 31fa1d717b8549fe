/*
 * Opens the menus through which events introduce themselves, pay, or show progress, as steps of
 * the game's flow. Most build on ActionMenu: IsWanted decides whether there is something to show,
 * the base's OnEnter opens the menu, and only then is its content handed over, by a message or
 * through an interface found on it. The mine's free purchase is a step of its own that waits for
 * its menu to close. Events are reached through the service or passed in, and may be missing in
 * either case.
 */
#include "events/steps/event_steps.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "events/end_of_content_event.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

template <class T> using Step = const engine::Register<T>;
static Step<ActionEventIntroMenu> eventIntroMenu("ActionEventIntroMenu");
static Step<ActionEventRewardsMenu> eventRewardsMenu("ActionEventRewardsMenu");
static Step<ActionEventRewardMenu> eventRewardMenu("ActionEventRewardMenu");
static Step<ActionTeamCollectionEventIntroMenu> teamCollection("ActionTeamCollectionEventIntroMenu");
// The registered string is independent of the class name and differs from it for some of these
// steps. Renaming a class must leave its string as it is, or a lookup by the registered name no
// longer fits.
static Step<ActionCollectCatwalkReward> catwalkReward("ActionCollectZaduduvAzuzodReward");
static Step<ActionCatwalkProgress> catwalkProgress("ActionZaduduvAzuzodProgress");
static Step<ActionCollectMineReward> mineReward("ActionCollectReziRivOruruzoReward");
static Step<ActionVOVRewardsMenu> mineRewards("ActionVOVRewardsMenu");
static Step<ActionEndOfContentEventMenu> endOfContentEventMenu("ActionEndOfContentEventMenu");

ActionEventIntroMenu::ActionEventIntroMenu(std::shared_ptr<ISocialEvent> event, std::string menu)
    : ActionMenu(std::move(menu), GameStateGroup::WORLD), _event(std::move(event)) {}
// More than a question: a yes also marks the introduction as seen, before the menu is open. So it
// should be asked once per showing.
bool ActionEventIntroMenu::IsWanted() {
    if (!_event || !_event->CanShowIntro()) return false;
    _event->SetIntroSeen(true);
    return true;
}

ActionEventRewardsMenu::ActionEventRewardsMenu(std::shared_ptr<ISocialEvent> event, std::string menu)
    : ActionMenu(std::move(menu), GameStateGroup::WORLD), _event(std::move(event)) {}

ActionEventRewardMenu::ActionEventRewardMenu(RewardsToShow rewards)
    : ActionMenu(GameConst::Menu_EventCompletePopup, GameStateGroup::WORLD), _rewards(std::move(rewards)) {}
void ActionEventRewardMenu::OnEnter() {
    ActionMenu::OnEnter();
    // The rewards are handed over through the interface, so any menu that implements it can serve.
    // Before the base has entered there is no menu to search.
    if (auto screen = HasOpened() && _menuGO ? _menuGO->Find<IRewardsScreen>() : nullptr) screen->InitRewards(_rewards);
}

ActionTeamCollectionEventIntroMenu::ActionTeamCollectionEventIntroMenu(std::shared_ptr<ISocialEvent> event,
                                                                       std::string goal, Placements placements)
    : ActionMenu(GameConst::Menu_TeamCollectionEventIntroPopup, GameStateGroup::WORLD), _event(std::move(event)),
      _goal(std::move(goal)), _placements(std::move(placements)) {}
void ActionTeamCollectionEventIntroMenu::OnEnter() {
    // Marked without asking CanShowIntro, and whether or not the menu opens. Whoever queues this
    // step has to decide beforehand that it is due.
    if (_event) _event->SetIntroSeen(true);
    ActionMenu::OnEnter();
    auto intro = HasOpened() && _menuGO ? _menuGO->Find<ITeamCollectionIntro>() : nullptr;
    if (intro) intro->Init(_event, _goal, _placements);
}

// ---------------------------------------------------------------------- The catwalk

ActionCollectCatwalkReward::ActionCollectCatwalkReward()
    : ActionMenu(GameConst::Menu_CatwalkRewardsMenu, GameStateGroup::NONE) {}
bool ActionCollectCatwalkReward::IsWanted() {
    auto* event = ServiceManager::SocialEventsManager().CatwalkEvent();
    // The pointer is empty when there is no catwalk event, and one that isn't running shows
    // nothing, even if it is complete.
    return event && event->IsActive() && event->IsCatwalkComplete();
}

ActionCatwalkProgress::ActionCatwalkProgress() : ActionMenu(GameConst::Menu_CatwalkMenu, GameStateGroup::NONE) {}
bool ActionCatwalkProgress::IsWanted() {
    auto* event = ServiceManager::SocialEventsManager().CatwalkEvent();
    // Asks for progress, not for completion, so this step and the one for the reward can both be
    // wanted after the same level.
    return event && event->IsActive() && event->IsProgressMade();
}

// ---------------------------------------------------------------------- The mine

void ActionCollectMineReward::OnEnter() {
    constexpr float free = 1;
    auto* event = ServiceManager::SocialEventsManager().MineEvent();
    // The discount is a share of the price: at 0.75 something is left to pay and the step ends, at
    // 1 the purchase costs nothing and the menu opens.
    if (!event || !event->IsActive() || event->GetDiscount() < free) return ExitState();
    // Registered before the menu opens, so that its closing can't be missed.
    GlobalEvent->MineMenuClosed.Register(this, &ActionCollectMineReward::OnMenuClosed);
    _menu = MenuManager->PushMenu(GameConst::Menu_VOVMenu, true);
    if (_menu) _menu->Send("ForceFreePurchase");
}
void ActionCollectMineReward::OnUpdate() {
    // Covers a menu that couldn't be opened, or that is gone without having announced its closing;
    // otherwise the step would wait forever.
    if (!_menu) ExitState();
}
void ActionCollectMineReward::OnExit() {
    GlobalEvent->MineMenuClosed.UnRegister(this, &ActionCollectMineReward::OnMenuClosed);
}

ActionVOVRewardsMenu::ActionVOVRewardsMenu(std::vector<std::shared_ptr<RedeemableItem>> rewards)
    : ActionMenu(GameConst::Menu_VOVRewardsMenu, GameStateGroup::WORLD), _rewards(std::move(rewards)) {}
void ActionVOVRewardsMenu::OnEnter() {
    ActionMenu::OnEnter();
    if (!HasOpened() || !_menuGO) return;
    // Hidden only once the menu is there. If it fails to open, the player keeps the display of
    // resources.
    ResourcesHUD::ShowAll(false);
    if (auto screen = _menuGO->Find<IRewardsScreen>()) screen->InitRewards({.Rewards = _rewards});
}
void ActionVOVRewardsMenu::OnExit() {
    // The counterpart of OnEnter: a menu that didn't open has hidden nothing, so there is nothing
    // to bring back.
    if (HasOpened()) ResourcesHUD::ShowAll(true);
    ActionMenu::OnExit();
}

// ---------------------------------------------------------------------- After all levels

ActionEndOfContentEventMenu::ActionEndOfContentEventMenu(bool firstTime, bool replay)
    : ActionMenu(GameConst::Menu_EndOfContentPreGameMenu, GameStateGroup::WORLD), _firstTime(firstTime),
      _replay(replay) {}
// Without the event there is nothing to fill the menu with, so the step is skipped.
bool ActionEndOfContentEventMenu::IsWanted() { return bool(EndOfContentEvent::Get()); }
void ActionEndOfContentEventMenu::OnEnter() {
    ActionMenu::OnEnter();
    if (!HasOpened() || !_menuGO) return;
    // The first time wins over a replay: with both flags set the player gets the information, not
    // the leaderboard. With neither, the menu prepares for a level.
    if (_firstTime)
        _menuGO->Send("InitInfo");
    else if (_replay)
        _menuGO->Send("InitLeaderboard", true);
    else
        _menuGO->Send("InitPregame");
}

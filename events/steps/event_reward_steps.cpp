#include "events/steps/event_reward_steps.h"
#include "app/game/game_manager.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "events/out_of_levels_event.h"
#include "events/progression/first_win_event.h"
#include "events/progression/lost_lore_event.h"
#include "events/social_events_manager.h"
#include "events/streaks/win_streak_event.h"
#include "services/service_manager.h"
#include "ui/steps/reward_steps.h"

static const engine::Register<ActionProgressionEventRewards> progressionRewards("ActionProgressionEventRewards");
static const engine::Register<ActionLostLoreEventRewards> lostLoreRewards("ActionLostLoreEventRewards");
static const engine::Register<ActionFirstWinEventRewards> firstWinRewards("ActionFirstWinEventRewards");
static const engine::Register<ActionWinStreakEventRewards> winStreakRewards("ActionWinStreakEventRewards");
static const engine::Register<ActionOutOfLevelsEventRewards> outOfLevelsRewards("ActionOutOfLevelsEventRewards");
static const engine::Register<ActionPostGameEventActiveCheck> eventActiveCheck("ActionPostGameEventActiveCheck");

template <class Event> static engine::Ref<Event> Owing() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetOwingEvent<Event>() : nullptr;
}

void ActionStageRewards::Pay(engine::Ref<ProgressionEvent> event, std::string_view subtitle, bool alwaysChest) {
    if (!event) return ExitState();
    bool isLast = event->GetRewardsCollected() >= int(event->Milestones().size()) - 1;
    RewardsToShow rewards{.Rewards = RedeemableItem::Create(event->GetRewards()),
                          .Title = Localizer::Key("congratulations"),
                          .Subtitle = Localizer::Key(subtitle)};
    event->CollectReward();
    if (isLast || alwaysChest)
        _myFSM->PushNext(std::make_shared<ActionRewardsMenu>("PfChestStoryGold.prefab", std::move(rewards)));
    else
        _myFSM->PushNext(std::make_shared<ActionRewardsMenu>(std::move(rewards)));
    ExitState();
}

void ActionProgressionEventRewards::OnEnter() { Pay(Owing<ProgressionEvent>(), "progression_event_reward_text", true); }

void ActionLostLoreEventRewards::OnEnter() { Pay(Owing<LostLoreEvent>(), "lost_lore_rewards", false); }
void ActionFirstWinEventRewards::OnEnter() { Pay(Owing<FirstWinEvent>(), "fw_event_reward_text", false); }

ActionWinStreakEventRewards::ActionWinStreakEventRewards()
    : ActionMenu(GameConst::WIN_STREAK_EVENT_MENU, GameStateGroup::NONE) {}
bool ActionWinStreakEventRewards::IsWanted() {
    auto event = WinStreakEvent::instance();
    return event && (event->newMilestoneReached || event->streakLost);
}
void ActionWinStreakEventRewards::OnEnter() {
    ActionMenu::OnEnter();
    if (HasOpened() && _menuGO) _menuGO->Send("SetFromPostGame");
}

void ActionOutOfLevelsEventRewards::OnEnter() {
    if (auto event = OutOfLevelsEvent::instance(); event && event->CanCollectReward())
        _myFSM->PushNext(event->PayNext());
    ExitState();
}

void ActionPostGameEventActiveCheck::OnEnter() {
    if (GameManager->PostGameInfo.level >= 2) ServiceManager::SocialEventsManager().InitWaitingEvents();
    ExitState();
}

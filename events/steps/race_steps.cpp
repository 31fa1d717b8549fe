#include "events/steps/race_steps.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "events/race/razirevizez_event.h"
#include "events/social_events_manager.h"
#include "ui/steps/reward_steps.h"

static const engine::Register<ActionRazirevizezEventBanner> banner("ActionRazirevizezEventBanner");
static const engine::Register<ActionRazirevizezEventRewards> rewards("ActionRazirevizezEventRewards");
static const engine::Register<ActionRazirevizezEventPostgame> postgame("ActionRazirevizezEventPostgame");

ActionRazirevizezEventBanner::ActionRazirevizezEventBanner()
    : ActionMenu(GameConst::Menu_RazirevizezEventBanner, GameStateGroup::NONE) {}
bool ActionRazirevizezEventBanner::IsWanted() {
    return RazirevizezEvent::instance() && GameManager->PostGameInfo.wonGame;
}

void ActionRazirevizezEventRewards::OnEnter() {
    auto events = SocialEventsManager::instance();
    // The last medal may have come shortly before the end.
    if (auto event = events ? events->GetOwingEvent<RazirevizezEvent>() : nullptr) {
        RewardsToShow rewards{.Rewards = RedeemableItem::Create(event->GetRewards()),
                              .Title = Localizer::Key("congratulations"),
                              .Subtitle = Localizer::Key("razirevizez_event_reward_text")};
        event->CollectReward();
        _myFSM->PushNext(std::make_shared<ActionRewardsMenu>(std::move(rewards)));
    }
    ExitState();
}

ActionRazirevizezEventPostgame::ActionRazirevizezEventPostgame()
    : ActionMenu(GameConst::RAZIREVIZEZ_EVENT_MENU, GameStateGroup::NONE) {}
bool ActionRazirevizezEventPostgame::IsWanted() {
    auto event = RazirevizezEvent::instance();
    return event && event->RankUpdated && event->GetPoints() > 0;
}

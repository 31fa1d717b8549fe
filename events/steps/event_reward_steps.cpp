/*
 * Pays what progression events owe after a level, tells how a win streak stands, and lets waiting
 * events begin. Paying gathers all due stages of all scheduled progression events into one list,
 * shown in a single rewards menu or, through PayInto, added to a chest that another step shows
 * anyway. Collecting changes the events themselves, so whoever asks for the payment must show it.
 */
#include "events/steps/event_reward_steps.h"
#include "app/player/player_state.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/resource_names.h"
#include "core/text/localizer.h"
#include "events/progression/progression_event.h"
#include "events/social_events_manager.h"
#include "events/streaks/win_streak_event.h"
#include "services/service_manager.h"
#include "ui/steps/reward_steps.h"

static const engine::Register<ActionProgressionEventRewards> progressionRewards("ActionProgressionEventRewards");
static const engine::Register<ActionWinStreakEventRewards> winStreakRewards("ActionWinStreakEventRewards");
static const engine::Register<ActionPostGameEventActiveCheck> eventActiveCheck("ActionPostGameEventActiveCheck");

namespace {
struct Payment {
    RewardsToShow Shown;

    // The term of what is written below. Empty when several events pay.
    std::string Text;

    bool HasChest = false;
};

Payment PayAll() {
    Payment payment;
    auto events = SocialEventsManager::instance();
    if (!events) return payment;
    for (auto& each : events->GetScheduledEventsList()) {
        auto* event = dynamic_cast<ProgressionEvent*>(each.get());
        // An event that is several stages behind pays them all here, one per round.
        while (event && event->CanCollectReward()) {
            // Counted before this stage is collected: of 5 milestones, the one paid when 4 are
            // collected is the last.
            bool isLast = event->GetRewardsCollected() >= int(event->Milestones().size()) - 1;
            // Once two different texts have met, the text stays empty: after A and B, another A no
            // longer matches it.
            bool isOnlyOne = payment.Shown.Rewards.empty() || payment.Text == event->RewardText();
            payment.Text = isOnlyOne ? event->RewardText() : "";
            payment.HasChest |= event->HasChest(isLast);
            payment.Shown.Add(RedeemableItem::Create(event->GetRewards()));
            // Comes last, as the lines above still ask about the stage that is being paid.
            event->CollectReward();
        }
    }
    return payment;
}
}

void ActionProgressionEventRewards::PayInto(RewardsToShow& shown) { shown.Add(PayAll().Shown.Rewards); }

// A gift from an event of which the player has never heard is a riddle.
static bool IntroduceWhoPays() {
    auto events = SocialEventsManager::instance();
    // Stops at the first event that does announce itself, so introductions come one at a time.
    // OnResume enters again and finds the next.
    return events && std::ranges::any_of(events->GetScheduledEventsList(), [](auto& each) {
               auto* event = dynamic_cast<ProgressionEvent*>(each.get());
               return event && event->CanCollectReward() && event->Announce();
           });
}

void ActionProgressionEventRewards::OnEnter() {
    // It goes on when the introduction is closed.
    if (IntroduceWhoPays()) return;
    // Pays at once, before anything is shown. From here on the rewards exist only in this list.
    auto [shown, text, hasChest] = PayAll();
    if (shown.Rewards.empty()) return ExitState();
    shown.Title = Localizer::Key("congratulations");
    if (!text.empty()) shown.Subtitle = Localizer::Key(text);
    std::string chest = hasChest ? GameConst::CHEST_STORY_GOLD_PREFAB : "";
    _myFSM->PushNext(std::make_shared<ActionRewardsMenu>(chest, std::move(shown)));
    ExitState();
}

ActionWinStreakEventRewards::ActionWinStreakEventRewards()
    : ActionMenu(GameConst::WIN_STREAK_EVENT_MENU, GameStateGroup::NONE) {}
bool ActionWinStreakEventRewards::IsWanted() {
    auto event = WinStreakEvent::instance();
    return event && (event->newMilestoneReached || event->streakLost);
}
void ActionWinStreakEventRewards::OnEnter() {
    ActionMenu::OnEnter();
    // A menu that didn't open leaves the streak's news unmarked, so it isn't taken as known.
    if (!HasOpened() || !_menuGO) return;
    _menuGO->Send("SetFromPostGame");
    if (auto event = WinStreakEvent::instance()) event->SetKnown();
}

void ActionPostGameEventActiveCheck::OnEnter() {
    // Ends in the same frame either way; below two completed levels the events just go on waiting.
    if (PlayerState::MaxLevelCompleted() >= 2) ServiceManager::SocialEventsManager().InitWaitingEvents();
    ExitState();
}

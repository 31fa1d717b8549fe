/*
 * Plays a progression event against a clock, a configuration and stored player values that the
 * tests set by hand. Wins are sent through the global level signal, and rewards are taken from
 * whichever scheduled event owes one. After the clock or the configuration changes, a test calls
 * LoadData, InitScheduledEvents or Tick so that the manager looks again; until then the event may
 * still hold the earlier state. The stored values under "progression_event" outlast a restart, and
 * several tests write them directly to stand for another device or an earlier run.
 */
#include "app/config/events/event_configs.h"
#include "app/config/game_config.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "events/progression/progression_event.h"
#include "events/social_events_manager.h"
#include "services/notification_service.h"
#include "services/qubo_client.h"
#include "tests/support/player_test.h"

namespace {

constexpr std::int64_t start = 1'700'000'000;

// The service with one progression event: stages at 3, 5 and 6 wins, each of which pays its number in coins.
class ProgressionEventTest : public PlayerTest {
protected:
    ProgressionEventTest() {
        // The window has been open for ten seconds, and one completed level is enough for the
        // requirement of 2 below: the player has reached level 2.
        GoTo(start + 10);
        PlayerState::SetMaxLevelCompleted(1);
        ComeIn({Window(start, 1000)});
    }

    // Starts the app's events and enters the world.
    static void ComeIn(std::vector<ProgressionEventConfig> windows) {
        // The windows must be in place before the manager starts, since it builds its events from
        // them.
        Configure(std::move(windows));
        Events().Init();
        Events().InitScheduledEvents();
    }

    static ISocialEventsManager& Events() { return ServiceManager::SocialEventsManager(); }
    // Schedules and tests count in seconds, the engine's clock in milliseconds.
    static void GoTo(std::int64_t seconds) { engine::Time->SetWallTime(seconds * 1000); }
    static void Configure(std::vector<ProgressionEventConfig> windows) {
        auto config = std::make_shared<ProgressionEventListConfig>();
        config->Enabled = true;
        config->LevelRequirement = 2;
        config->Events = std::move(windows);
        GameConfig::instance().ProgressionEvents.SetContent(config);
    }
    static ProgressionEventConfig Window(std::int64_t from, std::int64_t duration) {
        ProgressionEventConfig window;
        window.Schedule.StartTime = from;
        window.Schedule.Duration = duration;
        for (int wins : {3, 5, 6}) window.Milestones.push_back({.Wins = wins, .Rewards = {{"Coins", wins}}});
        return window;
    }
    static void Win(int levels = 1) {
        for (int i = 0; i < levels; i++) GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    }
    // Searches the schedule, because an event whose window has closed may still owe a reward. The
    // typeid check takes exactly this class and skips derived ones. The result is empty when
    // nothing is owed, so assert it before use.
    static engine::Ref<ProgressionEvent> Owing() {
        for (auto& owned : SocialEventsManager::instance()->GetScheduledEventsList()) {
            BaseEvent& event = *owned;
            if (typeid(event) == typeid(ProgressionEvent) && event.CanCollectReward())
                return static_cast<ProgressionEvent*>(&event);
        }
        return {};
    }
};

TEST_F(ProgressionEventTest, WinsLeadFromStageToStage) {
    auto event = ProgressionEvent::instance();
    ASSERT_TRUE(event);
    // Three wins finish the first stage and the fourth is one of the two between 3 and 5, hence a
    // progress of 0.5.
    Win(4);
    EXPECT_EQ(event->GetMilestonesCompleted(), 1);
    EXPECT_EQ(event->Milestone()->Wins, 5);
    EXPECT_EQ(event->GetWinsTowardsMilestone(), 1);
    EXPECT_EQ(event->GetMilestoneProgress(), 0.5f);
    EXPECT_EQ(event->GetLastWinsTowardsMilestone(), 0) << "before the last win";
    // Only the exact number of a stage finds it, and 4 lies between two.
    EXPECT_EQ(event->GetMilestoneForWins(4), nullptr);
    EXPECT_EQ(event->GetLastMilestone()->Wins, 3);
    // This would make seven wins, but the count stops at the last stage, 6.
    Win(3);
    EXPECT_EQ(event->GetPlayerWins(), 6) << "after the last stage nothing counts";
    EXPECT_EQ(event->Milestone(), nullptr);
    EXPECT_EQ(event->GetMilestoneProgress(), 1);
}

TEST_F(ProgressionEventTest, EachStagePaysOnceAndTheLastOneEndsTheEvent) {
    Win(6);
    EXPECT_TRUE(Events().IsPendingPostGameRewards());
    // A damaged count of those that were paid.
    PlayerState::SetValue("progression_event.r", -2'000'000'000);
    // Despite the damaged count, payment starts at the first stage and adds up: 3, then 3 + 5,
    // then 8 + 6.
    for (int coins : {3, 8, 14}) {
        ASSERT_TRUE(Owing());
        Owing()->CollectReward();
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    }
    EXPECT_FALSE(Events().IsPendingPostGameRewards() || ProgressionEvent::instance());
    // Neither a restart nor another visit to the world brings it back.
    Restart();
    GoTo(start + 20);
    ComeIn({Window(start, 1000)});
    EXPECT_FALSE(ProgressionEvent::instance());
    EXPECT_EQ(PlayerState::GetBool("progression_event.c"), true);
}

TEST_F(ProgressionEventTest, AGiftForComingWaitsForTheFirstRun) {
    // Forgets the run that the fixture began, so the player is new to the event.
    PlayerState::Remove("progression_event");
    auto window = Window(start + 100, 1000);
    // A stage at zero wins is reached without playing, so only the opening of the window can hold
    // its reward back.
    window.Milestones[0].Wins = 0;
    Configure({window});
    Events().LoadData();
    EXPECT_FALSE(Owing());
    GoTo(start + 100);
    Events().InitScheduledEvents();
    EXPECT_TRUE(Owing());
}

TEST_F(ProgressionEventTest, ItRestsWhileAServerNamesNoFurtherStage) {
    Win(3);
    Owing()->CollectReward();
    auto window = Window(start, 1000);
    // Only the stage at 3 is left, and it has been paid.
    window.Milestones.resize(1);
    Configure({window});
    Events().LoadData();
    EXPECT_FALSE(ProgressionEvent::instance()) << "it would have a badge, and nothing to win";
    // On a new device the server's stages come after those that ship.
    Configure({Window(start, 1000)});
    Events().LoadData();
    EXPECT_TRUE(ProgressionEvent::instance());
    // Another device, which has them already, is paid more than this one knows.
    PlayerState::SetValue("progression_event.r", 3);
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(ProgressionEvent::instance());
    window = Window(start, 1000);
    // A fourth stage gives the player something to win again.
    window.Milestones.push_back({.Wins = 9});
    Configure({window});
    Events().LoadData();
    EXPECT_TRUE(ProgressionEvent::instance());
}

// The window closes while a reward waits, and the next one is open already.
TEST_F(ProgressionEventTest, WhatWasEarnedIsPaidBeforeTheNextRunBegins) {
    // The second window opens in the very second in which the first one closes.
    std::vector windows{Window(start, 1000), Window(start + 1000, 1000)};
    Configure(windows);
    Events().LoadData();
    Win(3);
    GoTo(start + 1001);
    // The tick lets the event see that its window is over, before the next win is sent.
    GlobalEvent->Tick.Invoke();
    Win();
    EXPECT_EQ(PlayerState::GetInt("progression_event.w"), 3) << "nothing counts between two runs";
    Restart();
    GoTo(start + 1001);
    ComeIn(windows);
    ASSERT_TRUE(Owing());
    Owing()->CollectReward();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 3);
    EXPECT_FALSE(Owing());
    // With the debt paid, this look at the schedule begins the second window's run, which counts
    // from zero.
    Events().InitScheduledEvents();
    ASSERT_TRUE(ProgressionEvent::instance());
    EXPECT_EQ(ProgressionEvent::instance()->GetPlayerWins(), 0);
    Win();
    EXPECT_EQ(ProgressionEvent::instance()->GetPlayerWins(), 1) << "two windows, one win";
}

TEST_F(ProgressionEventTest, AnotherConfigurationWaitsForAQuietWorldAndCountsNothingTwice) {
    // Counted first and compared at the end: a handler left behind by a replaced event would count
    // each win twice.
    int handlers = GlobalEvent->MovesLeftInLevel.Count();
    for (int i = 0; i < 100; i++) {
        ServiceManager::QuboClient().ConfigChangedEvent.Invoke();
        GlobalEvent->Tick.Invoke();
    }
    Win();
    EXPECT_EQ(ProgressionEvent::instance()->GetPlayerWins(), 1);
    // Loading again must keep the win that has been counted, so the next one makes two.
    for (int i = 0; i < 100; i++) Events().LoadData();
    Win();
    EXPECT_EQ(ProgressionEvent::instance()->GetPlayerWins(), 2);
    EXPECT_EQ(GlobalEvent->MovesLeftInLevel.Count(), handlers);
}

TEST_F(ProgressionEventTest, ItWaitsForATrustedClockAndForItsLevel) {
    GameConfig::instance().ProgressionEvents->LevelRequirement = 5;
    Events().LoadData();
    EXPECT_FALSE(ProgressionEvent::instance());
    // Four completed levels meet the requirement of 5, which leaves the clock as the only
    // obstacle.
    PlayerState::SetMaxLevelCompleted(4);
    client->ClockValid = false;
    Events().InitScheduledEvents();
    EXPECT_FALSE(ProgressionEvent::instance());
    client->ClockValid = true;
    // Events that were held back get another chance here, without a full look at the schedule.
    Events().InitWaitingEvents();
    EXPECT_TRUE(ProgressionEvent::instance());
}

TEST_F(ProgressionEventTest, TellsWhenItBeginsAndEnds) {
    auto delays = [](NotificationCategory category) {
        std::vector<int> delays;
        // Relies on the progression event being first in the schedule.
        auto event = SocialEventsManager::instance()->GetScheduledEventsList().front();
        for (auto& notice : event->SetupNotifications({.Category = category})) delays.push_back(notice.DelayInSeconds);
        return delays;
    };
    Configure({Window(start + 20, 8000)});
    Events().LoadData();
    // The run before is over.
    PlayerState::SetValue("progression_event.c", true);
    using enum NotificationCategory;
    EXPECT_EQ(delays(ProgressionEvent_Start), std::vector{10});
    // It is start + 10, so this notice comes at start + 820, which is 7200 seconds before the
    // window ends at start + 8020.
    EXPECT_EQ(delays(ProgressionEvent_End), std::vector{810});
    EXPECT_TRUE(delays(DailyLogin).empty());
    // Who has all gifts needn't hurry.
    GoTo(start + 30);
    Events().InitScheduledEvents();
    // Twenty seconds later the delay is twenty shorter: the moment stays the same.
    EXPECT_EQ(delays(ProgressionEvent_End), std::vector{790});
    PlayerState::SetValue("progression_event.r", 3);
    EXPECT_TRUE(delays(ProgressionEvent_End).empty());
    // At the moment of the notice itself there is nothing left to announce.
    GoTo(start + 820);
    EXPECT_TRUE(delays(ProgressionEvent_Start).empty() && delays(ProgressionEvent_End).empty());
}
}

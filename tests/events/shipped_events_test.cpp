/*
 * Sets the clock and the number of won levels, lets the event services load and schedule
 * themselves, and compares the events that then run with a timetable. One helper does the whole
 * entry into the world and returns a letter for each running event, so a test moves to another
 * hour with one call. Progress stays from one such call to the next within a test, which is how
 * the harvest and the nest can be ended along the way.
 */
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "core/events/global_event.h"
#include "events/collection/collection_event.h"
#include "events/mine_event.h"
#include "events/progression/first_win_event.h"
#include "events/progression/lost_lore_event.h"
#include "events/social_events_manager.h"
#include "events/streaks/slow_and_steady_event.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"

namespace {

// Which events run, each with a letter: Progression, Collection, First wins, Lost lore, Mine, Win streak, Slow and
// steady.
class ShippedEventsTest : public PlayerTest {
protected:
    static std::string Running() {
        std::string running;
        if (ProgressionEvent::instance()) running += "P";
        if (CollectionEvent::Get()) running += "C";
        if (FirstWinEvent::instance()) running += "F";
        if (LostLoreEvent::instance()) running += "L";
        if (auto mine = MineEvent::instance(); mine && mine->IsActive()) running += "M";
        if (WinStreakEvent::instance()) running += "W";
        if (SlowAndSteadyEvent::instance()) running += "S";
        return running;
    }
    // Needs a running CollectionEvent. Each round wins one level with just the pieces of the
    // present goal, and the loop ends when no goal is left.
    static void FillTheNest() {
        auto& events = ServiceManager::SocialEventsManager();
        CurrentLevel level("mt_11", 11, LevelLocation::MAIN);
        while (auto* goal = CollectionEvent::Get()->GetActiveGoal()) {
            events.StartLevel(level);
            for (int i = 0; i < goal->Amount; i++) events.Collect(goal->Name);
            events.CompleteLevel(true, level);
            events.ChainEventDialogs();
        }
    }

    static constexpr std::int64_t sunday = 1736640000;

    // The player comes into the world at that hour of a day after Sunday, the 12th of January.
    static std::string At(int day, int hour, int won) {
        engine::Time->SetZone("UTC");
        engine::Time->SetWallTime((sunday + day * 86400 + hour * 3600) * 1000);
        // The clock and the won levels come before the loading and scheduling, since both decide
        // which events may start.
        PlayerState::SetMaxLevelCompleted(won);
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        events.InitScheduledEvents();
        GlobalEvent->Tick.Invoke();
        return Running();
    }
};

TEST_F(ShippedEventsTest, EachDayHasItsOwnAndNeverMoreThanTwo) {
    EXPECT_EQ(At(1, 10, 6), "");
    EXPECT_EQ(At(1, 10, 7), "P");
    auto listed = ServiceManager::SocialEventsManager().GetRunningEvents();
    ASSERT_EQ(listed.size(), 1u);
    EXPECT_EQ(listed[0]->Name(), "Progression");
    EXPECT_GT(listed[0]->TimeLeft(), 0);
    EXPECT_EQ(At(1, 10, 10), "PW");
    // Four wins have ended the harvest.
    PlayerState::SetValue("progression_event.c", true);
    EXPECT_EQ(At(1, 10, 12), "CW");
    FillTheNest();
    // Begins with Sunday. Fourteen days go through the list twice, so each event must also come
    // back in the second week.
    const char* byDay[] = {"F", "FW", "LS", "MW", "LS", "FW", "M"};
    for (int day = 0; day < 14; day++) {
        EXPECT_EQ(At(day, 10, 18), byDay[day % 7]) << day;
        if (byDay[day % 7][0] == 'M') {
            auto running = ServiceManager::SocialEventsManager().GetRunningEvents();
            EXPECT_TRUE(std::ranges::any_of(running, [](auto& event) { return event->Name() == "The blue mine"; }));
        }
        // By 22 o'clock the event of the second letter has closed: "FW" leaves "F", while a day
        // with a single event keeps it.
        EXPECT_EQ(At(day, 22, 18), std::string(byDay[day % 7], 1)) << day;
    }
}

TEST_F(ShippedEventsTest, TheClockOnTheWallDecidesInEachZone) {
    int tuesday = 2;
    for (auto [zone, ahead] : {std::pair("America/Los_Angeles", -8), {"UTC", 0}, {"Asia/Tokyo", 9}}) {
        SCOPED_TRACE(zone);
        At(tuesday, 0, 18);
        engine::Time->SetZone(zone);
        auto isOn = [&, ahead = ahead](int hour, int seconds) {
            // The wall clock takes UTC, so the lead of the zone is taken off: 9 o'clock in Los
            // Angeles is 9 + 8 = 17 UTC, and in Tokyo it is 0 UTC.
            engine::Time->SetWallTime((sunday + tuesday * 86400 + (hour - ahead) * 3600 + seconds) * 1000);
            GlobalEvent->Tick.Invoke();
            return bool(SlowAndSteadyEvent::instance());
        };
        auto& events = ServiceManager::SocialEventsManager();
        EXPECT_FALSE(isOn(9, -1));
        // Scheduling one second before nine starts nothing, and neither does the tick at nine.
        // Only scheduling again once the hour has come does.
        events.InitScheduledEvents();
        EXPECT_FALSE(isOn(9, 0)) << "the world isn't quiet";
        events.InitScheduledEvents();
        EXPECT_TRUE(isOn(9, 0));
        EXPECT_TRUE(isOn(21, -1));
        EXPECT_FALSE(isOn(21, 0));
        tuesday += 7;
    }
}

// Apart from what badges write.
TEST_F(ShippedEventsTest, AQuietSecondCostsNoMemory) {
    EXPECT_EQ(At(1, 10, 18), "PCFW");
    // This tick may still allocate for what has just begun; only the next one is counted.
    GlobalEvent->Tick.Invoke();
    auto before = allocations::Count();
    GlobalEvent->Tick.Invoke();
    EXPECT_EQ(allocations::Count() - before, 0);
}
}

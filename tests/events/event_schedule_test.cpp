/*
 * Sets the clock and the time zone and asks three kinds of schedule whether they are open. Weekday
 * windows follow the device's clock, monthly ones run over whole days, and fixed ones are the same
 * instant everywhere. Most checks sit one second before and exactly on an edge. Zone and time
 * belong to the shared clock, so each test sets its own before it asks.
 */
#include "app/config/events/schedule_config.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include <gtest/gtest.h>

namespace {

// Tuesday, the 14th of January 2025, at midnight UTC.
constexpr std::int64_t tuesday = 1736812800, hour = 3600, day = 86400;

void GoTo(std::int64_t seconds) { engine::Time->SetWallTime(seconds * 1000); }

// Gives the same hours to each listed day. Index 2 is Tuesday, so the week is counted from Sunday
// as 0.
EventScheduleConfig On(std::vector<int> days, std::string start, std::string end) {
    EventScheduleConfig schedule;
    schedule.Days.resize(7);
    for (int index : days) schedule.Days[index] = {.Enabled = true, .StartTime = start, .EndTime = end};
    return schedule;
}

// From nine to nine on the clocks of each place.
TEST(EventScheduleTest, AWeekdayIsThatOfTheDevice) {
    auto schedule = On({2}, "09:00", "21:00");
    for (auto& [zone, ahead] : {std::pair("America/Los_Angeles", -8), {"UTC", 0}, {"Asia/Tokyo", 9}}) {
        SCOPED_TRACE(zone);
        engine::Time->SetZone(zone);
        // Midnight on the spot. Los Angeles is eight hours behind, so its Tuesday begins at 08:00
        // UTC, and Tokyo's nine hours before that of UTC.
        std::int64_t midnight = tuesday - ahead * hour;
        // The first second belongs to the window and the closing one doesn't. The last case is
        // noon on Wednesday, a day that is off.
        for (auto [time, isActive] : {std::pair(9 * hour - 1, false),
                                      {9 * hour, true},
                                      {21 * hour - 1, true},
                                      {21 * hour, false},
                                      {day + 12 * hour, false}}) {
            GoTo(midnight + time);
            EXPECT_EQ(schedule.IsActive(), isActive) << time;
        }
        GoTo(midnight + 12 * hour);
        // The times come back as local clock readings written as if they were UTC, so they are
        // equal in all three zones. In Los Angeles the window really opens at 17:00 UTC, yet the
        // answer is nine hours after midnight UTC.
        EXPECT_EQ(schedule.GetStartTime(), tuesday + 9 * hour);
        EXPECT_EQ(schedule.GetEndTime(), tuesday + 21 * hour);
    }
}

TEST(EventScheduleTest, WeekdaysThatAreOffOrMissingOpenNothing) {
    engine::Time->SetZone("UTC");
    GoTo(tuesday + 22 * hour);
    auto schedule = On({2}, "09:00", "21:00");
    EXPECT_EQ(schedule.GetNextStartTime(), -1) << "the next Tuesday is a week away";
    // Thursday gets the same hours, and its opening is the next one from Tuesday evening.
    schedule.Days[4] = schedule.Days[2];
    EXPECT_EQ(schedule.GetNextStartTime(), tuesday + 2 * day + 9 * hour);
    // Cuts the list to two days, so today's index lies beyond its end. That must read as a day
    // that is off.
    schedule.Days.resize(2);
    EXPECT_FALSE(schedule.IsActive());
    EXPECT_EQ(schedule.GetStartTime(), -1);
    EXPECT_EQ(schedule.GetEndTime(), -1);
    EXPECT_FALSE(schedule.HasDaysEnabled());
    // What is no time of day is midnight, so the window never opens.
    EXPECT_FALSE(On({2}, "nine", "9:1:1").IsActive());
    // "24:00" is taken as the end of the day, so the whole of Tuesday is open.
    EXPECT_TRUE(On({2}, "00:00", "24:00").IsActive());
}

TEST(EventScheduleTest, AMonthHasItsDaysToTheEndOfTheLastOne) {
    engine::Time->SetZone("UTC");
    MonthlyScheduleConfig schedule;
    // The first entry is January, the second February.
    schedule.Months = {{.StartDay = 14, .EndDay = 20}, {.StartDay = 10, .EndDay = 31}};
    auto isActiveAt = [&](std::int64_t time) {
        GoTo(time);
        return schedule.IsActive();
    };
    EXPECT_FALSE(isActiveAt(tuesday - 1));
    EXPECT_TRUE(isActiveAt(tuesday));
    // The 14th to the 20th are seven days, and the last one counts up to its final second.
    EXPECT_TRUE(isActiveAt(tuesday + 7 * day - 1));
    EXPECT_FALSE(isActiveAt(tuesday + 7 * day));
    EXPECT_EQ(schedule.GetStartTime(), tuesday) << "still named when it is over";
    // From the 14th of January, 27 days lead to the 10th of February.
    EXPECT_EQ(schedule.GetNextStartTime(), tuesday + 27 * day);
    // February has no 31st: the window closes with its last day.
    EXPECT_TRUE(isActiveAt(tuesday + 45 * day - 1));
    // 46 days lead to the 1st of March, so this is the last second of the 28th of February. Here
    // the end is still part of the window, unlike the end of a weekday.
    EXPECT_EQ(schedule.GetEndTime(), tuesday + 46 * day - 1);
    // The 15th of March. A month without an entry gives 0, where a missing weekday gives -1.
    GoTo(tuesday + 60 * day);
    EXPECT_EQ(schedule.GetStartTime(), 0) << "March isn't listed";
}

TEST(EventScheduleTest, AFixedWindowIsTheSameEverywhere) {
    TimedScheduleConfig schedule;
    schedule.StartTime = tuesday;
    schedule.Duration = 50;
    for (auto zone : {"UTC", "Asia/Tokyo"}) {
        engine::Time->SetZone(zone);
        // Fifty seconds are the seconds 0 to 49.
        for (auto [time, isActive] : {std::pair(-1, false), {0, true}, {49, true}, {50, false}}) {
            GoTo(tuesday + time);
            EXPECT_EQ(schedule.IsActive(), isActive) << zone << time;
        }
    }
    // The start plus this duration is more than 64 bits hold, and the window must be open all the
    // same.
    schedule.Duration = INT64_MAX;
    EXPECT_TRUE(schedule.IsActive());
}
}

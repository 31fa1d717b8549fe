/*
 * Answers for three kinds of schedule whether a window is open, when it starts and ends, and, for
 * the repeating ones, when the next begins. Weekly and monthly schedules count in local seconds,
 * whose whole days begin at local midnight, while a single window is compared with UTC. Nothing is
 * kept between calls: each one reads the clock again and finds today's entry from it.
 */
#include "app/config/events/schedule_config.h"
#include "core/util/time.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include <algorithm>
#include <chrono>

// ---------------------------------------------------------------------- Days of the week

void DayOnSchedule::Describe(engine::Fields& fields) { ENGINE_FIELDS(DayName, Enabled, StartTime, EndTime); }

// Turns "17:30" into 17 * 3600 + 30 * 60 = 63000 seconds. "24:00" works too and means the end of
// the day. A text without a colon or with unreadable numbers gives 0, which is midnight.
std::int64_t DayOnSchedule::GetSecondsForTimeInDay(std::string_view time) {
    auto colon = time.find(':');
    if (colon == time.npos) return 0;
    auto hours = engine::ToInteger(time.substr(0, colon)), minutes = engine::ToInteger(time.substr(colon + 1));
    // Only numbers that fit an int pass, so the products below can't overflow 64 bits.
    auto isSmall = [](auto& number) { return number && *number == int(*number); };
    return isSmall(hours) && isSmall(minutes) ? *hours * EventScheduleConfig::HOUR_IN_SECONDS + *minutes * 60 : 0;
}

void EventScheduleConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Days); }

static std::int64_t Midnight() {
    std::int64_t now = CGUtil::GetLocalSeconds();
    return now - now % EventScheduleConfig::DAY_IN_SECONDS;
}

const DayOnSchedule* EventScheduleConfig::DayIn(std::int64_t days) const {
    constexpr std::int64_t thursday = 4; // 1970 began with one.
    // The list begins with Sunday: day 0 of 1970 gives index 4, a Thursday. The argument counts
    // days from today and may be negative. Days missing from a short list count as disabled.
    std::size_t index = (Midnight() / DAY_IN_SECONDS + thursday + days) % 7;
    return index < Days.size() && Days[index].Enabled ? &Days[index] : nullptr;
}

bool EventScheduleConfig::HasDaysEnabled() const { return std::ranges::any_of(Days, &DayOnSchedule::Enabled); }
bool EventScheduleConfig::IsActive() const {
    std::int64_t now = CGUtil::GetLocalSeconds();
    // The start belongs to the window, the end doesn't. Both come from today's entry, so a window
    // closes at midnight at the latest.
    return DayIn(0) && GetStartTime() <= now && now < GetEndTime();
}
std::int64_t EventScheduleConfig::GetStartTime() const {
    auto* today = DayIn(0);
    // A day without a window gives -1, since 0 would be a real moment.
    return today ? Midnight() + DayOnSchedule::GetSecondsForTimeInDay(today->StartTime) : -1;
}
std::int64_t EventScheduleConfig::GetEndTime() const {
    auto* today = DayIn(0);
    return today ? Midnight() + DayOnSchedule::GetSecondsForTimeInDay(today->EndTime) : -1;
}
std::int64_t EventScheduleConfig::GetNextStartTime() const {
    for (int i = 0; i < 7; i++) {
        auto* day = DayIn(i);
        if (!day) continue;
        auto start = Midnight() + i * DAY_IN_SECONDS + DayOnSchedule::GetSecondsForTimeInDay(day->StartTime);
        // Today is looked at first, but counts only while its start is still ahead.
        if (CGUtil::GetLocalSeconds() < start) return start;
    }
    return -1;
}

bool EventScheduleConfig::HasWindowAt(std::int64_t start) const {
    // The difference in days from today leads to the entry for the weekday of that start, also for
    // one in the past. The time of day then has to match to the second.
    auto* day = DayIn(start / DAY_IN_SECONDS - Midnight() / DAY_IN_SECONDS);
    return day && start % DAY_IN_SECONDS == DayOnSchedule::GetSecondsForTimeInDay(day->StartTime);
}

// ---------------------------------------------------------------------- Months

void MonthConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, StartDay, EndDay); }

void MonthlyScheduleConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Months); }

using Date = std::chrono::year_month_day;
static Date Today() {
    return std::chrono::sys_days(std::chrono::days(CGUtil::GetLocalSeconds() / EventScheduleConfig::DAY_IN_SECONDS));
}

// The first second of a day of that month.
static std::int64_t SecondsOf(const Date& month, int day) {
    // The last day is found by way of the calendar, which takes care of leap years.
    int last(unsigned(Date(std::chrono::sys_days(month.year() / month.month() / std::chrono::last)).day()));
    auto first = std::chrono::sys_days(month.year() / month.month() / 1).time_since_epoch();
    // Days beyond the end of the month are cut to its last: 31 in April becomes 30. One is taken
    // off because day 1 adds nothing to the first.
    return (first.count() + std::min(day, last) - 1) * EventScheduleConfig::DAY_IN_SECONDS;
}

// Null where the list doesn't go that far.
static const MonthConfig* EntryOf(const std::vector<MonthConfig>& months, const Date& date) {
    // Entries go by position, January first. Their Name plays no part.
    std::size_t index = unsigned(date.month()) - 1;
    return index < months.size() ? &months[index] : nullptr;
}

static std::int64_t StartOf(const std::vector<MonthConfig>& months, const Date& date) {
    auto* month = EntryOf(months, date);
    // A StartDay below 1 means that the month has no start, which gives 0 as for a missing entry.
    return month && month->StartDay >= 1 ? SecondsOf(date, month->StartDay) : 0;
}

bool MonthlyScheduleConfig::IsActive() const {
    std::int64_t now = CGUtil::GetLocalSeconds();
    // The end is included here, as GetEndTime gives the last second of the final day. For a month
    // without an entry both are 0, and the end keeps it closed.
    return GetStartTime() <= now && now <= GetEndTime();
}
std::int64_t MonthlyScheduleConfig::GetStartTime() const { return StartOf(Months, Today()); }
std::int64_t MonthlyScheduleConfig::GetEndTime() const {
    auto* month = EntryOf(Months, Today());
    return month ? SecondsOf(Today(), month->EndDay) + EventScheduleConfig::DAY_IN_SECONDS - 1 : 0;
}
std::int64_t MonthlyScheduleConfig::GetNextStartTime() const {
    // Counting from the 1st keeps the added months valid, where 31 January plus a month would be
    // no date.
    Date month = Today().year() / Today().month() / 1;
    // Thirteen months are tried, so that this month comes up again next year if its start has
    // already passed.
    for (int i = 0; i <= 12; i++, month += std::chrono::months(1)) {
        std::int64_t start = StartOf(Months, month);
        // A start of 0 is never ahead of the clock, so months without one are passed over.
        if (CGUtil::GetLocalSeconds() < start) return start;
    }
    return 0;
}

// ---------------------------------------------------------------------- A single window

void TimedScheduleConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(StartTime, Duration); }
bool TimedScheduleConfig::IsActive() const {
    std::int64_t now = CGUtil::GetUTCSeconds();
    return StartTime <= now && now < GetEndTime();
}
std::int64_t TimedScheduleConfig::GetEndTime() const {
    // What a server sends may be any number.
    std::int64_t end;
    // A sum that doesn't fit 64 bits becomes the largest number, so such a window practically
    // never ends.
    return __builtin_add_overflow(StartTime, Duration, &end) ? INT64_MAX : end;
}

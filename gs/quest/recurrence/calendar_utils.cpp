/*
 * Does the arithmetic for recurrence rules on ticks: it resolves signed day and week numbers,
 * numbers the weeks of a year and moves dates by the difference between the wanted field and the
 * present one. A caller resolves a signed number first and passes the result to the matching
 * setter, which doesn't check it. Durations are read from text here, too.
 */
#include "gs/quest/recurrence/calendar_utils.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/data/calendar_date.h"
#include "gs/data/format.h"

namespace gs::quests::recurrence {

using util::CalendarDate;
using util::TicksPerDay;

namespace {

constexpr std::int64_t TicksPerMillisecond = 10000;
constexpr std::int64_t TicksPerWeek = CalendarUtils::DAYS_PER_WEEK * TicksPerDay;

// Days back from one day of the week to another.
int DaysSince(int weekday, int from) { return (weekday - from + 7) % 7; }

// Counts from the end if the number is below 0.
int Absolute(int number, int most, int last, const char* what) {
    // The limit is the same for all months or years, but the count from the end uses the real last
    // number. So the result can be below 1: -31 in February gives -31 + 28 + 1 = -2, and the
    // caller has to drop it.
    if (number == 0 || number > most || number < -most)
        throw error::DateTimeError(data::Format("{0} {1} is an invalid argument", what, number));
    return number > 0 ? number : number + last + 1;
}

std::optional<int> PartOf(std::string_view text) {
    auto number = engine::ToInteger(engine::Trimmed(text));
    return number && *number == std::int32_t(*number) ? std::optional<int>(int(*number)) : std::nullopt;
}
}

int CalendarUtils::GetAbsYearDay(data::DateTime date, int day) {
    return Absolute(day, MAX_DAYS_PER_YEAR, isLeapYear(CalendarDate(date).Year) ? 366 : 365, "Year day");
}
int CalendarUtils::GetAbsMonthDay(data::DateTime date, int day) {
    return Absolute(day, MAX_DAYS_PER_MONTH, Monthdays[std::size_t(CalendarDate(date).Month - 1)], "Month day");
}
int CalendarUtils::GetAbsWeekNo(int week) {
    return Absolute(week, MAX_WEEKS_PER_YEAR, MAX_WEEKS_PER_YEAR, "Week Number");
}

int CalendarUtils::WeekOfYear(data::DateTime date, int weekStart) {
    CalendarDate day(date);
    // The last days of December belong to the next year if no new week begins before January.
    int daysToJanuary = day.Month == 12 ? 32 - day.Day : DAYS_PER_WEEK;
    // With weeks from Sunday, Tuesday the 30th of December has 2 days to January and 5 to the next
    // week, so it is in week 1. On Saturday the 31st both are 1, and the old year keeps it.
    int daysToNextWeek = DAYS_PER_WEEK - DaysSince(day.Weekday, weekStart);
    if (daysToJanuary < DAYS_PER_WEEK && daysToNextWeek > daysToJanuary) return 1;
    auto january = CalendarDate::Midnight(day.Year, 1, 1);
    // The days of week 1 that lie before January are added, so that the division changes at the
    // start of a week. If the 1st is a Wednesday and weeks start on Sunday, the 5th gives (4 + 3)
    // / 7 + 1 = 2.
    int daysBefore = DaysSince(CalendarDate(january).Weekday, weekStart);
    return int((date.Ticks - january.Ticks + daysBefore * TicksPerDay) / TicksPerWeek) + 1;
}

data::DateTime CalendarUtils::SetWeekNo(data::DateTime date, int week, int weekStart) {
    // Moves by whole weeks, so the day of the week stays.
    return util::AddTicks(date, (week - WeekOfYear(date, weekStart)) * TicksPerWeek);
}
data::DateTime CalendarUtils::SetYearDay(data::DateTime date, int day) {
    return util::AddTicks(date, (day - CalendarDate(date).DayOfYear) * TicksPerDay);
}
data::DateTime CalendarUtils::SetMonth(data::DateTime date, int month) {
    return util::AddMonths(date, month - CalendarDate(date).Month);
}

std::int64_t CalendarUtils::EpochMilliseconds(data::DateTime date) {
    return (date.Ticks - util::DateTimeExtensions::epoch0Ticks) / TicksPerMillisecond;
}
data::DateTime CalendarUtils::DateTimeFromUnixTimestamp(std::int64_t milliseconds) {
    std::int64_t ticks = engine::ToLocalTime(milliseconds) * TicksPerMillisecond;
    return {util::DateTimeExtensions::epoch0Ticks + ticks, data::DateTime::Local};
}

Duration::Duration(std::string_view text) {
    auto parts = engine::Split(text, ':');
    if (!IsValid(parts)) return;
    _text = text;
    int* fields[] = {&Second, &Minute, &Hour, &Day, &Month, &Year};
    // Filled from the right, as the last part is the seconds: in 1:30:00 the 1 has index 0 and
    // goes to fields[2], the hours. IsValid has to come first, since it keeps the index within the
    // six fields and each PartOf filled.
    for (std::size_t i = 0; i < parts.size(); i++) *fields[parts.size() - 1 - i] = *PartOf(parts[i]);
}

bool Duration::IsValid(const std::vector<std::string_view>& parts) {
    return parts.size() <= 6 &&
           std::all_of(parts.begin(), parts.end(), [](std::string_view part) { return PartOf(part).has_value(); });
}
}

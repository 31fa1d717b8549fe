/*
 * Converts between ticks, counted from the midnight that begins the year 1, and the fields of a
 * calendar. Whole days go through the chrono calendar, which knows the leap years; the time of day
 * is split off and added again.
 */
#include "gs/data/calendar_date.h"
#include "gs/data/errors.h"
#include <chrono>

namespace gs::util {
namespace {
using namespace std::chrono;
constexpr sys_days FirstDay = year(1) / January / 1;
static_assert((sys_days(year(10000) / January / 1) - FirstDay).count() * TicksPerDay == LastTick + 1);

year_month_day DayOf(data::DateTime date) { return FirstDay + days(date.Ticks / TicksPerDay); }
std::int64_t TicksOf(year_month_day day) { return (sys_days(day) - FirstDay).count() * TicksPerDay; }
}

CalendarDate::CalendarDate(data::DateTime date) {
    auto day = DayOf(date);
    Year = int(day.year());
    Month = int(unsigned(day.month()));
    Day = int(unsigned(day.day()));
    DayOfYear = int((sys_days(day) - sys_days(day.year() / January / 1)).count()) + 1;
    Weekday = int(weekday(sys_days(day)).c_encoding());
}

data::DateTime CalendarDate::Midnight(int year, int month, int day) {
    return {TicksOf(std::chrono::year(year) / month / day)};
}

data::DateTime AddTicks(data::DateTime date, std::int64_t ticks) {
    std::int64_t sum = 0;
    // The builtin catches a sum that leaves 64 bits, which the comparisons after it couldn't see.
    if (__builtin_add_overflow(date.Ticks, ticks, &sum) || sum < 0 || sum > LastTick)
        throw OverflowError("The date lies outside the calendar");
    date.Ticks = sum;
    return date;
}

data::DateTime AddMonths(data::DateTime date, std::int64_t added) {
    auto day = DayOf(date);
    // Counts months from the year 0, so the valid ones run from 12 to 119999. January 31, 2023
    // plus one month is 24277, which is February 2023, and the day becomes 28.
    std::int64_t month = int(day.year()) * 12ll + int(unsigned(day.month())) - 1 + added;
    if (month < 12 || month >= 120000) throw OverflowError("The date lies outside the calendar");
    auto inMonth = year(int(month / 12)) / int(month % 12 + 1);
    auto last = (inMonth / std::chrono::last).day();
    date.Ticks = TicksOf(inMonth / std::min(day.day(), last)) + date.Ticks % TicksPerDay;
    return date;
}
}

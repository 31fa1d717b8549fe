#pragma once
#include "gs/data/value.h"

namespace gs::util {

// What a calendar shows at a date.
struct CalendarDate {
    explicit CalendarDate(data::DateTime date);

    // All but the year count from 1.
    int Year, Month, Day, DayOfYear;

    // From 0, which is Sunday, to 6.
    int Weekday;

    // The midnight at which a day begins.
    static data::DateTime Midnight(int year, int month, int day);
};

constexpr std::int64_t TicksPerSecond = 10'000'000;
constexpr std::int64_t TicksPerDay = 86400 * TicksPerSecond;

// The last tick of the year 9999.
constexpr std::int64_t LastTick = 3'652'059 * TicksPerDay - 1;

// Both answer a date of the same kind. What lies outside the years 1 to 9999 is an OverflowError.
data::DateTime AddTicks(data::DateTime date, std::int64_t ticks);

// A day that the new month doesn't have becomes its last one.
data::DateTime AddMonths(data::DateTime date, std::int64_t months);
}

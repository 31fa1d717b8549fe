#pragma once
#include "gs/data/errors.h"
#include "gs/data/value.h"
#include <array>
#include <optional>

namespace gs::quests::recurrence {
namespace error {

class DateTimeError : public Error {
public:
    DateTimeError() : Error("DateTime Error") {}
    explicit DateTimeError(const std::string& message) : Error(message) {}
    explicit DateTimeError(int code) : Error("Error with code."), Code(code) {}

    // If there are errors among the arguments, the last one becomes the inner error.
    DateTimeError(std::string_view format, std::span<const data::Value> arguments)
        : Error(APIError(format, arguments)) {}
    std::string_view TypeName() const override { return "DateTimeError"; }

    int Code = 0;
};
}

// The calendar of recurring quests. Days of the week count from 0, which is Sunday. Numbers below 0 count from the end:
// day -1 is the last one.
struct CalendarUtils {
    static constexpr int MAX_WEEKS_PER_YEAR = 53;
    static constexpr int DAYS_PER_WEEK = 7;
    static constexpr int MAX_DAYS_PER_YEAR = 366;
    static constexpr int MAX_DAYS_PER_MONTH = 31;

    // The days of each month, without leap days.
    static constexpr std::array<int, 12> Monthdays = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};

    static bool isLeapYear(int year) { return year % 400 == 0 || (year % 4 == 0 && year % 100 != 0); }

    // These turn numbers below 0 into those that count from the start. What can't be a day or week is a DateTimeError.
    // February always counts 28 days, and each year 53 weeks.
    static int GetAbsYearDay(data::DateTime date, int day);
    static int GetAbsMonthDay(data::DateTime date, int day);
    static int GetAbsWeekNo(int week);

    // Week 1 is the one with the 1st of January.
    static int WeekOfYear(data::DateTime date, int weekStart);

    // These move a date within its year. The time of day stays.
    static data::DateTime SetWeekNo(data::DateTime date, int week, int weekStart);
    static data::DateTime SetYearDay(data::DateTime date, int day);
    static data::DateTime SetMonth(data::DateTime date, int month);

    // Milliseconds since 1970 on the clock that the date was read from.
    static std::int64_t EpochMilliseconds(data::DateTime date);

    // The device's local time at a moment.
    static data::DateTime DateTimeFromUnixTimestamp(std::int64_t milliseconds);
};

// How long an occurrence lasts, written as seconds with larger units before them: 1:30:00 is an hour and a half,
// 7:00:00:00 a week. The largest unit is the year.
class Duration {
public:
    explicit Duration(std::string_view text);

    // Whether the parts of a text are one to six whole numbers.
    static bool IsValid(const std::vector<std::string_view>& parts);

    // The text that it was made from. None if that wasn't valid; then all parts are 0.
    const std::optional<std::string>& ToString() const { return _text; }

    int Year = 0, Month = 0, Day = 0, Hour = 0, Minute = 0, Second = 0;

private:
    std::optional<std::string> _text;
};
}

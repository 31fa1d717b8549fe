#pragma once
#include "gs/quest/recurrence/calendar_utils.h"
#include <vector>

namespace gs::quest::recurrence {

// A day of the week in a rule. "MO" means every Monday of a period, "2MO" the second one and "-1MO" the last.
class WeekDay {
public:
    // Reads the offset from the text.
    static constexpr int FromText = std::numeric_limits<std::int32_t>::min();

    // Anything but one of the seven days is an Error.
    WeekDay(std::string_view text, int offset);

    // The two letters.
    std::string_view GetDay() const { return _day; }

    int GetOffset() const { return _offset; }
    bool operator==(const WeekDay&) const = default;

    // The entry for the day on which a date falls.
    static const WeekDay& getWeekDay(data::DateTime date);

    // The entry for a number from 0, which is Sunday, to 6. None for any other.
    static const WeekDay* GetDay(int number);

    static int GetCalendarDay(const WeekDay& day);

    // The number of a day by its English name. Any other name is a DateTimeError.
    static int GetCalendarDay(std::string_view weekdayName);

private:
    std::string_view _day;
    int _offset;
};

// A rule that says when something happens again and again, such as every second Friday at noon. It is written like the
// rules of iCalendar calendars:
//     {"start": "2019/01/07 00:00:00", "count": -1, "freq": "DAILY", "duration": "24:00:00"}
// What lasts beyond midnight gets its hour from "start", not from "byHour": a game that starts after midnight lists only
// what begins on that day or later. Whatever is wrong with a rule is logged.
class RecurrencePattern {
public:
    explicit RecurrencePattern(const data::Dictionary& rule);

    // A rule that isn't valid has no occurrences.
    bool Valid = false;

    // On the clocks of the rule's time zone. 0 stands for no end.
    data::DateTime Start, Until;

    // One of the names in Recurrence.
    std::string Freq;

    std::optional<std::string> WeekStartDay;

    // How many periods lie between two occurrences. Below 1 it counts as 1.
    int Interval = -1;

    // How many occurrences there are at most. Below 0 there is no limit.
    int Count = -1;

    // There is no end, so only the occurrences around the present time are listed.
    bool Infinite = false;

    std::vector<WeekDay> ByDay;
    std::vector<int> ByWeekNo, ByYearDay, ByMonthDay, ByMonth, ByHour, ByMinute, BySecond, BySetPos;

    // How long each occurrence lasts. None if it is a moment.
    std::optional<quests::recurrence::Duration> Duration;

private:
    bool Validate(const data::Dictionary& rule) const;
    void Parse(const data::Dictionary& rule);
    data::DateTime ParseDate(const data::Dictionary& rule, const char* key);
    void ParseDays(const data::Dictionary& rule);
};
}

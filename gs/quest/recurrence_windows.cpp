/*
 * Tells whether a quest is open now by testing the present time against a stored list of its
 * occurrences. The rule is parsed and evaluated only when the list is missing, older than a day or
 * dated in the future. Lists are kept by quest id alone, so a changed rule counts only after
 * Forget, ForgetAll or the next listing.
 */
#include "gs/quest/recurrence_windows.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/data/calendar_date.h"
#include "gs/data/data.h"

namespace gs::quest {

using data::Data;
using data::DateTime;
using recurrence::Recurrence;
using util::CalendarDate;

RecurrenceWindows::Answer RecurrenceWindows::Test(const std::string& questId, const data::Dictionary& rule) {
    constexpr std::int64_t day = 86'400'000;
    Answer answer;
    std::int64_t milliseconds = _time.EpochMilliseconds();
    DateTime now = quests::recurrence::CalendarUtils::DateTimeFromUnixTimestamp(milliseconds);
    auto found = _cache.find(questId);
    // The device's clock can also have been set back.
    bool isKnown = found != _cache.end() && found->second.cachedAt <= milliseconds;
    // The first test also guards the second, which must not look into an entry that wasn't found.
    if (!isKnown || found->second.cachedAt + day < milliseconds) {
        recurrence::RecurrencePattern pattern(rule);
        auto zone = Data::Opt<std::string>(rule, "timeZone");
        auto offset = Data::Opt<data::Dictionary>(rule, "timeZoneOffset", Data::Obj("baseMin", -480, "DST", "US"));
        // A named zone wins over an offset. With neither, the clocks are 480 minutes behind UTC,
        // with summer time.
        auto results = zone.empty() ? Recurrence::Evaluate(pattern, ParseTimezoneOffset(offset, now), now)
                                    : Recurrence::Evaluate(pattern, zone, now);
        _logger.Debug("The times of quest {0} are listed", questId);
        if (pattern.Duration && !pattern.Duration->ToString()) pattern.Duration.reset();
        answer.recurrenceCount = results.RecurrenceCount;
        found = _cache.insert_or_assign(questId, Entry{std::move(results.Dates), pattern.Duration, milliseconds}).first;
    }
    DateTime start;
    if (Recurrence::InRecurrence(now, found->second.dates, found->second.duration, &start))
        answer.openSince = util::DateTimeExtensions::EpochMilliseconds(start);
    return answer;
}

int RecurrenceWindows::ParseTimezoneOffset(const data::Dictionary& offset, DateTime time) {
    int minutes = Data::Opt<int>(offset, "baseMin");
    if (Data::Opt<std::string>(offset, "DST") != "US") return minutes;
    constexpr std::int64_t twoHours = 7200 * util::TicksPerSecond;
    int year = CalendarDate(time).Year;
    bool isSummer = GetNthDayOfMonth(year, 3, 0, 2).Ticks + twoHours < time.Ticks &&
                    time.Ticks < GetNthDayOfMonth(year, 11, 0, 1).Ticks + twoHours;
    // In summer -480 becomes -420.
    return isSummer ? minutes + 60 : minutes;
}

DateTime RecurrenceWindows::GetNthDayOfMonth(int year, int month, int weekday, int nth) {
    DateTime first = CalendarDate::Midnight(year, month, 1);
    if (nth < 1) return first;
    // Adding 7 keeps the remainder from being negative. If the month begins on a Friday, its
    // second Sunday is (0 - 5 + 7) % 7 + 7 = 9 days later, the 10th.
    int days = (weekday - CalendarDate(first).Weekday + 7) % 7 + (nth - 1) * 7;
    return util::AddTicks(first, days * util::TicksPerDay);
}
}

/*
 * Hands rules to the evaluator together with the clocks they are meant by, and searches the
 * ascending list that comes back for an occurrence that covers a date. Without a present time, a
 * rule without end is listed from its start.
 */
#include "gs/quest/recurrence/recurrence.h"
#include "engine/base/clock.h"
#include "gs/data/calendar_date.h"

namespace gs::quest::recurrence {
namespace {

// A duration is never longer than this, whichever months and years it goes over.
std::int64_t MostTicks(const quests::recurrence::Duration& duration) {
    constexpr double allDays = 3'660'000;
    // Negative years and months take their shortest length, as that takes away the least. One
    // month and 2 days give 31 + 2 + 1 = 34 days. The clamp keeps the product within 64 bits.
    double days = duration.Year * (duration.Year > 0 ? 366.0 : 365.0) +
                  duration.Month * (duration.Month > 0 ? 31.0 : 28.0) + duration.Day + duration.Hour / 24.0 +
                  duration.Minute / 1440.0 + duration.Second / 86400.0;
    // One day more, since the numbers above are rounded.
    return std::int64_t(std::clamp(days + 1, -allDays, allDays) * util::TicksPerDay);
}
}

Recurrence::Results Recurrence::Evaluate(const RecurrencePattern& pattern) {
    return Evaluate(pattern, engine::Time->ZoneName());
}
Recurrence::Results Recurrence::Evaluate(const RecurrencePattern& pattern, const std::string& zoneId, Now now) {
    return RecurrenceEvaluator::Evaluate(pattern, RuleZone(zoneId), now);
}
Recurrence::Results Recurrence::Evaluate(const RecurrencePattern& pattern, int offsetMinutes, Now now) {
    return RecurrenceEvaluator::Evaluate(pattern, RuleZone(offsetMinutes), now);
}

bool Recurrence::InRecurrence(data::DateTime date, const std::vector<data::DateTime>& dates,
                              const std::optional<quests::recurrence::Duration>& duration, data::DateTime* start) {
    // Lists can be long, and most of what they hold is over.
    std::int64_t earliest = date.Ticks - (duration ? MostTicks(*duration) : 0);
    // What began before the earliest time is over by now, whatever its months were. The binary
    // search relies on ascending dates.
    auto first =
        std::partition_point(dates.begin(), dates.end(), [&](data::DateTime begin) { return begin.Ticks < earliest; });
    for (auto begin = first; begin != dates.end() && begin->Ticks <= date.Ticks; ++begin) {
        // The end itself still belongs to the occurrence. Without a duration, only a date equal to
        // the beginning matches.
        if (AddDuration(*begin, duration).Ticks < date.Ticks) continue;
        if (start) *start = *begin;
        return true;
    }
    return false;
}

data::DateTime Recurrence::AddDuration(data::DateTime date,
                                       const std::optional<quests::recurrence::Duration>& duration) {
    if (!duration) return date;
    // Months go first, because their length depends on the date they start from. In a common year,
    // February 28 plus a month and a day is March 29; with the day first it would be April 1.
    date = util::AddMonths(util::AddMonths(date, duration->Year * 12ll), duration->Month);
    std::int64_t seconds =
        duration->Day * 86400ll + duration->Hour * 3600ll + duration->Minute * 60ll + duration->Second;
    return util::AddTicks(date, seconds * util::TicksPerSecond);
}
}

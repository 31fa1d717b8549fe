#pragma once
#include "gs/quest/recurrence/recurrence_evaluator.h"

namespace gs::quest::recurrence {

// Answers when things recur: it lists the occurrences of a rule, and tells whether one is under way.
struct Recurrence {
    static constexpr std::string_view Secondly = "SECONDLY", Minutely = "MINUTELY", Hourly = "HOURLY", Daily = "DAILY",
                                      Weekly = "WEEKLY", Monthly = "MONTHLY", Yearly = "YEARLY";
    static constexpr std::string_view Frequencies[] = {Secondly, Minutely, Hourly, Daily, Weekly, Monthly, Yearly};

    using Results = RecurrenceEvaluator::Results;
    using Now = std::optional<data::DateTime>;

    // The rule is meant by the device's clocks.
    static Results Evaluate(const RecurrencePattern& pattern);

    // The rule is meant by the clocks of a time zone, or of an offset in minutes from UTC.
    static Results Evaluate(const RecurrencePattern& pattern, const std::string& zoneId, Now now = {});
    static Results Evaluate(const RecurrencePattern& pattern, int offsetMinutes, Now now = {});

    // Whether an occurrence is under way at a date, and when it began. The dates must ascend.
    static bool InRecurrence(data::DateTime date, const std::vector<data::DateTime>& dates,
                             const std::optional<quests::recurrence::Duration>& duration,
                             data::DateTime* start = nullptr);

    static data::DateTime AddDuration(data::DateTime date, const std::optional<quests::recurrence::Duration>& duration);
};
}

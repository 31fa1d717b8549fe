#pragma once
#include "gs/quest/recurrence/recurrence_pattern.h"

namespace gs::quest::recurrence {

// The clocks by which a rule is meant, and the way between them and the device's.
class RuleZone {
public:
    // A time zone by its name. An unknown one counts as UTC.
    explicit RuleZone(std::string name) : _name(std::move(name)) {}

    // So many minutes east of Greenwich, in summer and winter.
    explicit RuleZone(int offsetMinutes) : _offsetMilliseconds(offsetMinutes * 60'000ll) {}

    data::DateTime ToDevice(data::DateTime ruleTime) const;
    data::DateTime FromDevice(data::DateTime deviceTime) const;

private:
    std::optional<std::string> _name;
    std::int64_t _offsetMilliseconds = 0;
};

// Lists the occurrences of a rule.
struct RecurrenceEvaluator {
    // After so many periods without an occurrence there is none to come.
    static constexpr int maxIncrementCount = 1000;

    // So far ahead a rule without end is listed.
    static constexpr int maxDaysForInfinitePattern = 7;

    // Monday, for rules that name no day.
    static constexpr int calendarWeekStartDay = 1;

    // Periods, and the dates that are tried in them, together. A rule that needs more is broken off.
    static constexpr int MaxSteps = 1'000'000;

    struct Results {
        // When the occurrences begin, on the device's clocks and in ascending order.
        std::vector<data::DateTime> Dates;

        // How many had begun before the present time.
        int RecurrenceCount = 0;
    };

    // The present time is the device's. Without one, a rule without end is listed from its start.
    static Results Evaluate(const RecurrencePattern& pattern, const RuleZone& zone, std::optional<data::DateTime> now);
};
}

#pragma once
#include "gs/data/value.h"
#include <vector>

namespace gs::system {
class SystemServices;
}

namespace gs::async::filter {

// How many calls are allowed in a period, and how long all are refused after too many. Times are in milliseconds.
struct AntiDDoSDynamicFilterConfig {
    // Reads {"maxCount", "period", "penalty"}. Without one of them, or below 1, it is an APIError.
    explicit AntiDDoSDynamicFilterConfig(const data::Dictionary& record);

    std::uint32_t maxCountPerPeriod;
    std::int64_t period;
    std::int64_t penaltyDuration;
};

// Counts calls and refuses them for a while when there were too many. Each time the next limits and the next penalty
// count.
class AntiDDoSDynamicFilter {
public:
    // An empty list is an APIError.
    AntiDDoSDynamicFilter(const system::SystemServices& sys, const data::List& valueSets);

    // Counts a call and answers whether it must be refused.
    bool shouldFilter();

    // Milliseconds since the present period or penalty began.
    std::int64_t timeFromStart() const;

private:
    void ResetStartTime();
    void CountCall();
    const AntiDDoSDynamicFilterConfig& CurrentValueSet() const { return _valueSets[_currentValueSetIndex]; }

    const system::SystemServices& _sys;
    std::vector<AntiDDoSDynamicFilterConfig> _valueSets;
    std::size_t _currentValueSetIndex = 0;

    // The run time, which nobody can set back.
    std::int64_t _startTime = 0;

    // The calls of the present period.
    std::uint32_t _counter = 0;

    bool _inPenalty = false;
};
}

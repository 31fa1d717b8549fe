/*
 * Limits calls with a counter and one start time, which marks the beginning of the period or of
 * the penalty, whichever is running. shouldFilter counts calls through CountCall until a penalty
 * begins, and ends that penalty itself when a later call finds it over; no timer is involved.
 */
#include "gs/core/async/filter/anti_ddos_dynamic_filter.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"

namespace gs::async::filter {
namespace {
int Checked(const data::Dictionary& record, const char* name) {
    int value = data::Data::Opt<int>(record, name);
    if (value < 1) throw APIError(std::string("Wrong or missing config for ") + name + " in AsyncOpDynamicFilter");
    return value;
}
}

// The members are read in the order in which they are declared, so the first wrong one is named.
AntiDDoSDynamicFilterConfig::AntiDDoSDynamicFilterConfig(const data::Dictionary& record)
    : maxCountPerPeriod(std::uint32_t(Checked(record, "maxCount"))), period(Checked(record, "period")),
      penaltyDuration(Checked(record, "penalty")) {}

AntiDDoSDynamicFilter::AntiDDoSDynamicFilter(const system::SystemServices& sys, const data::List& valueSets)
    : _sys(sys) {
    if (!valueSets || !valueSets.Count()) throw APIError("A filter needs limits");
    for (const data::Value& record : valueSets) _valueSets.emplace_back(data::Data::As(record));
}

std::int64_t AntiDDoSDynamicFilter::timeFromStart() const { return _sys.RuntimeInMilliseconds() - _startTime; }
void AntiDDoSDynamicFilter::ResetStartTime() { _startTime = _sys.RuntimeInMilliseconds(); }

bool AntiDDoSDynamicFilter::shouldFilter() {
    if (!_inPenalty) {
        CountCall();
    } else if (timeFromStart() > CurrentValueSet().penaltyDuration) {
        _inPenalty = false;
        ResetStartTime();
        // The call that finds the penalty over passes and is the first of the new period.
        _counter = 1;
    }
    return _inPenalty;
}

void AntiDDoSDynamicFilter::CountCall() {
    if (_counter == 0) ResetStartTime();
    _counter++;
    bool isInsidePeriod = timeFromStart() <= CurrentValueSet().period;
    if (_counter <= CurrentValueSet().maxCountPerPeriod && isInsidePeriod) return;
    if (isInsidePeriod) {
        _inPenalty = true;
        // The step comes at once, so the penalty that starts now already has the next set's
        // length: with penalties of 20000 and 40000, the first lasts 40000. The last set stays in
        // use.
        if (_currentValueSetIndex + 1 < _valueSets.size()) _currentValueSetIndex++;
    } else {
        _counter = 1;
    }
    ResetStartTime();
}
}

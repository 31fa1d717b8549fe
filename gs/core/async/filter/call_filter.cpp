/*
 * Asks a dynamic filter about each call and gathers the refusals into one episode, which ends in a
 * single log entry. ShouldFilter opens the episode at the first refusal and closes it at the next
 * call that passes. SetLimits has to run first, because _filter is empty until then.
 */
#include "gs/core/async/filter/call_filter.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::async::filter {

using data::Format;

data::List CallFilter::ListOf(std::initializer_list<Limits> limits) {
    data::List list = data::List::New();
    for (auto& [maxCount, period, penalty] : limits)
        list.Add(data::Data::Obj("maxCount", maxCount, "period", period, "penalty", penalty));
    return list;
}

void CallFilter::SetLimits(const data::List& valueSets) {
    // Built before anything changes, so limits that throw leave the old filter and its episode
    // alone. The episode closes before the exchange, since its log entry reads the old filter's
    // timeFromStart.
    AntiDDoSDynamicFilter filter(_sys, valueSets);
    if (_isFiltering) CloseEpisode();
    _filter.emplace(std::move(filter));
}

bool CallFilter::ShouldFilter(const std::string& name) {
    if (!_filter->shouldFilter()) {
        if (_isFiltering) CloseEpisode();
        return false;
    }
    _filteredCount++;
    // Three refusals of "a" give a count of 3, but "a" stands in _filtered with 2, as the first is
    // the trigger.
    if (std::exchange(_isFiltering, true)) {
        _filtered[name]++;
    } else {
        _filteringStartTime = _sys.RuntimeInMilliseconds();
        _trigger = name;
    }
    return true;
}

void CallFilter::CloseEpisode() {
    std::string detail = Format("Trigger: {0}.", _trigger);
    for (auto& [name, times] : _filtered) detail += _separator + Format("Name: {0}. Times: {1}.", name, times);
    _filtered.Clear();
    _isFiltering = false;
    int count = std::exchange(_filteredCount, 0);
    _logger.Error("{0} filter restored. {1} {0}s filtered over a period of {2} milliseconds. Delta: {3}. Detail: {4}",
                  _what, count, _sys.RuntimeInMilliseconds() - _filteringStartTime, _filter->timeFromStart(), detail);
}
}

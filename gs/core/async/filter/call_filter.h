#pragma once
#include "engine/base/ordered_map.h"
#include "engine/base/owner.h"
#include "gs/core/async/filter/anti_ddos_dynamic_filter.h"
#include "gs/data/log.h"
#include <optional>

namespace gs::async::filter {

// Refuses calls that come too often. When that is over, the log tells which ones it were. Subclasses know where the
// limits stand.
class CallFilter : public engine::Owner {
public:
    virtual ~CallFilter() = default;

protected:
    // The log says what is refused: "AsyncOp" or "Element". The separator stands before each name that it lists.
    CallFilter(system::SystemServices& sys, std::string_view className, const char* what, char separator)
        : _sys(sys), _logger(LoggerFactory::GetLogger(className)), _what(what), _separator(separator) {}

    // Answers whether the call with this name must be refused.
    bool ShouldFilter(const std::string& name);

    // Begins anew with other limits. Wrong ones are an APIError, and nothing changes.
    void SetLimits(const data::List& valueSets);

    // The list of limits: so many calls in a period, and the penalty.
    struct Limits {
        int maxCount, period, penalty;
    };
    static data::List ListOf(std::initializer_list<Limits> limits);

private:
    void CloseEpisode();

    system::SystemServices& _sys;
    const log::Logger _logger;
    const char* const _what;
    const char _separator;
    std::optional<AntiDDoSDynamicFilter> _filter;

    // Calls are being refused, since this time.
    bool _isFiltering = false;
    std::int64_t _filteringStartTime = 0;
    int _filteredCount = 0;

    // The first call that was refused, and how often each later one was.
    std::string _trigger;
    engine::OrderedMap<int> _filtered;
};
}

#include "gs/state/store/flush_timer.h"
#include "gs/core/system/system_services.h"
#include <utility>

namespace gs::store {

bool FlushTimer::Note() {
    std::int64_t now = _sys.RuntimeInMilliseconds();
    if (_firstChange < 0) _firstChange = now;
    if (now - _firstChange >= _longestDelay) return std::exchange(_isOverdue, true);
    _writeAt = now + _delay;
    if (!_hasTimer) Start(_delay);
    return true;
}

void FlushTimer::Start(std::int64_t milliseconds) {
    _hasTimer = true;
    _sys.DelayedExecution(this, int(milliseconds), [this] {
        _hasTimer = false;
        if (_firstChange < 0) return;
        std::int64_t rest = _writeAt - _sys.RuntimeInMilliseconds();
        if (rest > 0)
            Start(rest);
        else
            _flush();
    });
}
}

#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include <cstdint>

namespace gs::system {
class SystemServices;
}

namespace gs::store {

// Tells a store when to write: some time after the last change, but not long after the first one that isn't written yet.
// One timer serves all changes, because each timer takes up one frame of all timers in the SDK.
class FlushTimer : public engine::Owner {
public:
    // Times are in milliseconds.
    FlushTimer(system::SystemServices& sys, std::int64_t delay, std::int64_t longestDelay,
               engine::Callback<void()> flush)
        : _sys(sys), _delay(delay), _longestDelay(longestDelay), _flush(std::move(flush)) {}

    // There is a change. False means that such changes no longer postpone the write; it is answered once only, because
    // whoever logs it may cause the next change.
    bool Note();

    // Everything is written.
    void Reset() {
        _firstChange = -1;
        _isOverdue = false;
    }

private:
    void Start(std::int64_t milliseconds);
    system::SystemServices& _sys;
    const std::int64_t _delay, _longestDelay;
    engine::Callback<void()> _flush;

    // Run time of the first change that is not written yet. -1 means that there is none.
    std::int64_t _firstChange = -1;

    // Run time at which the changes are to be written.
    std::int64_t _writeAt = 0;

    bool _hasTimer = false;
    bool _isOverdue = false;
};
}

/*
 * Keeps a component's timed calls as pairs of a member function and its scheduler timer, so that
 * they can be cancelled or asked about by function. The list is made at the first call, and until
 * then a null list counts as empty.
 */
#include "engine/scene/component.h"
#include "engine/scene/world.h"
#include <algorithm>

namespace engine {

struct Component::TimedCall {
    Function function;
    Tween call;
};

Component::~Component() { delete _timedCalls; }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    if (_object) Scene->Settle(*this);
}

void Component::AddTimedCall(Function function, float seconds, float period) {
    if (!_timedCalls) _timedCalls = new std::vector<TimedCall>;
    // Ended calls are dropped only here, when another is added, so HasTimedCall must also ask
    // whether a call is alive.
    std::erase_if(*_timedCalls, [](const TimedCall& timed) { return !timed.call.Alive(); });
    Tween timer = Schedule->Timer(this, seconds, period, [this, function] { (this->*function)(); });
    _timedCalls->push_back({function, timer});
}

void Component::CancelTimedCalls(Function function) {
    if (!_timedCalls) return;
    std::erase_if(*_timedCalls, [&](TimedCall& timed) {
        // A null function matches every entry, which is how CancelCalls() cancels them all.
        if (function && timed.function != function) return false;
        timed.call.Cancel();
        return true;
    });
}
void Component::CancelCalls() { CancelTimedCalls(nullptr); }

bool Component::HasTimedCall(Function function) const {
    if (!_timedCalls) return false;
    auto waits = [&](const TimedCall& timed) { return timed.function == function && timed.call.Alive(); };
    return std::any_of(_timedCalls->begin(), _timedCalls->end(), waits);
}
}

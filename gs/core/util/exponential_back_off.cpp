/*
 * Draws a random delay around the current back-off, then multiplies that back-off for the next
 * call, up to the maximum.
 */
#include "gs/core/util/exponential_back_off.h"
#include "gs/core/system/system_services.h"
#include <algorithm>

namespace gs::util {

int ExponentialBackOff::GetRandomBackOff() const {
    auto current = float(_currentBackOff);
    float spread = _randomizationFactor * current;
    // With the defaults the first bounds are 5000 and 15000. At a back-off of 300000 they are
    // 150000 and 300000, because the cap cuts the upper one.
    return _sys.randomInt(int(current - spread), int(std::min(current + spread, float(_maxBackOff))));
}

void ExponentialBackOff::IncrementCurrentInterval() {
    _currentBackOff = int(std::min(float(_maxBackOff), _multiplier * float(_currentBackOff)));
}

int ExponentialBackOff::NextBackOff() {
    int delay = GetRandomBackOff();
    IncrementCurrentInterval();
    return delay;
}
}

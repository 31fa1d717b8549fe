#pragma once
#include "engine/base/clock.h"

// Tests begin on day 0, a Monday, at ten in the morning: live events come on certain days of the week.
inline void GoToDay(int day) {
    engine::Time->SetZone("UTC");
    engine::Time->SetWallTime((1736762400 + day * std::int64_t{86400}) * 1000);
}

#pragma once
#include <cstdint>

// Tells the one who shows several things in turn when it is time for the next:
//     if (_cycle.OnTick()) Show(_things[_cycle.Next()]);
class CycleTimer {
public:
    // In ticks of 100 nanoseconds.
    CycleTimer(std::int64_t duration, int count);

    // Whether a new cycle has begun since the last call.
    bool OnTick();

    // Which of them is shown. After the last one comes the first.
    int Index = 0, Count;
    int Next() { return Index = (Index + 1) % Count; }

    // When the present cycle ends, in UTC.
    std::int64_t NextCycle;

private:
    std::int64_t _duration;
};

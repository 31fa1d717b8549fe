#pragma once
#include <cstdint>

// Tells the one who shows several things in turn when it is time for the next:
//     if (_cycle.OnTick()) ShowNext();
// Which one that is, the holder keeps in Index.
class CycleTimer {
public:
    // In ticks of 100 nanoseconds.
    CycleTimer(std::int64_t duration, int count);

    // Whether a new cycle has begun since the last call.
    bool OnTick();

    int Index = 0, Count;

    // When the present cycle ends, in UTC.
    std::int64_t NextCycle;

private:
    std::int64_t _duration;
};

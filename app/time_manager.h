#pragma once

// The clock of the game: its ticks, and whether the time can be trusted.
class ITimeManager {
public:
    virtual ~ITimeManager() = default;
};

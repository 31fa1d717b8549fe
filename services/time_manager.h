#pragma once
#include "engine/base/global.h"

// The clock of the game: its ticks, and whether the time can be trusted.
class ITimeManager {
public:
    virtual ~ITimeManager() = default;
};

class TimeManager : public ITimeManager {
public:
    // Whether the server has confirmed the device's clock.
    static bool IsSyncedNow() { return *_synced; }
    static void SetSyncedNow(bool synced) { *_synced = synced; }

private:
    static inline constinit engine::Global<bool> _synced;
};

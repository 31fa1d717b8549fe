#pragma once
#include "core/engine.h"
#include "gs/data/value.h"

// The clock of the game. A component of the run; its first use starts it.
class ITimeManager {
public:
    virtual ~ITimeManager() = default;
    virtual void Init() {}
};

// Raises GlobalEvent->Tick about once a second, and tells when the network comes or goes and when the device's clock is
// trusted or no longer is.
class TimeManager : public Component, public ITimeManager {
public:
    // Whether the server confirms the device's clock just now.
    static bool IsSyncedNow();

    // Whether the clock is later than when it was last confirmed. One that was set back isn't.
    static bool CachedClockCheck();

    void OnCreated() override;
    void OnUpdate() override;

private:
    void validateConnection();
    void validateClockSynced();

    // Ticks for which a wrong clock is forgiven.
    static constexpr int TIMEOUT = 20;

    double _tickTimer = 0;
    int _validateTimeoutSeconds = TIMEOUT;
    bool _isSynced = true, _isConnected = true;

    // The moment was written down in this run.
    bool _cachedTimestamp = false;
};

struct DefaultServerTime {
    // The present date. It is the device's as long as no server tells another.
    static gs::data::DateTime GetServerDate();

    // False until the server has told its time. Where there is none, the device's clock counts.
    static bool IsKnown();
};

/*
 * Checks the network, then the clock, and raises Tick last, so its listeners find both states up
 * to date. A change is told by comparing each answer with the one held before. DefaultServerTime
 * works apart from this and holds no state of its own.
 */
#include "services/time_manager.h"
#include "app/player/player_timers.h"
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "gs/core/servertime/default_server_time.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"

static const Register<TimeManager> registered("TimeManager");
static const DefaultService<ITimeManager, TimeManager> usual("TimeManager");

bool TimeManager::IsSyncedNow() {
    // There is no allowance here as in validateClockSynced: one invalid answer gives false at
    // once.
    return DeviceManager::IsDeviceConnectedToNetwork() && ServiceManager::QuboClient().IsClockValid();
}
bool TimeManager::CachedClockCheck() { return PlayerState::GetLastValidTimestamp() < CGUtil::GetUTCSeconds(); }

void TimeManager::OnCreated() { _tickTimer = engine::Time->RealTime(); }

void TimeManager::OnUpdate() {
    double now = engine::Time->RealTime();
    if (now - _tickTimer <= 1) return;
    // Taking the present moment, and not adding a second, makes a long frame bring one tick
    // instead of several.
    _tickTimer = now;
    validateConnection();
    validateClockSynced();
    GlobalEvent->Tick.Invoke();
}

void TimeManager::validateConnection() {
    bool isConnected = DeviceManager::IsDeviceConnectedToNetwork();
    // _isConnected begins as true, so a start without a network is told as a change at the first
    // tick.
    if (std::exchange(_isConnected, isConnected) != isConnected)
        GlobalEvent->NetworkConnectionChanged.Invoke(isConnected);
}

void TimeManager::validateClockSynced() {
    // Without a network nobody can tell.
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return;
    if (ServiceManager::QuboClient().IsClockValid()) {
        // A valid check refills the allowance. After it 20 invalid ticks count down to 0, and the
        // 21st reports the loss. Ticks without a network don't count.
        _validateTimeoutSeconds = TIMEOUT;
        bool wasSynced = std::exchange(_isSynced, true);
        // _isSynced begins as true, so without _cachedTimestamp the first confirmation of a run
        // would not be written down. Later it is written only when the clock has recovered.
        if (!std::exchange(_cachedTimestamp, true) || !wasSynced) PlayerState::SetLastValidTimestamp();
        if (!wasSynced) GlobalEvent->ClockSyncChanged.Invoke(true);
    } else if (_validateTimeoutSeconds > 0) {
        _validateTimeoutSeconds--;
    } else if (std::exchange(_isSynced, false)) {
        GlobalEvent->ClockSyncChanged.Invoke(false);
    }
}

static gs::servertime::DefaultServerTime* Server() { return gs::servertime::DefaultServerTime::Instance(); }
gs::data::DateTime DefaultServerTime::GetServerDate() {
    bool hasTold = Server() && Server()->Initialized();
    return hasTold ? Server()->GetServerDate() : CGUtil::GetDateTimeFromSeconds(CGUtil::GetUTCSeconds());
}
bool DefaultServerTime::IsKnown() {
    return Server() ? Server()->Initialized() : ServiceManager::QuboClient().IsClockValid();
}

/*
 * Tells the kind of start by comparing the stored version with the client's. Call getSessionType
 * before updateSessionType, which overwrites the stored one.
 */
#include "app/start/session_data_monitor.h"
#include "app/player/device/device_state.h"
#include "services/device_manager.h"

SessionDataMonitor::SessionType SessionDataMonitor::getSessionType() {
    auto last = DeviceState::GetLastVersion();
    if (last.empty()) return FirstStart;
    return last == DeviceManager::GetClientVersion() ? Ordinary : AfterUpdate;
}

void SessionDataMonitor::updateSessionType() { DeviceState::SetLastVersion(DeviceManager::GetClientVersion()); }

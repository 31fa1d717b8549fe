#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/system/time_service.h"
#include <functional>
#include <string>
#include <vector>

namespace gs {
class DeviceInfo;
}

namespace gs::system {

using CancelAction = std::function<void()>; // at any time, any number of times, from any thread

// The SDK's window onto what it runs on: timers, the life of the app, clock, folders, chance.
class SystemServices : public TimeService {
public:
    // Calls on the main thread in a later frame. At most one timer is taken up per frame, in the order of posting, and then waits its delay in game time.
    virtual CancelAction DelayedExecution(engine::OwnerRef owner, int milliseconds, engine::Callback<void()> call) = 0;

    // The life of the app. Nothing comes before the instance's start-up is through.
    engine::Handlers<> OnForeground, OnBackground, OnUpdate, OnQuit, OnChangeGameLocale;

    virtual std::int64_t RuntimeInMilliseconds() const = 0; // since the instance started; never goes back
    virtual bool IsMainThread() const = 0;

    virtual int randomInt(int start, int end) = 0; // from start up to, not including, end
    virtual std::string randomString(int length) = 0;

    virtual std::string AppVersion() const = 0;
    virtual std::string PersistentDataPath() const = 0;
    virtual std::vector<std::string> AlternativePersistentDataPaths() const = 0;
    virtual bool CanStoreFiles() const = 0;
    virtual gs::DeviceInfo& DeviceInfo() = 0;
};
inline const di::Register<SystemServices> systemServicesInterface("gs.system.SystemServices");
}

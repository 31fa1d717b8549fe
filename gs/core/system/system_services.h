#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/system/deeplink_handlers.h"
#include "gs/core/system/time_service.h"
#include <exception>
#include <functional>
#include <string>
#include <vector>

namespace gs {
class DeviceInfo;
namespace profiler {
class Profiler;
}
}

namespace gs::system {

// at any time, any number of times, from any thread
using CancelAction = std::function<void()>;

struct FixedUpdateEventArgs {
    // seconds
    float FixedDeltaTime;
};
struct GSEventArgs {
    // one of GSEvent
    std::string Id;
};

// The SDK's window onto what it runs on: timers, the life of the app, clock, folders, chance.
class SystemServices : public TimeService {
public:
    // Calls on the main thread in a later frame. At most one timer is taken up per frame, in the order of posting, and
    // then waits its delay in game time. Any thread may post.
    virtual CancelAction DelayedExecution(engine::OwnerRef owner, int milliseconds, engine::Callback<void()> call) = 0;

    // The life of the app. Nothing comes before the instance's start-up is through.
    engine::Handlers<> OnForeground, OnBackground, OnUpdate, OnQuit, OnChangeGameLocale;
    DeeplinkHandlers OnDeeplink;
    // at each fixed step, from the beginning
    engine::Handlers<const FixedUpdateEventArgs&> OnFixedUpdateDelegate;

    // What the game tells the SDK about itself, by the names of GSEvent.
    using GSEventHandler = engine::Callback<void(const GSEventArgs&)>;
    virtual void registerGSEventHandler(const std::string& id, engine::OwnerRef owner, GSEventHandler handler) = 0;
    virtual void NotifyEvent(const std::string& id) = 0;
    // kept for the next start
    virtual void SetGameLocale(const std::string& locale) = 0;

    // since the instance started; never goes back
    virtual std::int64_t RuntimeInMilliseconds() const = 0;
    virtual bool IsMainThread() const = 0;

    // from start up to, not including, end
    virtual int randomInt(int start, int end) = 0;
    // letters and digits
    virtual std::string randomString(int length) = 0;

    // Straight to the engine's log.
    virtual void LogInfo(const std::string& text) = 0;
    virtual void LogWarning(const std::string& text) = 0;
    virtual void LogError(const std::string& text) = 0;
    virtual void LogException(const std::exception_ptr& error) = 0;

    virtual std::string AppVersion() const = 0;
    virtual std::string BundleId() const = 0;
    virtual std::string PersistentDataPath() const = 0;
    // where an earlier version may have put its data
    virtual std::vector<std::string> AlternativePersistentDataPaths() const = 0;
    // what ships with the app
    virtual std::string StreamingAssetsPath() const = 0;
    virtual std::string GetUniqueTempPath() const = 0;
    // in bytes; -1: none, or no files here
    virtual std::int64_t GetFileInfoLength(const std::string& fileName) const = 0;
    virtual bool CanStoreFiles() const = 0;
    virtual bool AppInstalled(const std::string& scheme) const = 0;
    virtual bool isMobilePlatform() const = 0;
    virtual bool isEditor() const = 0;
    virtual bool IsTesting() const = 0;
    virtual profiler::Profiler& Profiler() = 0;
    virtual gs::DeviceInfo& DeviceInfo() = 0;
};
inline const di::Register<SystemServices> systemServicesInterface("gs.system.SystemServices");
}

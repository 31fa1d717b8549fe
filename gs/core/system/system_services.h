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

// May be called at any time, any number of times and from any thread.
using CancelAction = std::function<void()>;

struct FixedUpdateEventArgs {
    // The length of the step in seconds.
    float FixedDeltaTime;
};
struct GSEventArgs {
    // One of the names in GSEvent.
    std::string Id;
};

// The SDK's access to what it runs on: timers, the life of the app, the clock, folders and random numbers.
class SystemServices : public TimeService {
public:
    // Calls the function on the main thread in a later frame. Only one timer is started per frame, in the order in
    // which they were posted. From then on it waits for its delay in game time. Any thread may post.
    virtual CancelAction DelayedExecution(engine::OwnerRef owner, int milliseconds, engine::Callback<void()> call) = 0;

    // These events follow the life of the app. None is raised before the start-up of the instance has ended.
    engine::Handlers<> OnForeground, OnBackground, OnUpdate, OnQuit, OnChangeGameLocale;
    DeeplinkHandlers OnDeeplink;

    // Raised at each fixed step, even during the start-up.
    engine::Handlers<const FixedUpdateEventArgs&> OnFixedUpdateDelegate;

    // Events with which the game tells the SDK about itself, by the names in GSEvent.
    using GSEventHandler = engine::Callback<void(const GSEventArgs&)>;
    virtual void registerGSEventHandler(const std::string& id, engine::OwnerRef owner, GSEventHandler handler) = 0;
    virtual void NotifyEvent(const std::string& id) = 0;

    // The locale is remembered for the next start.
    virtual void SetGameLocale(const std::string& locale) = 0;

    // Milliseconds since the instance started. This clock never goes back.
    virtual std::int64_t RuntimeInMilliseconds() const = 0;

    virtual bool IsMainThread() const = 0;

    // A number from start up to, but not including, end.
    virtual int randomInt(int start, int end) = 0;

    // A text of random letters and digits.
    virtual std::string randomString(int length) = 0;

    // These write straight to the engine's log.
    virtual void LogInfo(const std::string& text) = 0;
    virtual void LogWarning(const std::string& text) = 0;
    virtual void LogError(const std::string& text) = 0;
    virtual void LogException(const std::exception_ptr& error) = 0;

    virtual std::string AppVersion() const = 0;
    virtual std::string BundleId() const = 0;
    virtual std::string PersistentDataPath() const = 0;

    // Folders where an earlier version may have put its data.
    virtual std::vector<std::string> AlternativePersistentDataPaths() const = 0;

    // The folder of the files that ship with the app.
    virtual std::string StreamingAssetsPath() const = 0;

    virtual std::string GetUniqueTempPath() const = 0;

    // The size of the file in bytes. -1 means that it doesn't exist, or that there are no files on this platform.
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

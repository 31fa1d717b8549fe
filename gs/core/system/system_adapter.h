#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/core/system/platform.h"
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Component;
}
namespace gs::environment {
class Environment;
}
namespace gs::profiler {
class Profiler;
}
namespace gs::services {
class ClientInformation;
}

namespace gs::system {

// Asks the platform for what only it can tell or do. An empty text means none.
class SystemAdapter {
public:
    // Receives an identifier, unless the user doesn't want to be tracked, or the reason why there is none.
    using AdvertisingAnswer =
        engine::Callback<void(const std::string& id, bool trackingEnabled, const std::string& error)>;

    virtual ~SystemAdapter() = default;

    // From now on the platform calls the operation DeeplinkCalled of the receiver for each link that opens the app.
    virtual void InitDeeplinks(engine::Ref<engine::Component> receiver) = 0;

    virtual void InitIdentifiers(services::ClientInformation& information, environment::Environment& env) = 0;
    virtual std::string GetBundleId() const = 0;

    // An address such as "0A1B2C3D4E5F".
    virtual std::string GetMACAddress() const = 0;

    virtual std::string GetVendorIdentifier() const = 0;
    virtual Platform GetPlatform() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual profiler::Profiler& GetProfiler() = 0;

    // The size of the disk with the persistent data, in bytes.
    virtual std::int64_t GetDriveTotalSize() const = 0;
    virtual std::int64_t GetDriveAvailableFreeSpace() const = 0;
    virtual bool IsMobilePlatform() const = 0;
    virtual bool CanStoreFiles() const = 0;
    virtual bool AppInstalled(const std::string& scheme) const = 0;

    // Folders where an earlier version may have put its data.
    virtual std::vector<std::string> AlternativePersistentDataPaths() const = 0;

    // Answers in a later frame.
    virtual void RequestAdvertisingId(engine::OwnerRef owner, AdvertisingAnswer answer) = 0;
};
inline const di::Register<SystemAdapter> systemAdapterInterface("gs.system.SystemAdapter");
}

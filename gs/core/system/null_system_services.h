#pragma once
#include "gs/core/device_info.h"
#include "gs/core/profiler/profiler.h"
#include "gs/core/system/abstract_system_services.h"
#include "gs/core/system/system_adapter.h"

namespace gs::system {

// Answers every question with an empty value. Its timers never run out, and its clocks stand still.
class NullSystemServices : public AbstractSystemServices {
public:
    CancelAction DelayedExecution(engine::OwnerRef, int, engine::Callback<void()>) override {
        return [] {};
    }
    void SetGameLocale(const std::string&) override {}
    std::int64_t EpochMilliseconds() const override { return 0; }
    std::int64_t TimeZoneOffsetMs() const override { return 0; }
    std::int64_t RuntimeInMilliseconds() const override { return 0; }
    bool IsMainThread() const override { return true; }
    int randomInt(int, int) override { return 0; }
    std::string randomString(int) override { return "abc"; }
    void LogInfo(const std::string&) override {}
    void LogWarning(const std::string&) override {}
    void LogError(const std::string&) override {}
    void LogException(const std::exception_ptr&) override {}
    std::string AppVersion() const override { return {}; }
    std::string BundleId() const override { return {}; }
    std::string PersistentDataPath() const override { return {}; }
    std::vector<std::string> AlternativePersistentDataPaths() const override { return {}; }
    std::string StreamingAssetsPath() const override { return {}; }
    std::string GetUniqueTempPath() const override { return {}; }
    std::int64_t GetFileInfoLength(const std::string&) const override { return -1; }
    bool CanStoreFiles() const override { return false; }
    bool AppInstalled(const std::string&) const override { return false; }
    bool isMobilePlatform() const override { return false; }
    bool isEditor() const override { return false; }
    bool IsTesting() const override { return false; }
    profiler::Profiler& Profiler() override { return _profiler; }
    gs::DeviceInfo& DeviceInfo() override { return _deviceInfo; }

private:
    class NullDeviceInfo : public gs::DeviceInfo {
    public:
        std::string TimeZone() const override { return {}; }
        std::string OsVersion() const override { return {}; }
        std::string DeviceIdentifier() const override { return {}; }
        std::string VendorIdentifier() const override { return {}; }
        std::string MacAddress() const override { return {}; }
        std::string Locale() const override { return {}; }
        std::string Country() const override { return {}; }
        std::string Store() const override { return {}; }
        std::string Tavik() const override { return {}; }
        std::string AdvertisingIdentifier() const override { return {}; }
        std::string GameLocale() const override { return {}; }
        std::string DeviceModel() const override { return {}; }
        system::Platform Platform() const override { return Platform::iOS; }
        int ScreenWidth() const override { return -1; }
        int ScreenHeight() const override { return -1; }
    };
    NullDeviceInfo _deviceInfo;
    profiler::NullProfiler _profiler;
};

class NullSystemAdapter : public di::Service, public SystemAdapter {
public:
    void InitDeeplinks(engine::Ref<engine::Component>) override {}
    void InitIdentifiers(services::ClientInformation&, environment::Environment&) override {}
    std::string GetBundleId() const override { return {}; }
    std::string GetMACAddress() const override { return {}; }
    std::string GetVendorIdentifier() const override { return {}; }
    Platform GetPlatform() const override { return Platform::Undefined; }
    std::string GetUserId() const override { return {}; }
    profiler::Profiler& GetProfiler() override { return _profiler; }
    std::int64_t GetDriveTotalSize() const override { return 0; }
    std::int64_t GetDriveAvailableFreeSpace() const override { return 0; }
    bool IsMobilePlatform() const override { return false; }
    bool CanStoreFiles() const override { return false; }
    bool AppInstalled(const std::string&) const override { return false; }
    std::vector<std::string> AlternativePersistentDataPaths() const override { return {}; }

    // Never answers.
    void RequestAdvertisingId(engine::OwnerRef, AdvertisingAnswer) override {}

private:
    profiler::NullProfiler _profiler;
};
}

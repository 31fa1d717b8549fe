#pragma once
#include "gs/core/profiler/profiler.h"
#include "gs/core/system/system_adapter.h"

namespace gs::system {

// Answers for the platform with what the engine's device record says. It stands for a phone that lets nobody ask for
// other apps, other folders or an advertising identifier.
class KivoSystemAdapter : public di::Service, public SystemAdapter {
public:
    void InitDeeplinks(engine::Ref<engine::Component>) override {}
    void InitIdentifiers(services::ClientInformation&, environment::Environment&) override {}
    std::string GetBundleId() const override;
    std::string GetMACAddress() const override;
    std::string GetVendorIdentifier() const override { return {}; }
    Platform GetPlatform() const override { return Platform::Android; }
    std::string GetUserId() const override;
    profiler::Profiler& GetProfiler() override { return _profiler; }
    std::int64_t GetDriveTotalSize() const override;
    std::int64_t GetDriveAvailableFreeSpace() const override;
    bool IsMobilePlatform() const override;
    bool CanStoreFiles() const override;
    bool AppInstalled(const std::string&) const override { return false; }
    std::vector<std::string> AlternativePersistentDataPaths() const override { return {}; }
    void RequestAdvertisingId(engine::OwnerRef owner, AdvertisingAnswer answer) override;

private:
    profiler::KivoProfiler _profiler;
};
}

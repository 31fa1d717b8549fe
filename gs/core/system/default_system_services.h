#pragma once
#include "gs/core/environment/environment.h"
#include "gs/core/profiler/profiler.h"
#include "gs/core/system/abstract_system_services.h"
#include "gs/core/system/default_device_info.h"
#include "gs/core/system/system_adapter.h"

namespace gs::system {

// For programs without an app around them: timers go by the real time, lines go to the console, files into the folder for
// temporary ones. Nobody tells it about foreground, background, frames or the end.
class DefaultSystemServices : public AbstractSystemServices {
public:
    // Milliseconds that stand for a delay of 0.
    static constexpr int DEFAULT_DELAY = 100;

    DefaultSystemServices(environment::Environment& env, SystemAdapter& adapter);

    CancelAction DelayedExecution(engine::OwnerRef owner, int milliseconds, engine::Callback<void()> call) override;

    // The locale is forgotten at the end.
    void SetGameLocale(const std::string& locale) override;

    void LogInfo(const std::string& text) override;
    void LogWarning(const std::string& text) override;
    void LogError(const std::string& text) override;
    void LogException(const std::exception_ptr& error) override;

    std::string AppVersion() const override { return _appVersion; }
    void SetAppVersion(std::string version) { _appVersion = std::move(version); }
    std::string BundleId() const override { return {}; }
    std::string PersistentDataPath() const override { return _folder; }
    std::vector<std::string> AlternativePersistentDataPaths() const override { return {}; }
    std::string StreamingAssetsPath() const override { return _folder; }
    std::string GetUniqueTempPath() const override { return _folder; }
    std::int64_t GetFileInfoLength(const std::string&) const override { return -1; }
    bool CanStoreFiles() const override { return true; }
    bool AppInstalled(const std::string& scheme) const override { return _adapter.AppInstalled(scheme); }
    bool isMobilePlatform() const override { return false; }
    bool isEditor() const override { return false; }
    bool IsTesting() const override { return _isTesting; }
    void SetIsTesting(bool isTesting) { _isTesting = isTesting; }
    profiler::Profiler& Profiler() override { return _profiler; }
    DefaultDeviceInfo& DeviceInfo() override { return _deviceInfo; }

private:
    SystemAdapter& _adapter;
    const std::string _folder;
    std::string _appVersion;
    bool _isTesting = false;
    DefaultDeviceInfo _deviceInfo;
    profiler::NullProfiler _profiler;
};
}

#pragma once
#include "engine/scene/component.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/abstract_system_services.h"
#include "gs/core/system/kivo_device_info.h"
#include "gs/data/log.h"
#include <deque>
#include <mutex>

namespace gs::system {

class KivoSystemServicesComponent;
class FixedUpdateDispatcher;

// Provides the system services on the game's engine. Two hidden objects in the scene tell it about frames, fixed steps
// and events of the system.
class KivoSystemServices : public AbstractSystemServices, public di::Lifecycle {
public:
    static constexpr const char* GAME_LOCALE_PREF = "gameLocalePreference";

    KivoSystemServices(environment::Environment& env, SystemAdapter& adapter);
    void Init() override;
    void Dispose() override;
    void OnStartup() override { _initialized = true; }

    CancelAction DelayedExecution(engine::OwnerRef owner, int milliseconds, engine::Callback<void()> call) override;
    void SetGameLocale(const std::string& locale) override;

    void LogInfo(const std::string& text) override;
    void LogWarning(const std::string& text) override;
    void LogError(const std::string& text) override;
    void LogException(const std::exception_ptr& error) override;

    std::string AppVersion() const override { return _appVersion; }
    std::string BundleId() const override { return _adapter.GetBundleId(); }
    std::string PersistentDataPath() const override { return _persistentDataPath; }
    std::vector<std::string> AlternativePersistentDataPaths() const override {
        return _adapter.AlternativePersistentDataPaths();
    }
    std::string StreamingAssetsPath() const override;
    std::string GetUniqueTempPath() const override;
    std::int64_t GetFileInfoLength(const std::string& fileName) const override;
    bool CanStoreFiles() const override { return _adapter.CanStoreFiles(); }
    bool AppInstalled(const std::string& scheme) const override { return _adapter.AppInstalled(scheme); }
    bool isMobilePlatform() const override { return _adapter.IsMobilePlatform(); }

    // Always false, because the tools are part of the app itself.
    bool isEditor() const override { return false; }

    bool IsTesting() const override { return false; }
    profiler::Profiler& Profiler() override { return _adapter.GetProfiler(); }
    gs::DeviceInfo& DeviceInfo() override { return _deviceInfo; }

private:
    friend KivoSystemServicesComponent;
    struct Timeout;
    static engine::Routine Wait(std::shared_ptr<Timeout> timeout);
    std::shared_ptr<Timeout> TakeTimeout();
    void Tell(engine::Handlers<>& handlers, const char* name);
    void ReceiveDeeplink(const std::string& link);

    const log::Logger _logger;
    environment::Environment& _env;
    SystemAdapter& _adapter;
    const std::string _appVersion, _persistentDataPath;
    KivoDeviceInfo _deviceInfo;

    bool _initialized = false;
    engine::Ref<engine::SceneObject> _object, _fixedUpdateObject;

    // Guards the queue.
    std::mutex _lock;
    std::deque<std::shared_ptr<Timeout>> _queue;
};
}

#pragma once
#include "engine/scene/component.h"
#include "gs/data/log.h"
#include "gs/state/dlc/dlc.h"

namespace engine {
class PlatformObject;
}
namespace gs::configurationv2 {
class ConfigurationV2;
struct ConfigResult;
}
namespace gs::environment {
class Environment;
}
namespace gs::system {
class SystemServices;
}

namespace gs::dlc {

class KivoDLCComponent;

// Has the maker's plugin download the files, and turns its messages into events. What the configuration says about a
// set, the plugin is told, too.
class KivoDLC : public di::Service, public DLC {
public:
    // Milliseconds.
    static constexpr int DEFAULT_TIMEOUT = 5000;

    // The object that receives the plugin's messages.
    static constexpr const char* HostObject = "gsKivoDLC";

    KivoDLC(system::SystemServices& sys, environment::Environment& env, configurationv2::ConfigurationV2& config,
            DLCAdapter& adapter);
    void Init() override;
    void Dispose() override;

    void Start(const std::string& dlcId, const data::Dictionary& manifest, int priority, bool forceUpdate) override;
    std::string ResolvePath(const std::string& pathname, bool dlcPriority) override {
        return _adapter.ResolvePath(pathname, dlcPriority);
    }
    std::vector<std::string> GetDirectoryListing(const std::string& directory) override {
        return _adapter.GetDirectoryListing(directory);
    }
    void SetFileDownloadPriority(const std::string& pathname, int priority, const std::string& dlcId) override {
        _adapter.SetFileDownloadPriority(pathname, priority, dlcId);
    }
    void FetchManifest(const std::string& dlcId) override { _adapter.FetchManifest(dlcId); }

private:
    friend KivoDLCComponent;

    // Raises the event for one of the plugin's reports. One that has no event is ignored.
    void Raise(std::string_view report, const DLCEventArgs& args);

    void RefuseStart(const configurationv2::ConfigResult& result, const std::string& dlcId);

    // What the configuration and the caller say about a set, as JSON. Empty if neither says anything.
    std::string Describe(const std::string& dlcId, const data::Dictionary& manifest) const;

    system::SystemServices& _sys;
    environment::Environment& _env;
    configurationv2::ConfigurationV2& _config;
    DLCAdapter& _adapter;

    // The time within which the configuration must answer.
    const int _timeout;

    engine::Ref<engine::SceneObject> _hostObject;
    log::Logger _logger = LoggerFactory::GetLogger("gs.dlc.KivoDLC");
};

// Receives the plugin's messages. Each is a text of fields with commas between them: the name of the report first and
// the id of the set last.
class KivoDLCComponent : public engine::Component {
public:
    engine::Ref<KivoDLC> DLC;
    void Describe(engine::Fields& fields) override;

private:
    // What stands between the name and the id: a message and its code, two paths, or all of these.
    enum class EventContentsType { Errors, Paths, Mixed, DlcIdOnly };
    template <EventContentsType type> void Receive(const std::string& text) { processEvent(text, type); }
    void processEvent(const std::string& text, EventContentsType type);
};

// Calls the plugin. As long as the platform has none, nothing is ever downloaded.
class KivoDLCAdapter : public di::Service, public DLCAdapter {
public:
    static constexpr const char* PluginClass = "com.corvane.gs.dlc.kivo.KivoDLC";

    explicit KivoDLCAdapter(environment::Environment& env) : _env(env) {}
    void Init() override;
    void Start(const std::string& processedId, const std::string& json, int priority, bool forceUpdate) override;
    std::string ResolvePath(const std::string& pathname, bool dlcPriority) override;
    std::vector<std::string> GetDirectoryListing(const std::string& directory) override;
    void SetFileDownloadPriority(const std::string& pathname, int priority, const std::string& dlcId) override;
    void ApplicationDidEnterBackground() override {}
    void FetchManifest(const std::string& dlcId) override;

private:
    environment::Environment& _env;

    // Null if there is no plugin.
    std::shared_ptr<engine::PlatformObject> _dlc;
};
}

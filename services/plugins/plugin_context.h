#pragma once
#include "core/engine.h"
#include "core/log/log.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/platform/platform_classes.h"
#include "services/plugins/gs_provider.h"
#include "services/plugins/messages.h"

// A client of a plugin: it hears the plugin's events and the lines of its log.
class IPluginContextListener : public engine::Owner {
public:
    virtual ~IPluginContextListener() = default;
    virtual void OnEventReceived(const PluginEvent& event) = 0;
    virtual void OnLogReceived(const PluginLog& log) = 0;
};

// Hands the plugin's log lines on to that of the game services.
class AbstractPluginContext : public IPluginContextListener {
public:
    AbstractPluginContext() : gsProvider(std::make_unique<GSProvider>()) {}
    void OnLogReceived(const PluginLog& log) override;

protected:
    std::unique_ptr<IGSProvider> gsProvider;
};

// Stands on an object of the plugin's own name, through which the plugin calls the game. Its operations are called by
// their names, with one JSON text.
class PluginContextManager : public Component {
public:
    Ref<IPluginContextListener> Listener;
    std::string PluginName;
    void Describe(Fields& fields) override;

    // Answers the id that a callback message must bear.
    using Action = std::function<void(const std::string& data, const std::string& message)>;
    std::int64_t Register(engine::OwnerRef owner, Action action);

private:
    void OnEventReceived(std::string json);
    void OnCallbackReceived(std::string json);
    void OnLogReceived(std::string json);
    struct Callback {
        std::int64_t Id;
        engine::OwnerRef owner;
        Action action;
    };
    std::vector<Callback> _callbacks;
};

// The game's end of a plugin. Making another of the same name replaces the receiver, with its callbacks.
class PluginContext {
public:
    static constexpr auto ANDROID_KIVO_CONTEXT_CLASS = "com.corvane.gs.plugin.core.kivo.KivoPluginContext";

    // Without a listener or a name it is an std::invalid_argument.
    PluginContext(Ref<IPluginContextListener> listener, const std::string& name);

    // The plugin's own end.
    std::shared_ptr<engine::PlatformObject> Context;

    // The plugin is told the id, and answers under it with a record of type T.
    template <std::derived_from<PluginMessage> T>
    std::int64_t registerCallback(engine::OwnerRef owner, std::function<void(const T&)> handler) {
        if (!_manager) return 0;
        return _manager->Register(owner, [handler](const std::string& data, const std::string& message) {
            T payload = ReadPayload<T>(data);
            if (data.empty()) payload.Message = message;
            handler(payload);
        });
    }

    // What can't be read stays as it is in a new record.
    template <class T> static T ReadPayload(const std::string& json) {
        T record;
        if (!json.empty())
            engine::Guard("a message of a plugin",
                          [&] { engine::ReadOver(record, engine::Json::Parse(json, "a message"), "a message"); });
        return record;
    }

private:
    Ref<PluginContextManager> _manager;
};

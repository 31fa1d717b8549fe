/*
 * Carries messages from a plugin into the game. PluginContext makes the platform's object under a
 * name, and a persistent scene object of the same name with a PluginContextManager on it. The
 * plugin's JSON arrives at the manager: events and log lines go on to the listener, while
 * callbacks are matched by id to actions registered earlier.
 */
#include "services/plugins/plugin_context.h"
#include "engine/platform/services.h"

static const Register<PluginContextManager> registered("PluginContextManager");

void PluginMessage::Describe(Fields& fields) { ENGINE_FIELDS(Message, Data); }
void PluginCallback::Describe(Fields& fields) {
    PluginMessage::Describe(fields);
    ENGINE_FIELDS(CallbackId);
}
void PluginEvent::Describe(Fields& fields) {
    PluginMessage::Describe(fields);
    ENGINE_FIELDS(Event);
}
void PluginLog::Describe(Fields& fields) {
    PluginMessage::Describe(fields);
    ENGINE_FIELDS(Severity, Exception, StackTrace);
}

void AbstractPluginContext::OnLogReceived(const PluginLog& log) {
    constexpr auto sender = "Corvane.Core.Context.AbstractPluginContext";
    // ASSERT is passed on as an error here, and DEBUG shares a level with VERBOSE.
    switch (log.Severity) {
    case LogSeverity::VERBOSE:
    case LogSeverity::DEBUG: return gsProvider->LogDebug(sender, log.Message);
    case LogSeverity::INFO: return gsProvider->LogInfo(sender, log.Message);
    case LogSeverity::WARNING: return gsProvider->LogWarning(sender, log.Message);
    case LogSeverity::ERROR:
    case LogSeverity::ASSERT: return gsProvider->LogError(sender, log.Message);
    }
}

void PluginContextManager::Describe(Fields& fields) {
    // Messages are addressed by these texts, so they must stay the same even if a method is
    // renamed.
    fields("OnEventReceived", &PluginContextManager::OnEventReceived);
    fields("OnCallbackReceived", &PluginContextManager::OnCallbackReceived);
    fields("OnLogReceived", &PluginContextManager::OnLogReceived);
}

std::int64_t PluginContextManager::Register(engine::OwnerRef owner, Action action) {
    // Unique in the run, so that an answer never reaches somebody else.
    static constinit Global<std::int64_t> lastId;
    // Entries stay in the list after an answer, so one id can be answered more than once.
    _callbacks.push_back({++*lastId, owner, std::move(action)});
    return *lastId;
}

void PluginContextManager::OnEventReceived(std::string json) {
    if (Listener) Listener->OnEventReceived(PluginContext::ReadPayload<PluginEvent>(json));
}
void PluginContextManager::OnCallbackReceived(std::string json) {
    auto message = PluginContext::ReadPayload<PluginCallback>(json);
    auto found = std::ranges::find(_callbacks, message.CallbackId, &Callback::Id);
    // An answer with an unknown id, or for an owner that is gone, is dropped silently.
    if (found == _callbacks.end() || !found->owner.Alive()) return;
    // It may register further ones.
    auto action = found->action;
    // Called through the copy, because a registration inside the action can make the vector move
    // its entries, and with them the function that is running.
    action(message.Data, message.Message);
}

void PluginContextManager::OnLogReceived(std::string json) {
    auto log = PluginContext::ReadPayload<PluginLog>(json);
    std::string line = "GS Plugin Core - " + PluginName + " - " + log.Message;
    // Data and stack are added only beside an exception, and "{}" counts as no data. Otherwise the
    // line stays short, such as "GS Plugin Core - GsNativeShare - ready".
    if (!log.Exception.empty()) {
        if (log.Data != "{}") line += "\nData: " + log.Data;
        line += "\nNative Exception: " + log.Exception;
        if (!log.StackTrace.empty()) line += "\nStack:\n" + log.StackTrace;
    }
    // This range relies on the order in which LogSeverity declares its values.
    if (log.Severity >= LogSeverity::VERBOSE && log.Severity <= LogSeverity::INFO) engine::Log->Info(line);
    if (log.Severity == LogSeverity::WARNING) engine::Log->Warning(line);
    if (log.Severity == LogSeverity::ERROR) engine::Log->Error(line);
    // The listener hears of every severity, and gets the record as it was read, not the line
    // composed above.
    if (Listener) Listener->OnLogReceived(log);
}

PluginContext::PluginContext(Ref<IPluginContextListener> listener, const std::string& name) {
    if (!listener) throw std::invalid_argument("A plugin context needs a listener");
    if (name.empty()) throw std::invalid_argument("A plugin context needs a receiverName");
    Context = engine::Services->Classes->Make(ANDROID_KIVO_CONTEXT_CLASS, {name});
    // The receiver is found by its name, so an earlier object, even a hidden one, has to go before
    // the new one is made.
    engine::Destroy(engine::FindObject(name, Hidden::Include));
    // When this gives none, _manager stays empty, and registerCallback then returns 0 without
    // keeping the handler.
    auto receiver = SceneObject::Make(name);
    // None while the game shuts down.
    if (!receiver) return;
    receiver->SetPersistent(true);
    _manager = receiver->Add<PluginContextManager>();
    _manager->Listener = listener;
    _manager->PluginName = name;
}

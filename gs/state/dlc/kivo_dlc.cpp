/*
 * Connects the game's interface for downloads with the plugin that does them. A start first polls
 * the configuration, then merges the game's manifest into the set's block and passes the result to
 * the plugin as JSON. Reports come back as text to an object in the scene; its component takes
 * them apart, and Raise finds the matching event in a table and tells the game. Init has to run
 * first, since it makes that object and then the plugin. Without a plugin the adapter's calls do
 * nothing or return something empty.
 */
#include "gs/state/dlc/kivo_dlc.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/platform/services.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs::dlc {

using data::Data;
using engine::PlatformValue;

namespace {

// The types after the class are those of its constructor's parameters, in the same order.
const di::Register<KivoDLC, system::SystemServices, environment::Environment, configurationv2::ConfigurationV2,
                   DLCAdapter>
    registered("gs.dlc.KivoDLC");
const di::Register<KivoDLCAdapter, environment::Environment> registeredAdapter("gs.dlc.KivoDLCAdapter");
const di::Register<NullDLC> registeredNull("gs.dlc.NullDLC");
const di::Register<NullDLCAdapter> registeredNullAdapter("gs.dlc.NullDLCAdapter");
const engine::Register<KivoDLCComponent> component("gs.dlc.KivoDLCComponent");

// A report of the plugin, and the event that tells of it.
struct Report {
    std::string_view name;
    // A pointer to the member, so the table can be constant and Raise can apply it to its own
    // object.
    engine::Handlers<const DLCEventArgs&> DLC::*event;
    const char* title;
    // Tells which fields the game gets. Raise leaves the others at their defaults.
    bool hasPaths, hasError;
};
// Has a name of its own because RefuseStart raises this event, too, without any report from the
// plugin.
constexpr const char* InitErrorReport = "event_dlc_init_error";
constexpr Report reports[] = {
    {InitErrorReport, &DLC::InitError, "OnInitError", false, true},
    {"event_dlc_manifest_ready", &DLC::ManifestReady, "OnManifestReady", true, false},
    {"event_dlc_manifest_error", &DLC::ManifestError, "OnManifestError", true, true},
    {"event_dlc_file_ready", &DLC::FileReady, "OnFileDownloaded", true, false},
    {"event_dlc_file_error", &DLC::FileError, "OnFileError", true, true},
    {"event_dlc_finished", &DLC::DLCFinished, "OnDLCFinished", false, false},
};

// "-12" gives -12. A text that is no number, or one too large for an int, gives 0.
int CodeIn(std::string_view text) { return data::TryConvert<int>(engine::ToInteger(text).value_or(0)).value_or(0); }

// The plugin reads its numbers as 64-bit integers, and a plain int would be another type to it.
// Flags become 0 or 1.
PlatformValue NumberOf(int number) { return std::int64_t(number); }
}

KivoDLC::KivoDLC(system::SystemServices& sys, environment::Environment& env, configurationv2::ConfigurationV2& config,
                 DLCAdapter& adapter)
    : _sys(sys), _env(env), _config(config), _adapter(adapter),
      _timeout(Data::Opt<int>(env.StartupInfo(), "timeout", DEFAULT_TIMEOUT)) {}

void KivoDLC::Init() {
    _sys.OnBackground.Register(this, [this] { _adapter.ApplicationDidEnterBackground(); });
    _hostObject = engine::SceneObject::Make(_env.Qualify(HostObject));
    if (_hostObject) {
        _hostObject->SetPersistent(true);
        _hostObject->Add<KivoDLCComponent>()->DLC = this;
    }
    // Comes last, so the object that hears the reports exists before the plugin that sends them.
    _adapter.Init();
}

void KivoDLC::Dispose() { engine::Destroy(_hostObject); }

void KivoDLC::Start(const std::string& dlcId, const data::Dictionary& manifest, int priority, bool forceUpdate) {
    struct Order {
        std::string id;
        data::Dictionary manifest;
        int priority;
        bool forceUpdate;
    };
    // The arguments are copied, because the caller's may be gone when the poll is answered.
    auto order = std::make_shared<Order>(Order{dlcId.empty() ? "default" : dlcId, manifest, priority, forceUpdate});
    // The answer may come when the SDK has ended.
    auto answer = [self = engine::Ref<KivoDLC>(this), order](const configurationv2::ConfigResult& result) {
        if (!self) return;
        if (!result.IsSuccess()) return self->RefuseStart(result, order->id);
        // The configuration is read now and not when Start was called, so what the poll has
        // brought is taken into account.
        self->_adapter.Start(order->id, self->Describe(order->id, order->manifest), order->priority,
                             order->forceUpdate);
    };
    _config.Poll(answer, _timeout);
}

void KivoDLC::RefuseStart(const configurationv2::ConfigResult& result, const std::string& dlcId) {
    std::string error = result.Message.value_or("");
    if (result.IsTimeout()) {
        // A timeout gets a message of its own, which replaces the one in the result.
        error = data::Format("request timeout (client timeout set to {0}ms)", _timeout);
        _logger.Info("DLC.start callback: poll request: {0}", error);
    } else {
        _logger.Warn("DLC.start callback: Error from poll: {0}", error);
    }
    // The game hears of this as it does of an error in the plugin, by InitError. The code tells a
    // timeout (-113) from another failure of the poll (-112).
    Raise(InitErrorReport, {.ErrorMessage = "Connection error: " + error,
                            .ErrorCode = result.IsTimeout() ? DLCError::TIMEOUT_ERROR : DLCError::CONNECTION_ERROR,
                            .dlcId = dlcId});
}

std::string KivoDLC::Describe(const std::string& dlcId, const data::Dictionary& manifest) const {
    // Either there is an entry for this set, or all sets share one.
    auto block = Data::Opt<data::Dictionary>(_config.GsRoot(), "dlc");
    // With an entry "crm" in the block, the set "crm" gets that entry. A set without an entry gets
    // the whole block.
    if (block) block = Data::Opt<data::Dictionary>(block, dlcId, block);
    // The empty text makes the plugin go on with the manifest that it has kept of the set.
    if (!block && !manifest) return {};
    // The configuration itself must not change, or the next caller would get this manifest.
    block = block ? Data::Clone(block) : data::Dictionary::New();
    // A manifest in the configuration wins over the game's, which is dropped with a warning.
    if (manifest && block.Has("manifest"))
        _logger.Warn("manifest already exists. Can't override for dlcID: {0}", dlcId);
    else if (manifest)
        block.Set("manifest", manifest);
    return data::JSON::Stringify(block);
}

void KivoDLC::Raise(std::string_view name, const DLCEventArgs& args) {
    for (auto& report : reports) {
        if (report.name != name) continue;
        // Begins with the id alone. What the table doesn't grant to this report stays empty, even
        // if the arguments have it.
        DLCEventArgs told{.dlcId = args.dlcId};
        std::string line = report.title;
        if (report.hasPaths) {
            told.RelativePath = args.RelativePath;
            told.AbsolutePath = args.AbsolutePath;
            line += ": " + args.AbsolutePath;
        }
        if (report.hasError) {
            told.ErrorMessage = args.ErrorMessage;
            told.ErrorCode = args.ErrorCode;
            line += ": " + args.ErrorMessage;
        }
        _logger.Debug("{0}", line);
        // Names are unique in the table, so the first match ends the search. A name that isn't in
        // it raises nothing.
        return (this->*report.event).Invoke(told);
    }
}

// The names are those that ContentPlugin passes to Tell. The message decides how the text is taken
// apart; which event it becomes depends on the first field.
void KivoDLCComponent::Describe(engine::Fields& fields) {
    fields("onDLCEventReceived", &KivoDLCComponent::Receive<EventContentsType::DlcIdOnly>);
    fields("onDLCErrorEventReceived", &KivoDLCComponent::Receive<EventContentsType::Errors>);
    fields("onDLCFileEventReceived", &KivoDLCComponent::Receive<EventContentsType::Paths>);
    fields("onDLCFileErrorEventReceived", &KivoDLCComponent::Receive<EventContentsType::Mixed>);
}

void KivoDLCComponent::processEvent(const std::string& text, EventContentsType type) {
    engine::Log->Info("KivoDLCComponent.processEvent(" + text + ")");
    if (!DLC || text.empty()) return;
    auto fields = engine::Split(text, ',');
    bool hasPaths = type == EventContentsType::Paths || type == EventContentsType::Mixed;
    bool hasError = type == EventContentsType::Errors || type == EventContentsType::Mixed;
    std::size_t least = hasPaths && hasError ? 5 : 3;
    // The id is the last field, however many commas the message before it has.
    DLCEventArgs args{.dlcId = std::string(fields.back())};
    if (hasPaths && fields.size() >= least) {
        args.RelativePath = fields[1];
        args.AbsolutePath = fields[2];
    }
    if (hasError && fields.size() >= least) {
        // The message may have commas of its own, so what follows it is counted from the end.
        std::size_t code = std::max(least - 1, fields.size() - 2);
        // Six fields are usual for a file's error: event, name, path, message, code, id. The code
        // is then at max(4, 4) = 4. A comma in the message makes it seven fields and the code's
        // place max(4, 5) = 5. The message reaches from the start of field 3 to just before the
        // comma in front of the code, so its own commas are kept. This needs fields that point
        // into the one text.
        args.ErrorMessage.assign(fields[least - 2].data(), fields[code].data() - 1);
        args.ErrorCode = CodeIn(fields[code]);
    }
    DLC->Raise(fields[0], args);
}

void KivoDLCAdapter::Init() {
    // Each instance of the SDK has an object for the messages and a folder of its own.
    _dlc = engine::Services->Classes->Make(
        PluginClass, {_env.Qualify(KivoDLC::HostObject), _env.QualifyPath(engine::Files->Persistent())});
}

void KivoDLCAdapter::Start(const std::string& processedId, const std::string& json, int priority, bool forceUpdate) {
    if (!_dlc) return;
    // Without JSON an empty value is sent, which the plugin reads as an empty text.
    _dlc->Call("start",
               {processedId, json.empty() ? PlatformValue() : json, NumberOf(priority), NumberOf(forceUpdate)});
}

// The answer comes as a ManifestReady or ManifestError event, not as a return value.
void KivoDLCAdapter::FetchManifest(const std::string& dlcId) {
    if (_dlc) _dlc->Call("fetchManifest", {dlcId});
}

std::string KivoDLCAdapter::ResolvePath(const std::string& pathname, bool dlcPriority) {
    if (!_dlc) return {};
    auto path = _dlc->Call("resolvePath", {pathname, NumberOf(dlcPriority)});
    // An answer that isn't text counts as a file that isn't there.
    auto* text = std::get_if<std::string>(&path);
    return text ? *text : std::string();
}

std::vector<std::string> KivoDLCAdapter::GetDirectoryListing(const std::string& directory) {
    if (!_dlc) return {};
    auto answer = _dlc->Call("getDirectoryListing", {directory});
    auto* list = std::get_if<std::shared_ptr<engine::PlatformObject>>(&answer);
    if (!list || !*list) return {};
    // The list is an object of the platform, so its length and each name take a call of their own.
    auto size = (*list)->Call("size", {});
    std::vector<std::string> names;
    for (std::int64_t i = 0; i < std::get<std::int64_t>(size); i++)
        names.push_back(std::get<std::string>((*list)->Call("get", {i})));
    return names;
}

// Reaches files that are in the plugin's queue. Before the poll in KivoDLC::Start is answered, the
// set has none there, and the call changes nothing.
void KivoDLCAdapter::SetFileDownloadPriority(const std::string& pathname, int priority, const std::string& dlcId) {
    // The plugin wants the id first.
    if (_dlc) _dlc->Call("setFileDownloadPriority", {dlcId, pathname, NumberOf(priority)});
}
}

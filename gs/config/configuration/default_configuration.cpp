#include "gs/config/configuration/default_configuration.h"
#include "engine/base/log.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/overlay_utils.h"

namespace gs::configuration {

using data::Format;
using Tree = data::Data;

namespace {
const di::Register<DefaultConfiguration, environment::Environment, persist::Persistence, oob::OOBManager,
                   companion::CompanionMessagesNotifier, connection::Connection, system::SystemServices>
    registered("gs.configuration.DefaultConfiguration");

constexpr std::int64_t LongestAnswer = 60'000;

constexpr const char* companionMessages[] = {"update", "reset"};
}

void DefaultConfiguration::Init() {
    _handle = _persistence.Register(*this);
    _oob.Register(OOB_KEY, *this);
    data::Dictionary descriptor = _env.StartupInfo();
    _disableUpdates = Tree::Opt<bool>(descriptor, "disableConfigUpdates");
    for (const char* type : companionMessages) _companion.Register(*this, type);
    // Version 0 never came from the server. It is what an older app brought, and today's brings its own. Labels are the
    // server's in any case, so they stay.
    if (_config.Count() && _version) return;

    data::Value config0 = Tree::Opt<data::Value>(descriptor, "config0", data::Dictionary::New());
    if (!config0.IsDictionary())
        throw APIError(
            Format("Invalid config0: Expected IDictionary<string, object>, got {0}", config0.GetType().Name()));
    Replace(Tree::Clone(config0.AsDictionary()));
    _version = 0;
    _oobState = OobState::OOB_BOOTSTRAP;
    _handle->Persist();
}

void DefaultConfiguration::Dispose() {
    if (_handle) _oob.Unregister(OOB_KEY);
    for (const char* type : companionMessages) _companion.Unregister(*this, type);
}

void DefaultConfiguration::Replace(const data::Dictionary& config) {
    _config = config;
    _publicConfig = Tree::Clone(config);
}

void DefaultConfiguration::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    if (!storedVersion) return;
    auto config = Tree::Opt<data::Dictionary>(blob, "config", data::Dictionary::New());
    int version = Tree::Opt<int>(blob, "version");
    int oobState = Tree::Opt<int>(blob, "oob");
    auto labels = Tree::Opt<data::List>(blob, "labels", data::List::New());
    Replace(config);
    _version = version;
    _oobState = version ? OobState(oobState) : OobState::OOB_BOOTSTRAP;
    SetLabels(labels);
    OnLabelsChange.Invoke();
}

data::Dictionary DefaultConfiguration::persist(const std::string&) {
    data::List labels = data::List::New();
    for (auto& label : _labels) labels.Add(label);
    return Tree::Obj("version", _version, "config", _config, "oob", int(_oobState), "labels", labels);
}

data::Value DefaultConfiguration::oobBuildRequest() {
    if (_disableUpdates) return Tree::Obj("cmd", "ign");
    if (_oobState == OobState::OOB_ACK) return Tree::Obj("a", _version);
    // Each answer would bring the whole tree, so a question only comes again once its answer must be lost.
    std::int64_t now = _sys.RuntimeInMilliseconds();
    if (_oobState == OobState::OOB_IDLE || now < _nextQuestion) return {};
    _nextQuestion = now + LongestAnswer;
    return Tree::Obj("cmd", _oobState == OobState::OOB_BOOTSTRAP ? "bsp" : "sfc");
}

void DefaultConfiguration::oobProcessResponse(const data::Value& part) {
    Waiting poll = std::exchange(_poll, {});
    if (_disableUpdates) return;
    auto labels = Tree::Opt<data::List>(part, "l");
    auto change = TakeTree(part);
    if (labels) SetLabels(labels);
    if (change) RenewOverlay();
    // Whoever hears of any of this may end the SDK.
    engine::Ref<DefaultConfiguration> self(this);
    _handle->Persist();
    if (self && change) {
        // Listeners also change what they keep themselves. If the app is killed then, the device must know the new tree
        // already, or the same change would come to them once more.
        _persistence.Commit();
        bool isFull = change->Type == ConfigChangeType::FULL_SYNC;
        const char* message = isFull ? "Poll(): full config change" : "Poll(): delta config change";
        if (self) TellChange(*change);
        if (self) poll.Tell({false, message, change->Type});
    }
    if (self && labels) OnLabelsChange.Invoke();
}

std::optional<ConfigChangedArgs> DefaultConfiguration::TakeTree(const data::Value& part) {
    if (Tree::Has(part, "d")) {
        int base = Tree::Get<int>(part, "b"), target = Tree::Get<int>(part, "v");
        return ApplyDelta(base, target, Tree::Get<data::List>(part, "d"));
    }
    if (!Tree::Has(part, "c")) {
        _oobState = OobState::OOB_IDLE;
        return {};
    }
    int version = Tree::Get<int>(part, "v");
    return TakeAll(version, Tree::Get<data::Dictionary>(part, "c"));
}

ConfigChangedArgs DefaultConfiguration::TakeAll(int version, const data::Dictionary& tree) {
    Replace(tree);
    _version = version;
    _oobState = OobState::OOB_ACK;
    return {ConfigChangeType::FULL_SYNC, Tree::GetKeys(_config)};
}

std::optional<ConfigChangedArgs> DefaultConfiguration::ApplyDelta(int base, int target, const data::List& entries) {
    if (target == _version) {
        _oobState = OobState::OOB_ACK;
        return {};
    }
    _oobState = OobState::OOB_REQUEST_FULL;
    _nextQuestion = 0;
    if (base != _version) return {};
    try {
        Replace(Tree::ApplyDelta(_config, entries).AsDictionary());
    } catch (...) {
        _logger.Error("ApplyDelta(): b={0} v={1}", base, target, std::current_exception());
        return {};
    }
    _version = target;
    _oobState = OobState::OOB_ACK;
    return ConfigChangedArgs{ConfigChangeType::DELTA, Tree::GetKeysFromDeltas(entries)};
}

void DefaultConfiguration::SetLabels(const data::List& labels) {
    _labels.clear();
    for (const data::Value& label : labels)
        if (!label.IsNull()) _labels.push_back(Format("{0}", label));
}

void DefaultConfiguration::SetOverlay(const data::Dictionary& overlay) {
    _logger.Debug("Set Overlay: {0}", overlay);
    if (overlay) ApplyOverlay(overlay, false);
    _overlay = overlay;
    TellChange({ConfigChangeType::OVERLAY, overlay ? Tree::GetKeys(overlay) : data::List::New()});
}

void DefaultConfiguration::TellChange(const ConfigChangedArgs& change) {
    engine::Ref<DefaultConfiguration> self(this);
    OnChange.Invoke(change);
    if (self) AfterChange.Invoke(change);
}

// Lays the overlay over the last tree that had one, or over the server's.
void DefaultConfiguration::ApplyOverlay(const data::Dictionary& overlay, bool anew) {
    const data::Dictionary& below = anew || !_overlayConfig ? _config : _overlayConfig;
    _overlayConfig = data::OverlayUtils::Apply(below, Tree::Clone(overlay), true);
}

void DefaultConfiguration::RenewOverlay() {
    if (!_overlay) return;
    try {
        ApplyOverlay(_overlay, true);
    } catch (...) {
        _logger.Error("The overlay doesn't fit the new tree", std::current_exception());
        _overlay = nullptr;
    }
}

void DefaultConfiguration::OnCompanionDataReceived(const std::string& messageType, const data::Dictionary& data) {
    if (messageType == "reset" && _overlay) SetOverlay(nullptr);
    if (messageType != "update") return;
    auto overlay = Tree::Opt<data::Value>(data, "overlay").AsDictionary();
    if (!overlay) return;
    engine::Ref<DefaultConfiguration> self(this);
    SetOverlay(overlay);
    if (!self || !Tree::Opt<bool>(data, "modifyConfig")) return;
    Replace(Tree::Clone(_overlayConfig));
    _handle->Persist();
}

void DefaultConfiguration::Waiting::Tell(const ConfigResult& result) {
    if (callback && owner.Alive()) engine::Guard("the callback of a poll", [&] { callback(result); });
}

void DefaultConfiguration::Poll(engine::OwnerRef owner, engine::Callback<void(const ConfigResult&)> callback,
                                int timeoutMilliseconds) {
    auto poll = std::make_shared<Waiting>(Waiting{owner, std::move(callback)});
    if (!_pollFilter) _pollFilter = std::make_unique<util::PollingCallInIntervalFilter>(_sys, *this);
    if (_pollFilter->shouldFilter("poll")) return poll->Tell({true, "Poll(): rate limit reached", {}});
    // The callback is to hear what came along with the answer, so that is read after the answer itself.
    _connection.post(
        "nop", Tree::Obj("source", POLL_SOURCE), this,
        [this, poll](const data::Dictionary& answer) { HandlePoll(std::move(*poll), answer); },
        timeoutMilliseconds < 0 ? DEFAULT_TIMEOUT : timeoutMilliseconds, false, true);
}

void DefaultConfiguration::HandlePoll(Waiting poll, const data::Dictionary& answer) {
    if (!Tree::Opt<bool>(answer, "success")) {
        std::string message =
            Format("Poll(): nop request failed, statusCode={0}, error={1}",
                   Tree::Opt<data::Value>(answer, "statusCode"), Tree::Opt<data::Value>(answer, "error"));
        _logger.Error("{0}", message);
        poll.Tell({true, message, {}});
    } else if (Tree::Has(answer, "params._.c")) {
        _logger.Debug("Poll(): Received OOB data");
        _poll = std::move(poll);
    } else {
        _logger.Debug("Poll(): No OOB data and no config change");
        poll.Tell({false, "Poll(): no config change", {}});
    }
}
}

#include "gs/state/abstract_state_manager.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/events.h"
#include "gs/core/log/discreet.h"
#include "gs/data/data.h"
#include "gs/data/descent.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs::state {

using data::Data;
using data::Format;

namespace {

// The social networks that an id can come from, which it begins with.
constexpr std::string_view networks[] = {"fb", "ov", "ozm", "qv"};
bool IsOfNetwork(const std::string& id) {
    return std::ranges::any_of(networks, [&](std::string_view network) { return id.starts_with(network); });
}

template <class T> T Setting(const environment::Environment& env, const char* path, T usual) {
    return Data::Opt<T>(env.StartupInfo(), path, usual);
}

void CheckDepth(const data::Value& tree) {
    if (!CanBeStored(tree)) throw data::DataError("Too many containers inside each other");
}

// Objects and other values that JSON doesn't know would keep the whole tree from being stored and sent, so they are taken
// out. Answers one of them, as "pond.frogs (garden.Frogs)", or none. An enumeration becomes its number.
std::string TakeOutUnknown(const data::Value& tree) {
    data::Descent level;
    std::string found;
    auto check = [&](const auto& key, const data::Value& value, auto replace) {
        using enum data::ValueKind;
        switch (value.Kind()) {
        case Dictionary:
        case List:
            if (auto below = TakeOutUnknown(value); !below.empty()) found = Format("{0}.{1}", key, below);
            break;
        case Enumeration: replace(std::int32_t(value.Signed())); break;
        case Decimal:
        case Character:
        case Date:
        case Object:
            found = Format("{0} ({1})", key, value.GetType().FullName);
            replace(nullptr);
            break;
        default: break;
        }
    };
    if (auto entries = tree.AsDictionary())
        for (auto [key, value] : entries)
            check(key, value, [&](const data::Value& now) {
                if (now.IsNull())
                    entries.Remove(std::string(key));
                else
                    entries.Set(key, now);
            });
    if (auto elements = tree.AsList())
        for (std::size_t i = 0; i < elements.Count(); i++)
            check(i, elements[i], [&](const data::Value& now) { elements.Set(i, now); });
    return found;
}

// The server's own part of an answer, or none.
data::Dictionary ParamsOf(const data::Dictionary& answer) { return Data::Opt<data::Dictionary>(answer, "params"); }
bool IsSuccess(const data::Dictionary& answer) { return Data::Opt<bool>(answer, "success"); }

// The game may hold the root of the tree, so what is in it changes, and not the root.
void Replace(const data::Dictionary& tree, const data::Dictionary& contents) {
    tree.Clear();
    Data::AddAll(tree, Data::Clone(contents));
}

// The last tree that both sides knew, as far as can be told: what was sent and also stands in the server's tree counts as
// known. Most of a whole tree is older than its upload, and the answer to another upload may have been lost.
data::Dictionary CommonOf(const data::Dictionary& known, const data::Dictionary& sent, const data::Dictionary& stored) {
    data::Dictionary common = data::Dictionary::New();
    for (auto [key, value] : known)
        if (sent.Has(key) || stored.Has(key)) common.Set(key, value);
    for (auto [key, value] : sent) {
        const data::Value* there = stored.Find(key);
        if (!there) continue;
        if (value.IsDictionary() && there->IsDictionary()) {
            const data::Value* before = known.Find(key);
            auto inside = before && before->IsDictionary() ? before->AsDictionary() : data::Dictionary::New();
            common.Set(key, CommonOf(inside, value.AsDictionary(), there->AsDictionary()));
        } else if (!Data::GetDelta(Data::Obj("it", value), Data::Obj("it", *there)).Count()) {
            common.Set(key, value);
        }
    }
    return common;
}

data::Value At(const data::Dictionary& tree, const char* key) {
    const data::Value* value = tree ? tree.Find(key) : nullptr;
    return value ? *value : data::Value();
}
}

AbstractStateManager::AbstractStateManager(connection::Connection& connection, system::SystemServices& sys,
                                           environment::Environment& env, persist::DeviceOnlyPersistence& persistence)
    : _conn(connection), _sys(sys), _pers(persistence), _env(env),
      _saveOnBackgroundOnly(Setting(env, "sm.saveOnBackgroundOnly", false)),
      _allowSendFullUpdate(Setting(env, "sm.allowSendFullUpdate", true)),
      _updateDelay(Setting(env, "sm.update", UPDATE_DELAY)), _exponentialBackOff(sys) {}

void AbstractStateManager::Init() {
    _sys.OnForeground.Register(this, [this] { _exponentialBackOff.Reset(); });
    _sys.registerGSEventHandler(GSEvent::NETWORK_AVAILABLE, this, [this](const system::GSEventArgs&) {
        _exponentialBackOff.Reset();
        if (_serverErrorRetryTimer) TryAgain();
    });
    _sys.OnBackground.Register(this, [this] {
        if (PersistenceFlush(true)) ScheduleRequest(-1);
    });
    _baseState = std::make_unique<BaseState>(_pers);
    _localState = std::make_unique<LocalState>(_pers, *_baseState);
    _serverUpdateState = std::make_unique<ServerUpdateState>(_pers);
    RecoverUpload();
    _handle = _pers.Register(*this);
    // The server refuses an id that can't be one, for ever.
    auto isWrong = [](auto& id) { return id && !IsOfNetwork(*id); };
    if (isWrong(_localState->SocialId())) _localState->SetSocialId(std::nullopt);
    if (isWrong(_serverUpdateState->Sender())) _serverUpdateState->SetSender(std::nullopt);
    if (_localState->State()) return;

    // The player begins anew. What is left of another state must go too, or it would be sent as a change of this one.
    _baseState->SetState(data::Dictionary::New());
    _baseState->SetServerIsSocialConnected(false);
    _serverUpdateState->SetStateDataSending(nullptr);
    _stateRecoveryCheckCompleted = false;
    InitState();
}

void AbstractStateManager::RecoverUpload() {
    const data::Value& sent = _serverUpdateState->StateDataSending();
    int known = _baseState->Edition(), edition = _serverUpdateState->Edition();
    if (edition == known) return;
    if (edition == known + 1 && HasChanges(sent) && _localState->State()) {
        // The tree's file is older than the upload, so it may lack what the server has by now.
        data::Value tree = sent.IsList() ? Data::ApplyDelta(_baseState->State(), sent.AsList()) : Data::Clone(sent);
        _localState->SetState(tree.AsDictionary());
        _baseState->SetEdition(edition);
    } else {
        // An upload that was made from another tree has had its answer. No edition comes twice, and the tree's file has to
        // tell this one before the next upload leaves.
        _serverUpdateState->SetStateDataSending(nullptr);
        _baseState->SetEdition(std::max(known, edition) + 1);
        _localState->SetDirty();
    }
}

void AbstractStateManager::InitState() {
    auto given = Data::Opt<data::Dictionary>(_env.StartupInfo(), "state0");
    _localState->SetState(given ? Data::Clone(given) : data::Dictionary::New());
}

// The records.

data::Dictionary AbstractStateManager::persist(const std::string&) {
    _isCheckStored = _stateRecoveryCheckCompleted;
    return Data::Obj("srcv", _isCheckStored);
}

void AbstractStateManager::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    _migrating = data::TryConvert<bool>(At(blob, "mig")).value_or(false);
    switch (storedVersion) {
    case 0: return RecoverLegacy(blob);
    case 1: return RecoverSingleRecord(blob);
    case 2: _stateRecoveryCheckCompleted = true; return;
    default:
        _stateRecoveryCheckCompleted = Data::Opt<bool>(blob, "srcv");
        _isCheckStored = _stateRecoveryCheckCompleted;
    }
}

void AbstractStateManager::RecoverLegacy(const data::Dictionary& blob) {
    _logger.Error("Recover data from persistent using recover0 (using this method may cause inconsistencies)");
    _localState->SetState(Data::Opt<data::Dictionary>(blob, "s.u", data::Dictionary::New()));
    _baseState->SetState(Data::Opt<data::Dictionary>(blob, "bs.u", data::Dictionary::New()));
    auto networkId = Data::GetProperty<std::string>(blob, "social.networkId");
    _localState->SetSocialId(networkId ? std::optional("fb" + *networkId) : std::nullopt);
    _localState->SetStateVersion(std::nullopt);
    _serverUpdateState->SetSendFullUpdate(true);
    _migrating = true;
    PersistenceFlush(true);
}

void AbstractStateManager::RecoverSingleRecord(const data::Dictionary& blob) {
    _localState->SetState(Data::Opt<data::Dictionary>(blob, "s"));
    _localState->SetSocialId(Data::GetProperty<std::string>(blob, "sid"));
    _localState->SetStateVersion(Data::GetProperty<std::string>(blob, "sv"));
    _baseState->SetState(Data::Opt<data::Dictionary>(blob, "bs", data::Dictionary::New()));
    _baseState->SetServerIsSocialConnected(Data::Opt<bool>(blob, "ssc"));
    _serverUpdateState->SetSendFullUpdate(Data::Opt<bool>(blob, "sfu"));
    _serverUpdateState->SetStateDataSending(At(blob, "sds"));
    _serverUpdateState->SetEdition(_baseState->Edition());
    _serverUpdateState->SetRequestCounter(Data::Opt<int>(blob, "req"));
    PersistenceFlush(true);
}

bool AbstractStateManager::PersistenceFlush(bool force) {
    if (_saveOnBackgroundOnly && !force) return true;
    engine::Ref<AbstractStateManager> self(this);
    if (_localState->IsDirty() || _baseState->IsDirty()) _pers.Flush(_localState.get());
    if (self && _baseState->IsDirty()) _pers.Flush(_baseState.get());
    if (self && _serverUpdateState->IsDirty()) _pers.Flush(_serverUpdateState.get());
    if (self && _isCheckStored != _stateRecoveryCheckCompleted) _pers.Flush(this);
    return bool(self);
}

bool AbstractStateManager::Commit() {
    engine::Ref<AbstractStateManager> self(this);
    _pers.Commit();
    return bool(self);
}

// What the game asks for.

data::Dictionary AbstractStateManager::UserState() const {
    if (!_localState->State()) throw APIError("state object has not been create yet");
    return _localState->State();
}

void AbstractStateManager::Refuse(const char* operation) { throw APIError(Format("Unsupported API: {0}", operation)); }

void AbstractStateManager::Update() {
    auto refused = TakeOutUnknown(_localState->State());
    _localState->SetDirty();
    InternalUpdate();
    if (!refused.empty()) throw data::DataError("The state can't hold " + refused);
}

void AbstractStateManager::SetSocialId(const std::optional<std::string>& id) {
    const auto& now = _localState->SocialId();
    if (id == now) return;
    if (_baseState->ServerIsSocialConnected() && !now)
        throw APIError(Format("Cannot change social id without a successful disconnect from server new={0}", *id));
    if (now && id)
        throw APIError(Format("Cannot change social id without disconnecting first old={0} new={1}", *now, *id));
    if (id && !IsOfNetwork(*id)) throw APIError(Format("Invalid socialId {0}", *id));
    _localState->SetSocialId(id);
    if (PersistenceFlush(true)) InternalUpdate();
}

void AbstractStateManager::SetStateToBaseState() {
    if (_processing) throw APIError("state can't be reset to base during a server request");
    if (auto cancel = std::exchange(_timer, nullptr)) cancel();
    Replace(_localState->State(), _baseState->State());
    _localState->SetDirty();
    _serverUpdateState->SetStateDataSending(nullptr);
}

// The start. A player who is new on this device may have a state on the server.

void AbstractStateManager::OnStartup() {
    _sys.DelayedExecution(this, 1, [this] { ScheduleServerRequestIfNecessary(); });
}

void AbstractStateManager::ScheduleServerRequestIfNecessary() {
    _isStarting = false;
    if (_processing) return;
    // An upload that is due must not get lost.
    if (_timer) _updateDuringStateRecovery = true;
    ResetTimeouts();
    if (!RequestRecovery()) ScheduleStateUpdateIfNecessary();
}

bool AbstractStateManager::RequestRecovery() {
    bool isInStep = _localState->StateVersion() && _baseState->ServerIsSocialConnected() == IsSocialConnected();
    if (isInStep) _stateRecoveryCheckCompleted = true;
    if (_stateRecoveryCheckCompleted) return false;
    _conn.post(
        "srcv", data::Dictionary::New(), this, [this](const data::Dictionary& answer) { OnStateRecovered(answer); }, 0,
        false, false);
    return true;
}

void AbstractStateManager::OnStateRecovered(const data::Dictionary& answer) {
    ResetTimeouts();
    _processing = false;
    data::Dictionary params = ParamsOf(answer);
    bool isCounted = IsSuccess(answer) && (!params || (params.Has("s") && !params.Has("e")));
    engine::Ref<AbstractStateManager> self(this);
    if (isCounted) {
        _stateRecoveryCheckCompleted = true;
        if (!PersistenceFlush(true)) return;
        auto stored = At(params, "u").AsDictionary();
        if (stored) OnRecovered.Invoke({.IsSocialConnected = IsSocialConnected(), .RecoveredState = stored});
        if (!self) return;
        ScheduleServerRequestIfNecessary();
    } else {
        Retry(answer, &AbstractStateManager::ScheduleServerRequestIfNecessary);
    }
    // In the background the records may have been written just now, and whoever hears of that may end the SDK.
    if (!self) return;
    OnSRCVInternal.Invoke({.IsSocialConnected = _baseState->ServerIsSocialConnected()});
}

// Bootstraps.

data::Dictionary AbstractStateManager::BeginBootstrap() {
    DisableStateRecovery();
    if (!PersistenceFlush(true) || !Commit()) return {};
    // With a version, the server tells what has become of it. The player's changes follow with the first upload, since only
    // what was sent may count as received. An upload that has no answer yet is sent once more.
    bool isKnown = _localState->StateVersion() || !_serverUpdateState->StateDataSending().IsNull();
    if (!isKnown) EvaluateStateDataSending();
    if (Data::GetDelta(_baseState->State(), _localState->State()).Count()) _updateDuringStateRecovery = true;
    data::Dictionary params = CreateReqParams();
    return PersistenceFlush(true) && Commit() ? params : nullptr;
}

void AbstractStateManager::EndBootstrap(const data::Dictionary& params) {
    engine::Ref<AbstractStateManager> self(this);
    ProcessResponse(params);
    if (self) PersistenceFlush(true);
}

void AbstractStateManager::BeginWith(const std::optional<std::string>& version, const data::Dictionary& tree) {
    if (tree) Replace(_localState->State(), tree);
    _localState->SetStateVersion(version);
    if (version) _baseState->SetState(Data::Clone(_localState->State()));
}

// Uploads.

void AbstractStateManager::ResetTimeouts() {
    if (auto cancel = std::exchange(_timer, nullptr)) cancel();
    if (auto cancel = std::exchange(_serverErrorRetryTimer, nullptr)) cancel();
}

void AbstractStateManager::ScheduleRequest(int delay) {
    if (!PersistenceFlush(false)) return;
    if (!_stateRecoveryCheckCompleted || _isStarting) {
        _updateDuringStateRecovery = true;
        return _logger.Debug("ScheduleRequest({0}): update will be reschedule after SRCV request", delay);
    }
    if (_processing) {
        _requested = true;
        return _logger.Debug("ScheduleRequest({0}): already processing, ignoring", delay);
    }
    if (delay < 0) {
        _logger.Debug("ScheduleRequest({0}): running immediately", delay);
        _postImmediately = true;
        if (auto cancel = std::exchange(_timer, nullptr)) cancel();
        return OnRequestTimer();
    }
    std::int64_t now = _sys.RuntimeInMilliseconds();
    if (_timer && now + delay >= _requestScheduledAt)
        return _logger.Debug("ScheduleRequest({0}): already scheduled (due in {1}ms)", delay,
                             _requestScheduledAt - now);
    _logger.Debug("ScheduleRequest({0}): scheduling", delay);
    _requestScheduledAt = now + delay;
    if (_timer) _timer();
    _timer = _sys.DelayedExecution(this, delay, [this] { OnRequestTimer(); });
}

void AbstractStateManager::OnRequestTimer() {
    _timer = nullptr;
    _processing = true;
    // The tree reaches the device before the change that is made from it. Otherwise a kill could leave a change that the
    // tree doesn't have.
    if (!PersistenceFlush(true) || !Commit()) return;
    try {
        _requested = !EvaluateStateDataSending();
        SendRequest();
    } catch (const InconsistentStateException&) {
        _processing = false;
        _serverUpdateState->SetSendFullUpdate(true);
        _serverUpdateState->SetStateDataSending(nullptr);
        ResetTimeouts();
        InternalUpdate();
    }
}

bool AbstractStateManager::EvaluateStateDataSending() {
    bool isFull = _serverUpdateState->SendFullUpdate();
    bool isNew = _serverUpdateState->StateDataSending().IsNull();
    if (isNew) {
        bool hasVersion = bool(_localState->StateVersion());
        if (!isFull && !hasVersion)
            _logger.Error("EvaluateStateDataSending - Inconsistent state was detected, state will be restored");
        // Copies, because the game goes on changing the tree.
        if (!isFull && hasVersion)
            _serverUpdateState->SetStateDataSending(
                Data::Clone(Data::GetDelta(_baseState->State(), _localState->State())));
        else
            _serverUpdateState->SetStateDataSending(Data::Clone(_localState->State()));
        _serverUpdateState->SetSender(_localState->SocialId());
        if (HasChanges(_serverUpdateState->StateDataSending())) {
            _baseState->SetEdition(_baseState->Edition() + 1);
            _serverUpdateState->SetEdition(_baseState->Edition());
        }
    }
    _serverUpdateState->SetSendFullUpdate(false);
    return isNew;
}

void AbstractStateManager::SendRequest() {
    data::Dictionary params = CreateReqParams();
    if (_migrating) params.Set("m", 1);
    int requestId = _serverUpdateState->RequestCounter() + 1;
    _serverUpdateState->SetRequestCounter(requestId);
    _localState->CleanSocialIdDirtyState();
    // On a full disk the store stops at the tree, and begins behind it the next time.
    if (!PersistenceFlush(true) || !Commit() || !Commit()) return;
    if (_logger.IsDebugEnabled())
        _logger.Debug("SendRequest({0}): u={1}", requestId, GetUpdateType(_serverUpdateState->StateDataSending()));
    _conn.post(
        GetProtocolName(), params, this,
        [this, requestId](const data::Dictionary& answer) { OnResponse(requestId, answer); }, REQ_TIMEOUT,
        std::exchange(_postImmediately, false), false);
}

std::string AbstractStateManager::GetUpdateType(const data::Value& update) {
    if (update.IsDictionary()) return "full";
    auto delta = update.AsList();
    if (!delta) return "null";
    return delta.Count() <= 2 ? log::Discreet(delta) : Format("delta({0})", delta.Count());
}

// Waits before the next attempt, longer each time.
void AbstractStateManager::Retry(const data::Dictionary& answer, void (AbstractStateManager::*attempt)()) {
    int delay = _exponentialBackOff.NextBackOff();
    _logger.Debug("Retrying in {0}ms: {1}", delay, Data::Opt<std::string>(answer, "error", "undefined"));
    _nextAttempt = attempt;
    _serverErrorRetryTimer = _sys.DelayedExecution(this, delay, [this] { TryAgain(); });
}

void AbstractStateManager::TryAgain() {
    std::exchange(_serverErrorRetryTimer, nullptr)();
    (this->*_nextAttempt)();
}

void AbstractStateManager::RetryUpdate() {
    _processing = false;
    InternalUpdate();
}

void AbstractStateManager::OnResponse(int requestId, const data::Dictionary& answer) {
    if (requestId != _serverUpdateState->RequestCounter()) return;
    ResetTimeouts();
    data::Dictionary params = ParamsOf(answer);
    if (params && params.Has("e")) {
        _processing = false;
        // Whoever has signed out may no longer write to that account. What was under way goes on without it, or nothing
        // would ever be sent again.
        if (_serverUpdateState->Sender() && !_localState->SocialId()) {
            _serverUpdateState->SetStateDataSending(nullptr);
            engine::Ref<AbstractStateManager> self(this);
            InternalUpdate();
            if (!self) return;
        }
        return OnStateException.Invoke({data::TryConvert<int>(At(params, "e")).value_or(0),
                                        data::TryConvert<std::string>(At(params, "m")).value_or("")});
    }
    bool isCounted = IsSuccess(answer) && (!params || params.Has("s"));
    if (!isCounted) return Retry(answer, &AbstractStateManager::RetryUpdate);
    ProcessResponse(params);
}

// A whole tree comes to a device that doesn't know the present one. What the player has done here meanwhile would be lost,
// so the game is asked. A player who has just signed in, or has left, gets the server's tree in any case.
bool AbstractStateManager::KeepsOwnTree(const data::Dictionary& params) {
    auto stored = At(params, "u").AsDictionary();
    bool isSent = !_serverUpdateState->StateDataSending().IsNull();
    // See ProcessResponse: only then a whole tree with a version stands against nothing.
    bool isForgotten = _serverUpdateState->StateDataSending().IsDictionary() && _localState->StateVersion() &&
                       !_baseState->State().Count();
    bool isSamePlayer = (isForgotten || IsConnectedIn(params) == _baseState->ServerIsSocialConnected()) &&
                        (!isSent || _serverUpdateState->Sender() == _localState->SocialId());
    if (!stored || !CanBeStored(stored) || !isSamePlayer) return false;
    data::Dictionary common = _baseState->State();
    // Whether these changes had arrived before, and only the answer was lost. Not every server says so.
    auto hasArrived = data::TryConvert<bool>(At(params, "had"));
    const data::Value& sent = _serverUpdateState->StateDataSending();
    if (isSent && (hasArrived.value_or(true) || sent.IsDictionary())) {
        auto known = (sent.IsList() ? Data::ApplyDelta(common, sent.AsList()) : sent).AsDictionary();
        common = hasArrived.value_or(false) ? known : CommonOf(common, known, stored);
    }
    if (!Data::GetDelta(common, _localState->State()).Count()) return false;
    // Nobody else has changed anything. If the server lacks what it has had, another device has taken it back.
    if (!Data::GetDelta(common, stored).Count()) return true;
    StateBranchArgs branch{_localState->State(), stored, common};
    OnBranch.Invoke(branch);
    return branch.KeepsOwn;
}

// All changes are made first. Then those who wait for them are told.
void AbstractStateManager::ProcessResponse(const data::Dictionary& params) {
    engine::Ref<AbstractStateManager> self(this);
    bool keepsOwn = KeepsOwnTree(params);
    if (!self) return;
    _processing = false;
    bool wasWhole = _serverUpdateState->StateDataSending().IsDictionary();
    Outcome outcome;
    // Without a version the server asks for the whole tree. Another device may come before that, and then the game still has
    // to be asked about what was under way.
    outcome.isAskedForAll = !params || !params.Has("v");
    if (outcome.isAskedForAll && _allowSendFullUpdate) {
        _serverUpdateState->SetStateDataSending(nullptr);
        _localState->SetDirty();
    } else {
        AdvanceBaseState();
    }
    if (data::List keys = ApplyUpdate(At(params, "u"), keepsOwn)) {
        outcome.isChanged = true;
        outcome.keysModified = keys;
    }
    if (outcome.isAskedForAll)
        outcome.isScheduled = _allowSendFullUpdate;
    else
        outcome.isScheduled = TakeVersion(params);
    if (outcome.isAskedForAll && _allowSendFullUpdate) _serverUpdateState->SetSendFullUpdate(true);

    outcome.wasConnected = _baseState->ServerIsSocialConnected();
    outcome.isConnected = IsConnectedIn(params);
    if (outcome.isConnected != outcome.wasConnected) _baseState->SetServerIsSocialConnected(outcome.isConnected);
    // The server has lost the player. Another device may bring an older tree first, and then the game has to be asked.
    bool isLost = outcome.isAskedForAll && outcome.wasConnected && !outcome.isConnected && _localState->SocialId();
    if (isLost) _baseState->SetState(data::Dictionary::New());
    if (!PersistenceFlush(false)) return;

    bool isResent = ShouldResendStateUpdate();
    if (isResent) _logger.Debug("Resending update");
    bool hasMore = (_requested || keepsOwn) && !outcome.isAskedForAll;
    _fruitlessUploads = wasWhole && _serverUpdateState->SendFullUpdate() ? _fruitlessUploads + 1 : 0;
    if (_fruitlessUploads > 1) {
        // It would go on like this without end.
        _processing = true;
        Retry(Data::Obj("error", "The whole tree has led to nothing"), &AbstractStateManager::RetryUpdate);
    } else {
        if (!_fruitlessUploads) _exponentialBackOff.Reset();
        if (outcome.isScheduled || isResent || hasMore || _serverUpdateState->SendFullUpdate()) InternalUpdate();
    }
    if (self) Tell(outcome);
}

bool AbstractStateManager::IsConnectedIn(const data::Dictionary& params) const {
    // What isn't readable counts as missing.
    return data::TryConvert<bool>(At(params, "sc")).value_or(false);
}

// Takes over the version of an answer, and answers whether it is a new one, which the server wants to have confirmed.
bool AbstractStateManager::TakeVersion(const data::Dictionary& params) {
    auto version = data::TryConvert<std::string>(At(params, "v"));
    if (!version)
        _logger.Error("ProcessResponse - Version retrieved from server was null. Request response params: {0}",
                      log::Discreet(params));
    if (version == _localState->StateVersion()) return false;
    _localState->SetStateVersion(version);
    return true;
}

// Each of those who are told may end the SDK.
void AbstractStateManager::Tell(const Outcome& outcome) {
    engine::Ref<AbstractStateManager> self(this);
    bool isSwitched = outcome.isConnected != outcome.wasConnected;
    if (isSwitched) (outcome.isConnected ? OnSocialConnect : OnSocialDisconnect).Invoke();
    StateEventArgs args{.IsSocialConnected = outcome.isConnected};
    StateEventArgs changed{.IsSocialConnected = outcome.isConnected, .KeysModified = outcome.keysModified};
    if (self && (outcome.isChanged || isSwitched)) OnChange.Invoke(changed);
    if (self && !outcome.isScheduled) OnChangeInternal.Invoke(args);
    if (self && outcome.isAskedForAll) OnFullUpdateRequested.Invoke(args);
}

// The server knows now what was under way.
void AbstractStateManager::AdvanceBaseState() {
    const data::Value& sent = _serverUpdateState->StateDataSending();
    if (sent.IsDictionary()) {
        _baseState->SetState(sent.AsDictionary());
    } else if (sent.IsList() && sent.AsList().Count()) {
        Data::ApplyDeltaInPlace(_baseState->State(), sent.AsList());
        _baseState->SetDirty();
    }
    _serverUpdateState->SetArrived();
}

// Answers the paths that have changed, or none if there was nothing to change.
data::List AbstractStateManager::ApplyUpdate(const data::Value& update, bool keepsOwn) {
    if (update.IsNull() || (update.IsList() && !update.AsList().Count())) return nullptr;
    try {
        data::List keys = Data::GetKeys(update);
        const data::Dictionary& local = _localState->State();
        if (auto tree = update.AsDictionary()) {
            CheckDepth(tree);
            _baseState->SetState(Data::Clone(tree));
            // The next upload makes the server's tree like this one.
            if (keepsOwn) return nullptr;
            Replace(local, tree);
        } else {
            data::List delta = Data::Clone(update).AsList();
            // A list with a wrong entry would be applied by half, so it is tried on copies first.
            data::Value base = Data::ApplyDelta(_baseState->State(), delta);
            CheckDepth(base);
            CheckDepth(Data::ApplyDelta(local, delta));
            Data::ApplyDeltaInPlace(local, Data::Clone(delta));
            _baseState->SetState(base.AsDictionary());
        }
        _localState->SetDirty();
        return keys;
    } catch (const Error& error) {
        _logger.Error("The server's changes can't be applied: {0}", error.Message());
        _serverUpdateState->SetSendFullUpdate(true);
        return nullptr;
    }
}
}

/*
 * Holds the player's state tree, lets the game change it by named operations and brings the
 * changes to the server. _state is the newest tree, and _baseState is the one that the open
 * operations started from; _currentVersion minus _baseVersion equals _syncOpCount. SyncOp puts a
 * changed clone in the place of _state instead of altering it. One request at a time is scheduled
 * or under way, and _sent remembers what an upload carried. Init must come before operations,
 * since it sets _handle and _state. Listeners may destroy the manager, so methods that go on
 * afterwards check a Ref to it.
 */
#include "gs/state/default_state_manager.h"
#include "engine/base/log.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/state_records.h"

namespace gs::state {

using data::Data;
using data::Format;

namespace {

const di::Register<DefaultStateManager, environment::Environment, system::SystemServices, persist::Persistence,
                   connection::Connection>
    registered("gs.state.DefaultStateManager");

// Milliseconds.
constexpr std::int64_t SoonestRequest = 5;

bool IsSuccess(const data::Dictionary& answer) { return Data::Opt<bool>(answer, "success"); }

// Without a tree of the user no operation could be done any more.
void MakePlayable(const data::Dictionary& tree) { Data::GetOSD<data::Dictionary>(tree, "u", data::Dictionary::New()); }

// What the server says of the social network. A value of another type says nothing.
template <class T> T Told(const data::Dictionary& tree, const char* path) {
    return Data::Has<T>(tree, path) ? Data::Get<T>(tree, path) : T();
}

// Whether the server has said what it keeps of the player, even if that is nothing. Anything else may not lead to an upload,
// which would take its place.
bool TellsWhatIsKept(const data::Dictionary& answer) {
    const data::Value* params = IsSuccess(answer) ? answer.Find("params") : nullptr;
    auto told = params ? params->AsDictionary() : nullptr;
    if (!told) return false;
    const data::Value *stored = told.Find("u"), *isDone = told.Find("s");
    bool isRefused = isDone && isDone->Is<bool>() && !isDone->As<bool>();
    // A missing or null "u" means that nothing is kept. A "u" that isn't a dictionary, or can't be
    // stored, makes the answer unusable, and the request is tried again later.
    return !isRefused && (!stored || stored->IsNull() || (stored->IsDictionary() && CanBeStored(*stored)));
}
}

DefaultStateManager::DefaultStateManager(environment::Environment& env, system::SystemServices& sys,
                                         persist::Persistence& persistence, connection::Connection& connection)
    : _env(env), _sys(sys), _persistence(persistence), _conn(connection), _opFactory("syncOp", env, true),
      _exponentialBackOff(sys) {
    _opFactory.AddFactory("UpdateCurrencyOp", Data::Obj("class", "gs.currency.UpdateCurrencyOp"));
    _opFactory.AddFactory("UpdateQuestsOp", Data::Obj("class", "gs.quest.UpdateQuestsOp"));
}

void DefaultStateManager::Init() {
    // Only later delays get shorter by this; a _nextAllowedRetry that is already set still holds.
    _sys.OnForeground.Register(this, [this] { _exponentialBackOff.Reset(); });
    _handle = _persistence.Register(*this);
    // Register has run recover by now if there was a readable record, so an empty _state means a
    // first start or a lost record.
    if (!_state) InitState();
}

void DefaultStateManager::InitState() {
    auto given = Data::Opt<data::Dictionary>(_env.StartupInfo(), "state0");
    // A record that can't be read may have left its versions.
    BeginWith(0, Data::Obj("u", given ? Data::Clone(given) : data::Dictionary::New()));
    _handle->Persist();
}

void DefaultStateManager::BeginWith(int version, const data::Dictionary& tree) {
    _baseVersion = version;
    _currentVersion = version;
    _state = tree;
    _baseState = nullptr;
    _syncOpCount = 0;
}

void DefaultStateManager::InternalInit(int version, const data::Dictionary& tree) {
    MakePlayable(tree);
    BeginWith(version, tree);
    OnChange.Invoke({.IsSocialConnected = IsSocialConnected()});
}

// The record on the device.

data::Dictionary DefaultStateManager::persist(const std::string&) {
    // Neither a pending async operation nor _sendFullState is written, so a restart forgets both.
    return Data::Obj("bv", _baseVersion, "bs", _baseState, "v", _currentVersion, "s", _state, "oc", _syncOpCount,
                     "srcv", _stateRecoveryCheckCompleted);
}

void DefaultStateManager::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    // An older version kept the operations themselves.
    _syncOpCount = storedVersion ? Data::Get<int>(blob, "oc") : int(Data::Get<data::List>(blob, "oj").Count());
    _baseVersion = Data::Get<int>(blob, "bv");
    _baseState = Data::Opt<data::Dictionary>(blob, "bs");
    _currentVersion = Data::Get<int>(blob, "v");
    auto state = Data::Get<data::Dictionary>(blob, "s");
    MakePlayable(state);
    _baseVersion = std::min(_baseVersion, _currentVersion);
    if (_baseVersion == _currentVersion) _baseState = nullptr;
    // Counts that don't fit would make VerifyIntegrity throw, and open operations without
    // _baseState leave no tree to build a delta from. Such a record goes on as if nothing were
    // open: "bv" 5, "v" 8 and "oc" 2 differ by 3, not 2, so the base becomes 8 and the count 0.
    if (_currentVersion - _baseVersion != _syncOpCount || (_syncOpCount && !_baseState)) {
        _syncOpCount = 0;
        _baseVersion = _currentVersion;
        _baseState = nullptr;
    }
    _stateRecoveryCheckCompleted = Data::Opt<bool>(blob, "srcv");
    // Set last, because Init takes an empty _state as a sign that nothing was recovered.
    _state = state;
}

bool DefaultStateManager::Commit() {
    engine::Ref<DefaultStateManager> self(this);
    _handle->Persist();
    if (self) _persistence.Commit();
    return bool(self);
}

// What the game asks for.

void DefaultStateManager::ValidateReentrancy() const {
    // State() asks this too, so an operation can't read the state through the manager and has to
    // work on the tree it is given.
    if (_executingSyncOp) throw APIError("GS API is not reentrant");
}

void DefaultStateManager::VerifyIntegrity() const {
    int difference = _currentVersion - _baseVersion;
    if (difference < 0) throw Error("versionDifference < 0");
    if (difference == 0 && _baseState) throw Error("versionDifference == 0 && baseState != null");
    if (difference != _syncOpCount) throw Error("versionDifference != syncOpCount");
}

data::Dictionary DefaultStateManager::State() const {
    ValidateReentrancy();
    return _state;
}
data::Dictionary DefaultStateManager::UserState() const { return Data::Opt<data::Dictionary>(State(), "u"); }
bool DefaultStateManager::IsSocialConnected() const { return Told<bool>(State(), "social.connected"); }
std::string DefaultStateManager::SocialNetwork() const { return Told<std::string>(State(), "social.network"); }
std::string DefaultStateManager::SocialNetworkId() const { return Told<std::string>(State(), "social.networkId"); }

std::optional<std::string> DefaultStateManager::SocialId() const {
    std::string network = SocialNetwork();
    if (!IsSocialConnected() || network.empty()) return {};
    // "facebook" with the id 42 gives "fb42"; another network keeps its full name as the prefix.
    return (network == "facebook" ? "fb" : network) + SocialNetworkId();
}

void DefaultStateManager::Update() { throw APIError(Format("Unsupported API: {0}", "Update()")); }
void DefaultStateManager::SetSocialId(const std::optional<std::string>&) {
    throw APIError(Format("Unsupported API: {0}", "set SocialId()"));
}

void DefaultStateManager::SyncOp(const std::string& name, const data::Dictionary& parameters) {
    ValidateReentrancy();
    VerifyIntegrity();
    // The operation runs on clones, so if it throws, neither the state nor the counts have
    // changed.
    data::Dictionary changed = ExecuteSyncOp(name, parameters ? Data::Clone(parameters) : data::Dictionary::New());
    // Only the first open operation sets the base; later ones keep it. Two operations from version
    // 7 leave base 7, current 9 and count 2, with _baseState as the tree at 7.
    if (!_syncOpCount) _baseState = _state;
    _state = changed;
    _syncOpCount++;
    _currentVersion++;
    // In the background the record is written at once, and whoever hears of that may end the SDK.
    engine::Ref<DefaultStateManager> self(this);
    _handle->Persist();
    if (self) ScheduleServerRequestIfNecessary();
}

data::Dictionary DefaultStateManager::ExecuteSyncOp(const std::string& name, const data::Dictionary& parameters) {
    // Clears the flag when the scope is left, by an exception too; otherwise one failed operation
    // would make later calls throw as reentrant.
    struct Executing {
        explicit Executing(bool& flag) : flag(flag) { flag = true; }
        ~Executing() { flag = false; }
        bool& flag;
    };
    data::Dictionary changed = Data::Clone(_state);
    try {
        auto operation = _opFactory.Instantiate(name);
        OpServices services;
        Executing executing(_executingSyncOp);
        operation->execute(Data::Get<data::Dictionary>(changed, "u"), parameters, services);
        CheckStorable(changed);
    } catch (...) {
        _logger.Error("Executing syncOp {0}: p={1}", name, log::Discreet(parameters), std::current_exception());
        throw;
    }
    return changed;
}

void DefaultStateManager::AsyncOp(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner,
                                  engine::Callback<void(bool success)> callback) {
    ValidateReentrancy();
    VerifyIntegrity();
    if (_pendingAsyncOp)
        throw APIError(
            Format("AsyncOp({0}) called while waiting for previous AsyncOp({1})", name, _pendingAsyncOp->name));
    _pendingAsyncOp = std::make_shared<Order>(Order{name, data ? Data::Clone(data) : data, owner, std::move(callback)});
    ScheduleServerRequestIfNecessary();
}

// Requests.

void DefaultStateManager::ScheduleServerRequestIfNecessary() {
    if (_waitingForServerResponse || _pendingExecution) return;
    // At base version 0 the server is first asked what it keeps, and nothing is uploaded until it
    // has given a usable answer.
    auto needsRecovery = [this] { return _baseVersion <= 0 && !_stateRecoveryCheckCompleted; };
    if (!needsRecovery() && !_syncOpCount && !_pendingAsyncOp) return;
    // With a retry allowed at 12000 and a runtime of 10000 the delay is 2000; if that time has
    // passed, it is 5.
    std::int64_t delay = std::max(_nextAllowedRetry - _sys.RuntimeInMilliseconds(), SoonestRequest);
    _pendingExecution = _sys.DelayedExecution(this, int(delay), [this, needsRecovery] {
        _pendingExecution = nullptr;
        if (needsRecovery())
            SendStateRecovery();
        else
            UpdateServer();
    });
}

void DefaultStateManager::HoldBack() {
    _nextAllowedRetry = _sys.RuntimeInMilliseconds() + _exponentialBackOff.NextBackOff();
}

void DefaultStateManager::SendStateRecovery() {
    _waitingForServerResponse = true;
    _conn.post(
        "srcv", data::Dictionary::New(), this, [this](const data::Dictionary& answer) { OnRecoveryResponse(answer); },
        0, false, false);
}

void DefaultStateManager::OnRecoveryResponse(const data::Dictionary& answer) {
    _waitingForServerResponse = false;
    engine::Ref<DefaultStateManager> self(this);
    bool isReplaced = false;
    if (TellsWhatIsKept(answer)) {
        _exponentialBackOff.Reset();
        auto stored = Data::Opt<data::Dictionary>(answer, "params.u");
        if (stored) isReplaced = !IsDecidedByGame(stored);
        if (!self) return;
        // The next upload takes the place of what the server keeps, so the device goes on from that.
        if (isReplaced) {
            // Only "u" comes from the server; the other entries of the own tree stay. Version 0
            // makes the next upload carry the whole tree.
            data::Dictionary tree = Data::Clone(_state);
            tree.Set("u", Data::Clone(stored));
            BeginWith(0, tree);
        }
        _stateRecoveryCheckCompleted = true;
    } else {
        HoldBack();
    }
    _handle->Persist();
    if (self) ScheduleServerRequestIfNecessary();
    if (self && isReplaced) OnChange.Invoke({.IsSocialConnected = IsSocialConnected()});
    if (self) OnSRCVInternal.Invoke({});
}

// Tells the game what the server keeps, and answers whether it has changed the own tree then.
bool DefaultStateManager::IsDecidedByGame(const data::Dictionary& stored) {
    engine::Ref<DefaultStateManager> self(this);
    // The game decides by changing the state inside the listener: a SyncOp at version 0 makes it
    // 1, and the own tree is kept. With the version unchanged the server's tree wins. A destroyed
    // manager counts as decided, so the caller replaces nothing.
    int version = _currentVersion;
    engine::Guard("a listener of OnRecovered",
                  [&] { OnRecovered.Invoke({.IsSocialConnected = IsSocialConnected(), .RecoveredState = stored}); });
    return !self || _currentVersion != version;
}

void DefaultStateManager::UpdateServer() {
    if (!Commit()) return;
    _waitingForServerResponse = true;
    // Operations may go on while the request is under way. This tree and count tell
    // ProcessServerResponse which of them the answer covers.
    _sent = {_state, _syncOpCount, bool(_pendingAsyncOp)};
    _conn.post(
        "stu", CreateReqParams(), this, [this](const data::Dictionary& answer) { OnServerCallback(answer); }, 0, false,
        false);
}

data::Dictionary DefaultStateManager::CreateReqParams() const {
    data::Dictionary params = Data::Obj("v", _baseVersion);
    // At version 0 the server has no base to apply a delta to, so it gets a tree too: _baseState,
    // normally with "sd" beside it, or _state if nothing is open.
    if (_baseVersion == 0) params.Set("s", _baseState ? _baseState : _state);
    if (_syncOpCount) {
        if (_sendFullState)
            params.Set("s", _state);
        else
            params.Set("sd", Data::GetDelta(_baseState, _state));
        params.Set("sn", _syncOpCount);
    }
    if (_pendingAsyncOp) {
        params.Set("an", _pendingAsyncOp->name);
        if (_pendingAsyncOp->parameters) params.Set("ap", _pendingAsyncOp->parameters);
    }
    return params;
}

void DefaultStateManager::OnServerCallback(const data::Dictionary& answer) {
    _waitingForServerResponse = false;
    // An async operation ends with the answer to its request, even a failed one, and isn't sent
    // again. Sync operations that weren't accepted stay counted and go with the next upload.
    auto answered = _sent.hasAsyncOp ? std::exchange(_pendingAsyncOp, nullptr) : nullptr;
    Outcome outcome;
    try {
        outcome = ProcessServerResponse(answer);
    } catch (const Error&) {
        // Nothing has changed. The next upload takes the place of this one.
        HoldBack();
        _logger.Error("Exception while handling response {0}: {1}", log::Discreet(answer), ToString(),
                      std::current_exception());
    }
    _sent = {};
    engine::Ref<DefaultStateManager> self(this);
    if (outcome.isDone)
        Commit();
    else
        _handle->Persist();
    if (!self) return;
    // Comes before Tell, which reads _pendingExecution to learn whether another request follows.
    ScheduleServerRequestIfNecessary();
    Tell(outcome, answered);
}

DefaultStateManager::Outcome DefaultStateManager::ProcessServerResponse(const data::Dictionary& answer) {
    VerifyIntegrity();
    auto params = IsSuccess(answer) ? Data::Get<data::Dictionary>(answer, "params") : nullptr;
    if (!params || !Data::Opt<bool>(params, "s")) {
        HoldBack();
        if (params) _logger.Error("Server error p={0}, this={1}", log::Discreet(params), ToString());
        return {};
    }

    // An answer counts as a whole or not at all.
    data::Dictionary state = _state, baseState = _baseState;
    // If operations were added after sending, the sent tree is their new base; if not, none is
    // open and the base goes. An upload without operations leaves _baseState as it is.
    if (_sent.syncOpCount) baseState = _sent.syncOpCount < _syncOpCount ? _sent.state : nullptr;
    // The async operation has succeeded only if the answer carries "ad"; without it the callback
    // gets false, even if the sync operations were accepted.
    auto changes = _sent.hasAsyncOp ? Data::Opt<data::List>(params, "ad") : nullptr;
    Outcome outcome{.isDone = bool(changes), .isAskedForAll = Data::Opt<std::string>(params, "cmd") == "get"};
    if (changes) {
        outcome.keysModified = Data::GetKeys(changes);
        state = Data::ApplyDelta(state, changes).AsDictionary();
        if (!CanBeStored(state)) throw data::DataError("Too many containers inside each other");
        MakePlayable(state);
        // The server knows its own changes. What the player changes back later must not look as if nothing had happened.
        if (baseState) baseState = Data::ApplyDelta(baseState, changes).AsDictionary();
    }

    _state = state;
    _baseState = baseState;
    // Example: base 7, current 10 and count 3, of which 2 were sent along with an async operation
    // that succeeded. The base becomes 7 + 2 + 1 = 10, the current version 11 and the count 1, so
    // the difference fits again.
    _baseVersion += _sent.syncOpCount + outcome.isDone;
    _currentVersion += outcome.isDone;
    _syncOpCount -= _sent.syncOpCount;
    // A request for the full tree stays in force until an upload with sync operations has been
    // accepted, since CreateReqParams looks at the flag only for those.
    _sendFullState = outcome.isAskedForAll || (_sendFullState && !_sent.syncOpCount);
    _exponentialBackOff.Reset();
    return outcome;
}

// Each of those who are told may end the SDK.
void DefaultStateManager::Tell(const Outcome& outcome, std::shared_ptr<Order> answered) {
    bool isOver = !_pendingExecution;
    engine::Ref<DefaultStateManager> self(this);
    if (outcome.isAskedForAll) OnFullUpdateRequested.Invoke({.IsSocialConnected = IsSocialConnected()});
    if (self && outcome.keysModified.Count())
        OnChange.Invoke({.IsSocialConnected = IsSocialConnected(), .KeysModified = outcome.keysModified});
    // isDone requires that the request carried an async operation, so answered isn't null here.
    if (self && outcome.isDone && answered->name == "_sc") OnSocialConnect.Invoke();
    if (self && outcome.isDone && answered->name == "_sd") OnSocialDisconnect.Invoke();
    if (self && answered && answered->callback && answered->owner.Alive()) {
        try {
            answered->callback(outcome.isDone);
        } catch (...) {
            // The callback may have destroyed the manager, and _logger with it.
            if (self) _logger.Error("AsyncOp callback exception: op={0}", answered->name, std::current_exception());
        }
    }
    if (self && isOver) OnChangeInternal.Invoke({});
}

std::string DefaultStateManager::ToString() const {
    // The order must match the placeholders {0} to {10} below. The "server" version is the one
    // reached once the request is accepted: base 7 with 2 sent operations shows 9.
    const data::Value values[] = {_currentVersion,
                                  log::Discreet(_state),
                                  _baseVersion,
                                  log::Discreet(_baseState),
                                  _baseVersion + _sent.syncOpCount,
                                  log::Discreet(_sent.state),
                                  _syncOpCount,
                                  _pendingAsyncOp ? _pendingAsyncOp->name : "null",
                                  bool(_pendingExecution),
                                  _waitingForServerResponse,
                                  _executingSyncOp};
    return data::FormatValues(
        "[DefaultStateManager: current=({0},{1}), base=({2},{3}), server=({4},{5}), pendingSyncOps={6}, "
        "pendingAsyncOp={7}, pendingExecution={8}, waitingForResponse={9}, executingSyncOp={10}",
        values);
}
}

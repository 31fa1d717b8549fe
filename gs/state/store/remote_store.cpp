/*
 * Keeps a store in step with a server by sending differences. The bootstrap answer is kept twice,
 * as the live store and as the copy that the server is known to have. A change plans a flush,
 * which sends the delta between the two, and the answer moves the copy on or leads to another
 * attempt. Flushes, repeats, confirmations and signs of life share one timer, and the flags for
 * sending and planning decide who may set it.
 */
#include "gs/state/store/remote_store.h"
#include "engine/base/text.h"
#include "gs/core/connection/connection.h"
#include "gs/core/log/string_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"

namespace gs::store {

using data::Data;

namespace {

const di::Register<RemoteStore, environment::Environment, system::SystemServices, connection::Connection, debug::Debug>
    registered("gs.store.RemoteStore");

constexpr const char* KeyMap = "k";

std::string BuildRemoteKey(const environment::Environment& env) {
    auto id = Data::GetProperty<std::string>(env.StartupInfo(), "socialId");
    if (!id) throw APIError("Missing socialId in API descriptor");
    return *id;
}

std::optional<std::string> TextAt(const data::Dictionary& dictionary, std::string_view key) {
    const data::Value* value = dictionary.Find(key);
    return value && value->IsText() ? std::optional(std::string(value->Text())) : std::nullopt;
}

// A value of another type counts as none.
int Milliseconds(const data::Dictionary& answer, const char* key, int usual) {
    return Data::Has<int>(answer, key) ? Data::Get<int>(answer, key) : usual;
}

// The dictionary in which the last part of a dotted key stands, or could stand. None if a short name is in the way.
data::Dictionary Parent(const data::Dictionary& keyMap, const std::vector<std::string_view>& parts, bool write) {
    data::Dictionary parent = keyMap;
    // Stops before the last part: for "gs.quests" only "gs" is entered. A text on the way gives no
    // dictionary, which ends the loop.
    for (std::size_t i = 0; parent && i + 1 < parts.size(); i++) {
        if (write && !parent.Has(parts[i])) parent.Set(parts[i], data::Dictionary::New());
        const data::Value* next = parent.Find(parts[i]);
        parent = next ? next->AsDictionary() : nullptr;
    }
    return parent;
}

bool Holds(const data::Dictionary& keyMap, std::string_view shortName) {
    for (auto [key, value] : keyMap)
        if (value.IsText() ? value.Text() == shortName : value.IsDictionary() && Holds(value.AsDictionary(), shortName))
            return true;
    return false;
}
}

RemoteStore::RemoteStore(environment::Environment& env, system::SystemServices& sys, connection::Connection& connection,
                         debug::Debug& debug)
    : AbstractStore(sys, env, debug), _conn(connection), _remoteKey(BuildRemoteKey(env)), _backOff(sys) {}

data::Dictionary RemoteStore::BootstrapRequest() { return Data::Obj("k", _remoteKey, "V", 1); }

void RemoteStore::OnBootstrap(const data::Dictionary& answer) {
    _agentId = Data::Get<std::string>(answer, "a");
    _storeVersion = Data::Get<std::string>(answer, "v");
    _pingPeriod = Milliseconds(answer, "p", 0);
    _confirmationDelay = Milliseconds(answer, "c", DEFAULT_CONFIRMATION_DELAY);
    auto contents = Data::Get<data::Dictionary>(answer, "d");
    // Two clones, because one shared dictionary would change on both sides and never show a
    // difference.
    _storePersisted = Data::Clone(contents);
    InitStore(Data::Clone(contents));
}

void RemoteStore::SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done) {
    try {
        // Packed only to see whether it can be: the result is thrown away, and an error ends the
        // method before the store is touched.
        data::msgpack::MessagePack::Global().Write(value, data::msgpack::JSONValueTemplate::InstanceRaw());
    } catch (const Error&) {
        return _logger.Error("Unable to store the value of {0}", name, std::current_exception());
    }
    AbstractStore::SetValue(name, value, std::move(done));
}

// Keys.

std::optional<std::string> RemoteStore::MapKey(const std::string& key, bool write) {
    if (key.find('.') == key.npos) return key;
    data::Dictionary keyMap = Store().Has(KeyMap) ? Store().Find(KeyMap)->AsDictionary() : nullptr;
    if (!keyMap && !write) return {};
    if (!keyMap) {
        keyMap = data::Dictionary::New();
        Store().Set(KeyMap, keyMap);
    }
    // A key that had no place in the tree stands at the top under its full name. Once "a.b" has a
    // short name, "a.b.c" is found here.
    if (auto whole = TextAt(keyMap, key)) return whole;
    auto parts = engine::Split(key, '.');
    data::Dictionary parent = Parent(keyMap, parts, false);
    if (auto found = parent ? TextAt(parent, parts.back()) : std::nullopt) return found;
    if (!write) return {};

    // Made before the levels of the tree, since it may raise an error, which must not leave empty
    // levels behind.
    std::string shortName = CreateNewKey(key, keyMap);
    parent = Parent(keyMap, parts, true);
    // If a.b has a short name, there is no place for a.b.c below it, and the other way round. It stands beside it then.
    if (parent && !parent.Has(parts.back()))
        parent.Set(parts.back(), shortName);
    else
        keyMap.Set(key, shortName);
    return shortName;
}

std::string RemoteStore::CreateNewKey(const std::string& key, const data::Dictionary& keyMap) {
    // Four hex digits give 65,536 names, so two keys can meet. The error then keeps the new key
    // from sharing the value of the old one.
    std::string shortName = log::StringUtils::MD5(key).substr(0, 4);
    if (Holds(keyMap, shortName)) throw APIError(data::Format("Duplicate first  4 hex digits for String '{0}'", key));
    return shortName;
}

// Requests.

void RemoteStore::After(int milliseconds, engine::Callback<void()> send) {
    if (auto cancel = std::exchange(_next, nullptr)) cancel();
    _next = Sys().DelayedExecution(this, milliseconds, std::move(send));
}

void RemoteStore::CheckPersistData(int delay) {
    // What changes meanwhile goes with the next request.
    if (_isSending || _isFlushScheduled) return;
    // The first change sets the time and later ones join it: changes after 0 and 400 ms go
    // together at 500 ms.
    _isFlushScheduled = true;
    After(delay, [this] { SendChanges(); });
}

void RemoteStore::SendChanges() {
    _isFlushScheduled = false;
    data::List delta = Data::GetDelta(_storePersisted, Store());
    // After a lost answer the server may have what was changed back meanwhile.
    if (!delta.Count() && !_isUncertain) return KeepInTouch();
    // The store may change while the request is under way. If 1 is sent and 2 is set meanwhile,
    // this copy still says 1, so the next delta carries the 2.
    _storeForFlush = Data::Clone(Store());
    SendRequest(Data::Clone(delta));
}

void RemoteStore::SendRequest(const data::Value& data) {
    _isSending = true;
    _isUnconfirmed = false;
    auto params = Data::Obj("a", _agentId, "k", _remoteKey, "v", _storeVersion);
    if (!data.IsNull()) params.Set("d", data);
    _conn.post(
        "rsc", params, this, [this](const data::Dictionary& answer) { OnResponse(answer); }, 0, false, false);
}

void RemoteStore::OnResponse(const data::Dictionary& answer) {
    // Cleared first, because CheckPersistData would do nothing while a request is under way.
    _isSending = false;
    _isUncertain = !Data::Opt<bool>(answer, "success");
    if (!_isUncertain) return ProcessUpdateResponse(Data::Opt<data::Dictionary>(answer, "params"));
    _logger.Debug("Error trying to persist all data, sending data again.");
    // Without this copy the persisted values stay as they were, and the next delta holds these
    // changes again.
    _storeForFlush = nullptr;
    CheckPersistData(_backOff.NextBackOff());
}

void RemoteStore::ProcessUpdateResponse(const data::Dictionary& params) {
    auto version = params ? Data::GetProperty<std::string>(params, "v") : std::nullopt;
    if (!version) {
        // The server doesn't know what the changes were made to. If all values don't help, they wait longer each time.
        _isFlushScheduled = true;
        // The first time in a row the exchange answers false and the confirmation delay counts;
        // from the second on the back-off does. Meanwhile the flag above keeps ordinary flushes
        // from taking over the timer.
        int delay = std::exchange(_hasSentAll, true) ? _backOff.NextBackOff() : _confirmationDelay;
        return After(delay, [this] {
            _isFlushScheduled = false;
            _storeForFlush = Data::Clone(Store());
            SendRequest(Data::Clone(Store()));
        });
    }
    _backOff.Reset();
    _hasSentAll = false;
    // First the sent values become the known ones, then the server's changes are laid over them.
    // The other way round they would be lost from the copy and sent back as if made here.
    if (_storeForFlush) _storePersisted = std::exchange(_storeForFlush, nullptr);
    if (const data::Value* delta = params.Find("d"); delta && delta->IsList()) ApplyDelta(delta->AsList());
    _isUnconfirmed = std::exchange(_storeVersion, *version) != *version;

    if (Data::GetDelta(_storePersisted, Store()).Count())
        CheckPersistData(DEFAULT_FLUSH_DELAY);
    else
        KeepInTouch();
}

void RemoteStore::KeepInTouch() {
    // A confirmation comes before a sign of life. When its answer leads here again with the same
    // version, the ping period counts.
    if (_isUnconfirmed)
        After(_confirmationDelay, [this] { SendRequest(nullptr); });
    else if (_pingPeriod > 0)
        After(_pingPeriod, [this] { SendRequest(data::List::New()); });
}

void RemoteStore::ApplyDelta(const data::List& delta) {
    try {
        // On a copy first, because a wrong entry would leave the others applied.
        Data::ApplyDelta(Store(), delta);
        // The server knows its own changes. What is changed back later must not look as if nothing had happened.
        _storePersisted = Data::ApplyDelta(_storePersisted, delta).AsDictionary();
        Data::ApplyDeltaInPlace(Store(), delta);
    } catch (const Error&) {
        _logger.Error("The server's changes can't be applied", std::current_exception());
    }
}
}

#include "gs/state/state_records.h"
#include "engine/base/registry.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/data/descent.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"

namespace gs::state {

using data::Data;

namespace {
// The names under which the records are stored.
const engine::Register<LocalState> local("gs.state.LocalState");
const engine::Register<BaseState> base("gs.state.BaseState");
const engine::Register<ServerUpdateState> serverUpdate("gs.state.ServerUpdateState");
}

bool CanBeStored(const data::Value& tree) {
    // The device's store takes 127 levels, some of which are its own.
    constexpr int deepest = 100;
    return data::IsWithin(tree, deepest);
}

bool HasChanges(const data::Value& sent) { return sent.IsDictionary() || (sent.IsList() && sent.AsList().Count()); }

void CheckStorable(const data::Value& tree) {
    if (!CanBeStored(tree)) throw data::DataError("Too many containers inside each other");
    data::msgpack::MessagePack::Global().Write(tree, data::msgpack::JSONValueTemplate::InstanceRaw());
}

void LocalState::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _state = Data::Opt<data::Dictionary>(blob, "s");
    _sid.SetId(Data::GetProperty<std::string>(blob, "sid"));
    _stateVersion = Data::GetProperty<std::string>(blob, "sv");
    // Older apps didn't write it.
    if (auto base = Data::Opt<data::Dictionary>(blob, "b"); base && _state)
        _base.Restore(Data::ApplyDelta(_state, Data::Opt<data::List>(base, "d", data::List::New())).AsDictionary(),
                      Data::Opt<bool>(base, "ssc"), Data::Opt<int>(base, "e"));
}

data::Dictionary LocalState::Write() const {
    auto record = Data::Obj("s", _state, "sid", ValueOf(_sid.Id()), "sv", ValueOf(_stateVersion));
    if (_state)
        record.Set("b", Data::Obj("d", Data::GetDelta(_state, _base.State()), "ssc", _base.ServerIsSocialConnected(),
                                  "e", _base.Edition()));
    return record;
}

void LocalState::SetState(data::Dictionary state) {
    _state = std::move(state);
    SetDirty();
}
void LocalState::SetSocialId(std::optional<std::string> id) {
    _sid.SetId(std::move(id));
    SetDirty();
}
void LocalState::SetStateVersion(std::optional<std::string> version) {
    _stateVersion = std::move(version);
    SetDirty();
}

bool LocalState::ShouldResendStateUpdate() {
    bool isUntold = _sid.Id() && _sid.isDirty();
    if (isUntold) _sid.clean();
    return isUntold;
}

BaseState::BaseState(persist::Persistence& persistence) {
    _handle = persistence.Register(*this);
    if (!_state) _state = data::Dictionary::New();
}

void BaseState::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _state = Data::Opt<data::Dictionary>(blob, "bs");
    _serverIsSocialConnected = Data::Opt<bool>(blob, "ssc");
}

data::Dictionary BaseState::Write() const { return Data::Obj("bs", _state, "ssc", _serverIsSocialConnected); }

void BaseState::SetState(data::Dictionary state) {
    _state = std::move(state);
    SetDirty();
}
void BaseState::SetServerIsSocialConnected(bool isConnected) {
    _serverIsSocialConnected = isConnected;
    SetDirty();
}

void BaseState::Restore(data::Dictionary state, bool isConnected, int edition) {
    _state = std::move(state);
    _serverIsSocialConnected = isConnected;
    _edition = edition;
}

void ServerUpdateState::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _sendFullUpdate = Data::Opt<bool>(blob, "sfu");
    _stateDataSending = Data::Opt<data::Value>(blob, "sds");
    _sender = Data::GetProperty<std::string>(blob, "sid");
    _edition = Data::Opt<int>(blob, "e");
    _requestCounter = Data::Opt<int>(blob, "req");
}

data::Dictionary ServerUpdateState::Write() const {
    auto record = Data::Obj("sfu", _sendFullUpdate, "sds", _stateDataSending, "e", _edition, "req", _requestCounter);
    if (_sender) record.Set("sid", *_sender);
    return record;
}

void ServerUpdateState::SetSendFullUpdate(bool isFull) {
    if (std::exchange(_sendFullUpdate, isFull) != isFull) SetDirty();
}
void ServerUpdateState::SetStateDataSending(data::Value data) {
    if (HasChanges(_stateDataSending) || HasChanges(data)) SetDirty();
    _stateDataSending = std::move(data);
}
void ServerUpdateState::SetSender(std::optional<std::string> socialId) {
    if (_sender == socialId) return;
    _sender = std::move(socialId);
    SetDirty();
}
void ServerUpdateState::SetEdition(int edition) {
    if (std::exchange(_edition, edition) != edition) SetDirty();
}
}

#include "gs/core/services/server_information_service.h"

namespace gs::services {

using data::Data;

namespace {
const di::Register<ServerInformationService, oob::OOBManager, persist::MandatoryPersistence>
    registered("gs.services.ServerInformationService");
const di::Register<LocalServerInformationService, persist::MandatoryPersistence>
    registeredLocal("gs.services.LocalServerInformationService");
const di::Register<NullServerInformationService> registeredNull("gs.services.NullServerInformationService");

// Nobody could read an entry of a wrong kind, whether it comes from the server or from the device.
void RemoveUnreadable(const data::Dictionary& data) {
    if (!Data::Has<std::string>(data, "clientId")) data.Remove("clientId");
    if (!Data::Has<data::Dictionary>(data, "cohort")) data.Remove("cohort");
    if (!Data::Has<std::int64_t>(data, "installTs")) data.Remove("installTs");
}
}

data::Dictionary LocalServerInformationService::Cohort() const {
    return _data ? Data::Opt<data::Dictionary>(_data, "cohort") : nullptr;
}

data::Dictionary LocalServerInformationService::GetMap() const {
    data::Dictionary map = data::Dictionary::New();
    if (!_data) return map;
    auto clientId = Data::Opt<std::string>(_data, "clientId");
    if (!clientId.empty()) map.Set("clientId", clientId);
    if (auto cohort = Cohort()) Data::AddAll(map, cohort);
    auto installed = Data::Opt<std::int64_t>(_data, "installTs");
    if (installed > 0) map.Set("installTs", installed);
    return map;
}

void LocalServerInformationService::SetIdentifier(const std::string& name, const data::Value& value) {
    if (!_data) _data = data::Dictionary::New();
    const data::Value* now = _data.Find(name);
    if (now && Data::ValuesEqual(*now, value)) return;
    _data.Set(name, value);
    _handle->Persist();
}

void LocalServerInformationService::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _data = Data::Opt<data::Dictionary>(blob, "d");
    if (_data) RemoveUnreadable(_data);
}
data::Dictionary LocalServerInformationService::persist(const std::string&) { return Data::Obj("d", _data); }

void ServerInformationService::Init() {
    LocalServerInformationService::Init();
    _oob.Register(OOB_KEY, *this);
}

void ServerInformationService::recover(const std::string& key, std::uint32_t storedVersion,
                                       const data::Dictionary& blob) {
    int ackVersion = Data::Get<int>(blob, "a");
    int version = Data::Get<int>(blob, "v");
    LocalServerInformationService::recover(key, storedVersion, blob);
    _ackVersion = ackVersion;
    _version = version;
}
data::Dictionary ServerInformationService::persist(const std::string&) {
    return Data::Obj("d", _data, "a", _ackVersion, "v", _version);
}

data::Value ServerInformationService::oobBuildRequest() {
    if (_bootstrap) return Data::Obj("force", true);
    if (_ackVersion == _version) return {};
    return Data::Obj("a", _version);
}

void ServerInformationService::oobProcessResponse(const data::Value& part) {
    auto data = Data::Get<data::Dictionary>(part, "d");
    int version = Data::Get<int>(part, "v");
    _data = Data::Clone(data);
    RemoveUnreadable(_data);
    _version = version;
    _bootstrap = false;
    _handle->Persist();
    InformationChanged.Invoke({});
}
}

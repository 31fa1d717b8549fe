#include "gs/core/services/client_information_service.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/state_version.h"
#include "gs/core/system/system_adapter.h"
#include "gs/core/util/platform_utils.h"
#include "gs/state/state_manager.h"
#include "gs/state/state_records.h"

namespace gs::services {

using data::Data;

namespace {

const di::Register<ClientInformationService, environment::Environment, system::SystemServices,
                   persist::DeviceOnlyPersistence, system::SystemAdapter, oob::OOBManager, state::StateManager>
    registered("gs.services.ClientInformationService");
const di::Register<LocalClientInformationService, environment::Environment, system::SystemServices,
                   persist::DeviceOnlyPersistence, system::SystemAdapter>
    registeredLocal("gs.services.LocalClientInformationService");

// Empty texts stand for facts that nobody knows.
data::Value Known(const std::string& text) { return text.empty() ? data::Value() : data::Value(text); }

data::Dictionary WithoutNulls(const data::Dictionary& record) {
    data::Dictionary known = data::Dictionary::New();
    for (auto [key, value] : record)
        if (!value.IsNull()) known.Set(key, value);
    return known;
}

// Whether a name that isn't there would read as this value.
bool IsDefault(const data::Value& value) {
    if (value.IsNumber()) return data::TryConvert<double>(value) == 0;
    return value.IsNull() || (value.Is<bool>() && !value.As<bool>());
}
}

LocalClientInformationService::LocalClientInformationService(environment::Environment& env, system::SystemServices& sys,
                                                             persist::DeviceOnlyPersistence& persistence,
                                                             system::SystemAdapter& adapter)
    : _env(env), _sys(sys), _persistence(persistence), _adapter(adapter) {}

void LocalClientInformationService::Init() {
    _handle = _persistence.Register(*this);
    SetDirty();
    _adapter.InitIdentifiers(*this, _env);
    if (auto userId = _adapter.GetUserId(); !userId.empty()) SetIdentifier("userId", userId);
    _sys.OnChangeGameLocale.Register(this, [this] { SetDirty(); });
}

void LocalClientInformationService::SetIdentifier(const std::string& name, const data::Value& value) {
    if (name.empty()) return;
    const data::Value* now = _identifiers.Find(name);
    if (now ? Data::ValuesEqual(*now, value) || (now->IsNull() && value.IsNull()) : IsDefault(value)) return;
    // All requests carry the identifiers until the server has them.
    state::CheckStorable(value);
    _identifiers.Set(name, value);
    _handle->Persist();
    SetDirty();
}

data::Value LocalClientInformationService::GetIdentifier(const std::string& name) const {
    const data::Value* value = _identifiers.Find(name);
    return value ? *value : data::Value();
}

std::string LocalClientInformationService::OsVersion() const {
    return Data::Opt<std::string>(_env.StartupInfo(), "osVersion", _sys.DeviceInfo().OsVersion());
}

data::Dictionary LocalClientInformationService::GetMap() const {
    const DeviceInfo& device = _sys.DeviceInfo();
    data::Dictionary map =
        Data::Obj("appVersion", Known(_sys.AppVersion()), "osVersion", Known(OsVersion()), "deviceModel",
                  Known(device.DeviceModel()), "deviceId", Known(device.DeviceIdentifier()), "store",
                  Known(device.Store()), "macAddress", Known(device.MacAddress()), "locale", Known(device.GameLocale()),
                  "timezone", Known(device.TimeZone()), "country", Known(device.Country()));
    if (!device.Tavik().empty()) map.Set("tavik", device.Tavik());
    map.Set("platform", Known(util::PlatformUtils::GetPlatform()));
    map.Set("socialId", Known(SocialId().value_or("")));
    Data::AddAll(map, _identifiers);
    return map;
}

void LocalClientInformationService::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _identifiers = Data::Get<data::Dictionary>(blob, "i");
}
data::Dictionary LocalClientInformationService::persist(const std::string&) { return Data::Obj("i", _identifiers); }

void ClientInformationService::Init() {
    LocalClientInformationService::Init();
    _oob.Register(OOB_KEY, *this);
}

std::optional<std::string> ClientInformationService::SocialId() const { return _state.SocialId(); }

void ClientInformationService::SetDirty() {
    _oobRequest = BuildRequest();
    _oobDone = false;
    LocalClientInformationService::SetDirty();
}

data::Dictionary ClientInformationService::BuildRequest() const {
    using Names = ClientInformationNames;
    const DeviceInfo& device = _sys.DeviceInfo();
    data::Dictionary version = Data::Obj(Names::ApiVersion, APIVersion, Names::StateVersion,
                                         int(StateVersionIn(_env.StartupInfo()).value_or(StateVersion())),
                                         Names::AppVersion, Known(_sys.AppVersion()), Names::OsVersion,
                                         Known(OsVersion()), Names::StoreVersion, Known(device.Store()));
    data::Dictionary facts =
        Data::Obj(Names::DeviceModel, Known(device.DeviceModel()), Names::DeviceIdentifier,
                  Known(device.DeviceIdentifier()), Names::DeviceMacAddress, Known(device.MacAddress()));
    if (!device.Tavik().empty()) facts.Set(Names::DeviceTavik, device.Tavik());
    std::string platform = util::PlatformUtils::GetPlatform();
    if (!platform.empty()) facts.Set(Names::DevicePlatform, platform);
    data::Dictionary locale = Data::Obj(Names::GameLocale, Known(device.GameLocale()), Names::TimeZone,
                                        Known(device.TimeZone()), Names::Country, Known(device.Country()));
    return Data::Obj(Names::Version, WithoutNulls(version), Names::Device, facts, Names::Locale, WithoutNulls(locale),
                     Names::Arbitrary, WithoutNulls(_identifiers));
}

data::Value ClientInformationService::oobBuildRequest() {
    if (_oobDone) return {};
    _oobSent = _oobRequest;
    return _oobRequest;
}

// If something has changed since it was sent, the server still has to hear of it.
void ClientInformationService::oobProcessResponse(const data::Value&) {
    if (_oobSent == _oobRequest) _oobDone = true;
}
}

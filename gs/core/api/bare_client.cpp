/*
 * Serves a client by passing calls on. Device information, deep links and game events go to the
 * system services, while persistence, OOB and debug are looked up in the injector at the time of
 * the call. From construction on, the three storage events of the store are raised again as the
 * client's own.
 */
#include "gs/core/api/bare_client.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/debug/debug.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/core/system/system_services.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/store/store.h"

namespace gs::api {
namespace {
// The types stand in the order of the constructor's parameters.
const di::Register<BareClient, configurationv2::ConfigurationV2, store::Store, system::SystemServices, di::Injector>
    registered("gs.api.BareClient");
}

BareClient::BareClient(configurationv2::ConfigurationV2& configV2, store::Store& store, system::SystemServices& sys,
                       di::Injector& injector)
    : _configV2(configV2), _sys(sys), _injector(injector) {
    // The store is needed only for these events and isn't kept.
    store.OnStorageLow.Register(this, [this] { OnStorageLow.Invoke(); });
    store.OnStorageAvailable.Register(this, [this] { OnStorageAvailable.Invoke(); });
    store.OnStorageFailure.Register(this, [this] { OnStorageFailure.Invoke(); });
}

// Callers see the general interface, but what they get is the service registered as
// MandatoryPersistence.
persist::Persistence& BareClient::Persistence() { return _injector.GetService<persist::MandatoryPersistence>(); }
oob::OOBManager& BareClient::OOB() { return _injector.GetService<oob::OOBManager>(); }
gs::DeviceInfo& BareClient::DeviceInfo() { return _sys.DeviceInfo(); }
data::Value BareClient::Debug(std::string_view flag, const data::Value& value) {
    return _injector.GetService<debug::Debug>().SetDebug(flag, value);
}

system::DeeplinkHandlers& BareClient::OnDeepLink() { return _sys.OnDeeplink; }
void BareClient::RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                                   engine::Callback<void(const system::GSEventArgs&)> callback) {
    _sys.registerGSEventHandler(eventId, owner, std::move(callback));
}
void BareClient::FireGameEvent(const std::string& eventId) { _sys.NotifyEvent(eventId); }
}

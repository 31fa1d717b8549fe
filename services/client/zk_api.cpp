/*
 * Adds two calls of this game's own to the SDK's client and registers the result with the SDK's
 * injector. Both calls fetch their service from the injector anew instead of keeping it.
 */
#include "services/client/zk_api.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/device_info.h"
#include "gs/core/services/server_information.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/state/currency/currency.h"
#include "gs/state/store/store.h"

namespace gs::api {

// The types stand in the order of the constructor's parameters.
static const di::Register<ZkAPI, state::StateManager, configuration::Configuration, configurationv2::ConfigurationV2,
                          store::Store, connection::checker::ConnectionChecker, di::Injector, system::SystemServices,
                          currency::Wallet, backend::Backend>
    registered("gs.api.ZkAPI");

std::int64_t ZkAPI::InstallTs() {
    return data::Data::Opt<std::int64_t>(_services.GetService<services::ServerInformation>().GetMap(), "installTs");
}

void ZkAPI::SetGameLocale(const std::string& locale) {
    auto& system = _services.GetService<system::SystemServices>();
    // Setting the present language again does nothing.
    if (system.DeviceInfo().GameLocale() != locale) system.SetGameLocale(locale);
}
}

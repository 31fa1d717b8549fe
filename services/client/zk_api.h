#pragma once
#include "gs/core/api/concrete_api.h"

namespace gs::api {

// The SDK's client with what only this game asks for.
class ZkAPI : public ConcreteAPI {
public:
    ZkAPI(state::StateManager& stateManager, configuration::Configuration& config,
          configurationv2::ConfigurationV2& configV2, store::Store& store,
          connection::checker::ConnectionChecker& connectionChecker, di::Injector& injector,
          system::SystemServices& sys, currency::Wallet& wallet, backend::Backend& backend)
        : ConcreteAPI(stateManager, config, configV2, store, connectionChecker, injector, sys, wallet, backend),
          _services(injector) {}

    // When the server first saw this installation, in milliseconds. 0 before it has said so.
    std::int64_t InstallTs();

    // The language in which the game is played from now on. Servers hear of it, and promotions come anew.
    void SetGameLocale(const std::string& locale);

private:
    di::Injector& _services;
};
}

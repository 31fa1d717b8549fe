#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::services {
class ClientInformation;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemServices;
}

namespace gs::crm::v3 {

// Tells the service with each request who asks.
class CustomerRelationshipSession {
public:
    CustomerRelationshipSession(system::SystemServices& sys, services::ClientInformation& info,
                                state::StateManager& stateManager, const std::string& clientId);

    // {"client", "server"}, with the present social id.
    data::Dictionary GenerateSessionData() const;

private:
    services::ClientInformation& _info;
    state::StateManager& _stateManager;
    data::Dictionary _client, _server;
};
}

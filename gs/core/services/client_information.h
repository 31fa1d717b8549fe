#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/data.h"

namespace gs::services {

struct InformationChangedArgs {};

// Collects what the server is told about this client, with the identifiers that the game and the platform add.
class ClientInformation {
public:
    virtual ~ClientInformation() = default;
    virtual void SetIdentifier(const std::string& name, const data::Value& value) = 0;
    virtual data::Value GetIdentifier(const std::string& name) const = 0;

    // All information in a single dictionary without levels.
    virtual data::Dictionary GetMap() const = 0;

    engine::Handlers<const InformationChangedArgs&> InformationChanged;
};
inline const di::Register<ClientInformation> clientInformationInterface("gs.services.ClientInformation");
}

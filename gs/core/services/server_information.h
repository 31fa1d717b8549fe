#pragma once
#include "gs/core/services/client_information.h"

namespace gs::services {

// What the server tells about this player.
class ServerInformation {
public:
    virtual ~ServerInformation() = default;

    // The groups for trials and offers that the player is in. None if the server doesn't say.
    virtual data::Dictionary Cohort() const = 0;

    // The client id, the cohort and the time of the installation in a single dictionary.
    virtual data::Dictionary GetMap() const = 0;

    engine::Handlers<const InformationChangedArgs&> InformationChanged;
};
inline const di::Register<ServerInformation> serverInformationInterface("gs.services.ServerInformation");

// Knows nothing.
class NullServerInformationService : public di::Service, public ServerInformation {
public:
    data::Dictionary Cohort() const override { return data::Dictionary::New(); }
    data::Dictionary GetMap() const override { return data::Dictionary::New(); }
};
}

#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/crm/analytics/mtx_tracking_data.h"
#include <memory>

namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
}
namespace gs::persist {
class DeviceOnlyPersistence;
}
namespace gs::services {
class ClientInformation;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemServices;
}

namespace gs::analytics {

// Whatever tracking needs to know of the platform: who the player is, what the device is, and where purchases are
// reported. An empty text means that there is none.
class PlatformHelper {
public:
    virtual ~PlatformHelper() = default;
    virtual std::string GetPlatformName() const = 0;

    // The id by which purchases are told.
    virtual std::string GetUserId() const = 0;

    // The first id that this installation has ever used. It stays, whatever the other one becomes.
    virtual std::string GetRealUserId() = 0;

    virtual data::Dictionary GetQueryData() const = 0;

    // What the device is, and all names under which its player is known.
    virtual data::Dictionary GetAllAtributes() const = 0;
    virtual data::Dictionary GetAllUserId() const = 0;

    // Where the player comes from.
    virtual std::string GetSource() const = 0;

    // Reports a purchase. The callback hears whether the service knows the product.
    virtual void RecordTransaction(std::uint32_t internalId, const MTXTrackingData& purchase,
                                   engine::Callback<void(bool)> callback) = 0;

    virtual bool DelayStartSession() const = 0;
    virtual std::string GetAdvertisingId() const = 0;

    // Whether long requests are compressed.
    bool CompressRequests = false;
};

// What the helpers ask in turn. All of it outlives them.
struct PlatformHelperServices {
    environment::Environment& Env;
    system::SystemServices& System;
    state::StateManager& State;
    net::Network& Network;
    services::ClientInformation& Info;
    persist::DeviceOnlyPersistence& Persistence;
};

struct PlatformHelperFactory {
    // A platform that nobody knows is an APIError.
    static std::unique_ptr<PlatformHelper> CreatePlatformHelper(const PlatformHelperServices& services);
};
}

#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <optional>

namespace gs::environment {
class Environment;
}
namespace gs::net {
class NetworkRequest;
}
namespace gs::system {
class SystemServices;
}

namespace gs::security {

// Signs the requests to the game's server.
class Authentication {
public:
    virtual ~Authentication() = default;

    // The name under which this device signs from now on.
    virtual void UpdateIdentifier(const std::optional<std::string>& identifier) = 0;

    // The headers that the signature adds to a request.
    virtual engine::OrderedMap<std::string> SignRequest(const net::NetworkRequest& request) = 0;
};
inline const di::Register<Authentication> authenticationInterface("gs.security.Authentication");

class NullAuthentication : public di::Service, public Authentication {
public:
    void UpdateIdentifier(const std::optional<std::string>&) override {}
    engine::OrderedMap<std::string> SignRequest(const net::NetworkRequest&) override { return {}; }
};

// Signs the body and the main headers with HMAC-SHA256, under a key of the player, the game and its version. The server
// notices each request that was changed or cut short on its way.
class HMACAuthentication : public di::Service, public Authentication {
public:
    // Stands between the parts of the key.
    static constexpr char SECRET_KEY_SEPARATOR = ':';

    HMACAuthentication(environment::Environment& env, system::SystemServices& sys);
    void UpdateIdentifier(const std::optional<std::string>& identifier) override;
    engine::OrderedMap<std::string> SignRequest(const net::NetworkRequest& request) override;

private:
    const system::SystemServices& _sys;
    const std::string _appVersion, _gameId;
    std::string _identifier, _secretKey;
};
}

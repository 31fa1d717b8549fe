#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/backend/backend.h"
#include "gs/core/net/network_response.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"

namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
}
namespace gs::security {
class Authentication;
}
namespace gs::system {
class SystemServices;
}

namespace gs::backend {

// Posts each request as JSON to the descriptor's "http.url", followed by the game's id and the name of the operation.
// The first requests sign in with the device's id. The server answers with a client id and a secret cookie, which are all
// that later ones need, until it refuses them with status 403.
class HttpBackend : public di::Service, public Backend, public persist::Persistable {
public:
    // How much of a body that is no JSON gets into the log.
    static constexpr int BAD_RESPONSE_TRIM_LENGTH = 150;

    HttpBackend(environment::Environment& env, system::SystemServices& sys, net::Network& net,
                persist::DeviceOnlyPersistence& persistence, security::Authentication& authentication);
    void Init() override;

    std::optional<std::string> ClientId() const override { return _clientId; }
    std::shared_ptr<engine::CookieJar> Cookies() const override { return _cookies; }
    void SetDelegate(BackendDelegate* delegate) override { _delegate = delegate; }
    bool isConnected() const override { return true; }
    void connect(engine::Callback<void()> success, engine::Callback<void(const std::string& message)> error) override;
    void sendRequest(std::shared_ptr<connection::Request> request) override { Send(std::move(request), false); }
    void cancelRequest(std::uint32_t requestId) override;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    using Headers = engine::OrderedMap<std::string>;

    // One attempt at a request.
    struct Attempt {
        std::shared_ptr<connection::Request> request;

        // It bears the headers of a session, which may have ended.
        bool hasSession;

        bool isRepeated;
    };
    void Send(std::shared_ptr<connection::Request> request, bool isRepeated);
    void Receive(const Attempt& attempt, const net::NetworkResponse& response);
    data::Dictionary ReadAnswer(const net::NetworkResponse& response);
    void SetClientId(const std::optional<std::string>& id);
    Headers SignInHeaders() const;

    system::SystemServices& _sys;
    net::Network& _net;
    persist::DeviceOnlyPersistence& _persistence;
    security::Authentication& _authentication;

    // The descriptor's "http", completed.
    data::Dictionary _config;

    std::optional<std::string> _clientId;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    const std::shared_ptr<engine::CookieJar> _cookies;

    // Whether a session has begun.
    bool _authenticated = false;

    Headers _authHeaders;
    BackendDelegate* _delegate = nullptr;
    log::Logger _logger = LoggerFactory::GetLogger("gs.backend.HttpBackend");
};
}

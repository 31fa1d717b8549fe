#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <string>

namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
}

namespace gs::connection::checker {

struct ConnectionStatusEventArgs {
    bool ConnectionAvailable;
};

// Knows whether the server can be reached.
class ConnectionChecker {
public:
    virtual ~ConnectionChecker() = default;

    // What the last probe found. False before the first one.
    virtual bool hasConnectivity() const = 0;

    // Sets the verdict. It is announced if it has changed, or if that is forced.
    virtual void NotifyStatusChange(bool available, bool force) = 0;

    // Probes the connection and announces what comes out, even if it is nothing new.
    virtual void Ping(net::Network& network, engine::OwnerRef owner,
                      engine::Callback<void(bool available)> callback) = 0;

    engine::Handlers<const ConnectionStatusEventArgs&> OnConnectionStatusChange;
};
inline const di::Register<ConnectionChecker> connectionCheckerInterface("gs.connection.checker.ConnectionChecker");

// Fetches a small file from the server in the descriptor's "http.url". Without one there is nothing to reach.
class DefaultConnectionChecker : public di::Service, public ConnectionChecker {
public:
    explicit DefaultConnectionChecker(const environment::Environment& env);
    bool hasConnectivity() const override { return _connectionAvailability; }
    void NotifyStatusChange(bool available, bool force) override;
    void Ping(net::Network& network, engine::OwnerRef owner, engine::Callback<void(bool available)> callback) override;

private:
    // Empty without a server.
    const std::string _pingUrl;

    // The verdict that was announced last.
    bool _lastConnectionStatus = false;

    bool _connectionAvailability = false;
};

// Never finds a connection and never answers.
class NullConnectionChecker : public di::Service, public ConnectionChecker {
public:
    bool hasConnectivity() const override { return false; }
    void NotifyStatusChange(bool, bool) override {}
    void Ping(net::Network&, engine::OwnerRef, engine::Callback<void(bool)>) override {}
};
}

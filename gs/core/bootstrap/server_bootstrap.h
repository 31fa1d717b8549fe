#pragma once
#include "gs/core/bootstrap/null_bootstrap.h"
#include "gs/core/system/platform.h"

namespace gs::connection {
class Connection;
}
namespace gs::system {
class SystemServices;
}

namespace gs::bootstrap {

// Starts an instance that has nothing of its own on the device. It gathers what all services want to know and asks the
// server once, with the request "sbs".
class ServerBootstrap : public AbstractBootstrap {
public:
    ServerBootstrap(connection::Connection& connection, system::SystemServices& sys) : _conn(connection), _sys(sys) {}
    void Start(di::Injector& injector) override;

private:
    using Services = std::vector<Bootstrappable*>;
    void OnServerResponse(const Services& asked, const data::Dictionary& answer);
    void End(bool success);

    // One of the two that the start waits for is through.
    void CountDown();

    connection::Connection& _conn;
    system::SystemServices& _sys;

    // The answer of the server and the dependencies.
    int _numPending = 2;

    // Whether the dependencies have succeeded.
    bool _success = true;

    bool _isOver = false;
    log::Logger _logger = LoggerFactory::GetLogger("gs.bootstrap.ServerBootstrap");
};
}

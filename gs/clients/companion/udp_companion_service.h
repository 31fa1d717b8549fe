#pragma once
#include "engine/net/sockets.h"
#include "gs/clients/companion/companion_messages.h"
#include "gs/core/companion/companion_messages_notifier.h"
#include "gs/core/companion_display.h"
#include "gs/data/log.h"

namespace gs::backend {
class Backend;
}
namespace gs::configuration {
class Configuration;
}
namespace gs::environment {
class Environment;
}
namespace gs::metrics {
class MetricsService;
}
namespace gs::system {
class SystemServices;
}

namespace gs::companion {

class CompanionTimeoutService;

// The link to the companion. Whoever is in the same network can call, so it is for a developer's own game only. The app
// connects to nobody but the one who calls.
class UDPCompanionService : public di::Service, public CompanionService, public di::PriorityService {
public:
    UDPCompanionService(environment::Environment& env, system::SystemServices& sys,
                        configuration::Configuration& configuration, metrics::MetricsService& metrics,
                        CompanionTimeoutService& timeout, backend::Backend& backend,
                        CompanionMessagesNotifier& notifier);
    void Init() override;
    void Dispose() override;

    // What the companion reads and changes.
    data::Dictionary GSConfig() const;

private:
    // Looks in each frame what has come.
    void Listen();
    void HandleDatagram(const engine::Datagram& datagram);

    // Connects to the sender.
    void Connect(const data::Dictionary& order, const std::string& sender);

    void ReadConnection();
    void ProcessMessage(const std::string& text);
    void Send(const data::Dictionary& message);

    // The companion has gone.
    void Reset();

    environment::Environment& _env;
    system::SystemServices& _sys;
    configuration::Configuration& _configuration;
    metrics::MetricsService& _metrics;
    CompanionTimeoutService& _timeout;
    backend::Backend& _backend;
    CompanionMessagesNotifier& _notifier;

    // What the companion learns of this app.
    data::Dictionary _appDescriptor;

    // None if the port can't be had.
    std::optional<engine::UdpSocket> _broadcasts;

    // Null without a companion. The reader belongs to the connection.
    std::unique_ptr<engine::TcpConnection> _connection;
    SocketDataReader _reader;

    engine::Ref<CompanionDisplay> _display;
    log::Logger _logger = LoggerFactory::GetLogger("gs.companion.UDPCompanionService");
};
}

#pragma once
#include "engine/scene/component.h"
#include "gs/core/net/network.h"
#include "gs/data/log.h"
#include <vector>

namespace engine {
class HttpRequest;
}
namespace gs::environment {
class Environment;
}
namespace gs::system {
class SystemServices;
class KivoNetworkComponent;
}

namespace gs::net {

// The part that all networks share: they ask for a connection first.
class AbstractNetwork : public di::Service, public Network {
public:
    AbstractNetwork(system::SystemServices& sys, environment::Environment& env,
                    connection::checker::ConnectionChecker& connectionChecker);
    void Init() override;

protected:
    // Answers whether there is a connection, after a new probe if the last one found none.
    void checkConnection(bool ignoreConnectivity, engine::Callback<void(bool isConnected)> callback);

    environment::Environment& _env;

private:
    // Devices on which nobody asks for a connection.
    bool IsAlwaysConnected() const;

    system::SystemServices& _sys;
    connection::checker::ConnectionChecker& _connectionChecker;
};

// Sends requests with the game's engine.
class KivoNetwork : public AbstractNetwork {
public:
    using AbstractNetwork::AbstractNetwork;
    void Dispose() override;
    void Get(const std::string& id, const std::string& url, const data::Dictionary& query, float timeout,
             engine::OwnerRef owner, NetworkCallback callback, bool ignoreConnectivity) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query,
              const data::Dictionary& postData, float timeout, engine::OwnerRef owner,
              NetworkCallback callback) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query, const std::string& postData,
              float timeout, engine::OwnerRef owner, NetworkCallback callback,
              const engine::OrderedMap<std::string>& headers) override;
    void Load(std::shared_ptr<NetworkRequest> request) override;
    void Cancel(std::uint32_t requestId) override;

private:
    // A Get or Post that may have to wait for a probe.
    struct Call;
    void Start(std::shared_ptr<Call> call, bool ignoreConnectivity = false);
    void Send(const std::shared_ptr<NetworkRequest>& request);

    static std::shared_ptr<engine::HttpRequest> CreateRequest(const NetworkRequest& request);
    NetworkResponse CreateNetworkResponse(NetworkResult result, const engine::HttpRequest& request,
                                          std::uint32_t requestId) const;

    // The headers of the answer, and those that the server put into its body.
    engine::OrderedMap<std::string> GetHeaders(const engine::HttpRequest& request) const;

    // Null while the app ends.
    system::KivoNetworkComponent* Component();

    log::Logger _logger = LoggerFactory::GetLogger("gs.net.KivoNetwork");
    // Requests that wait to hear whether there is a connection.
    std::vector<std::shared_ptr<NetworkRequest>> _unsent;

    engine::Ref<engine::SceneObject> _object;
    engine::Ref<system::KivoNetworkComponent> _component;
};
}

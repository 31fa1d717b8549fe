#pragma once
#include "engine/scene/component.h"
#include "gs/core/net/abstract_network.h"
#include "gs/data/log.h"
#include <vector>

namespace gs::system {
class KivoNetworkComponent;
}

namespace gs::net {

// Sends requests with the game's engine.
class KivoNetwork : public AbstractNetwork {
public:
    using AbstractNetwork::AbstractNetwork;
    void Dispose() override;

    // Without any bytes this is a Get.
    using AbstractNetwork::Post;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query, const std::string& postData,
              float timeout, engine::OwnerRef owner, NetworkCallback callback,
              const engine::OrderedMap<std::string>& headers) override;
    void Load(std::shared_ptr<NetworkRequest> request) override;
    void Cancel(std::uint32_t requestId) override;

private:
    void Exchange(std::shared_ptr<Call> call) override;
    static void ProcessResult(Call& call, NetworkResult result);
    void Send(const std::shared_ptr<NetworkRequest>& request);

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

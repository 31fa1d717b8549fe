#pragma once
#include "gs/core/net/abstract_network.h"

namespace gs::net {

// For programs without frames. Load blocks until the answer is there, and calls back before it returns; the others call
// back on the main thread. Time-outs are for the whole exchange.
class DefaultNetwork : public AbstractNetwork {
public:
    static constexpr const char* UserAgent = "gs.net.DefaultNetwork/1.0";

    using AbstractNetwork::AbstractNetwork;
    void Load(std::shared_ptr<NetworkRequest> request) override;

    // Nothing that was sent can be stopped.
    void Cancel(std::uint32_t requestId) override;

private:
    void Exchange(std::shared_ptr<Call> call) override;

    // One without a value is sent as well, empty.
    std::vector<std::pair<std::string, std::string>> FieldsOf(const data::Dictionary& form) const override;

    static NetworkResponse Exchange(const NetworkRequest& request);
    static std::shared_ptr<engine::HttpRequest> CreateWebRequest(const NetworkRequest& request);
    static NetworkResponse CreateNetworkResponse(const engine::HttpRequest& request, bool isInTime);

    // Adds the headers that the server has put into a JSON body.
    static void AddBodyHeaders(NetworkResponse& response);

    log::Logger _logger = LoggerFactory::GetLogger("gs.net.DefaultNetwork");
};
}

#pragma once
#include "engine/base/owner.h"
#include "gs/config/configurationv2/config_result.h"
#include "gs/data/log.h"
#include <functional>

namespace gs::net {
class Network;
class NetworkResponse;
}

namespace gs::configurationv2 {

class ConfigCache;

// Gets archives from servers straight into the cache.
class ArchiveDownload {
public:
    // Answers come as long as the owner lives.
    ArchiveDownload(net::Network& network, ConfigCache& cache, engine::OwnerRef owner)
        : _network(network), _cache(cache), _owner(owner) {}

    struct Order {
        std::string url;

        // The entry of the cache.
        std::string name;

        // What it is for, as the log tells: "redeeming token".
        const char* operation;

        // Milliseconds without progress.
        int timeout;

        // A base is needed before anybody knows whether there is a connection.
        bool ignoreConnectivity = false;

        // Has a worker write it.
        bool isAsync = false;
    };

    // Told whether the archive is there, which is the result "Changed". The response is null if nothing was sent.
    using Answer = std::function<void(const ConfigResult& result, const net::NetworkResponse* response)>;
    void Fetch(const Order& order, Answer answer);

    // What a server has said in place of an archive.
    ConfigResult handleDownloadError(int status, const std::string& name, const char* operation);

private:
    net::Network& _network;
    ConfigCache& _cache;
    const engine::OwnerRef _owner;

    // Logged since the last archive came.
    std::string _lastError;

    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.AbstractConfigurationV2");
};
}

#pragma once
#include "gs/config/configurationv2/abstract_configuration_v2.h"

namespace gs::services {
class ClientInformation;
class ServerInformation;
}

namespace gs::configurationv2 {

// Asks a service of its own what the server wishes, and only when somebody polls.
class PollingConfigurationV2 : public AbstractConfigurationV2 {
public:
    PollingConfigurationV2(system::SystemServices& sys, file::FileSystem& fs, ConfigCache& cache,
                           environment::Environment& env, persist::DeviceOnlyPersistence& persistence,
                           net::Network& network, services::ClientInformation& clientInfo,
                           services::ServerInformation& serverInfo)
        : AbstractConfigurationV2(sys, fs, cache, env, persistence, network), _clientInfo(clientInfo),
          _serverInfo(serverInfo) {}
    void Init() override;

    void Poll(PollCallback callback, int timeoutMilliseconds) override;

    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    void notifyUpdate(PollCallback& callback) override;
    void OnForgotten() override;

private:
    data::Dictionary BuildRequest() const;
    void OnResponse(const net::NetworkResponse& response, PollCallback& callback);

    services::ClientInformation& _clientInfo;
    services::ServerInformation& _serverInfo;

    // The server's mark of what it has told: the last one that counts, and that of the answer in hand.
    std::int64_t _cachedPushFP = 0, _newPushFP = 0;

    // What the server is told about this client has changed since it was last asked.
    bool _changed = false;

    // The same since the question that is under way was asked. Its answer doesn't know of it yet.
    bool _changedMeanwhile = false;

    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.PollingConfigurationV2");
};

// The same for a page in a browser.
class WebPollingConfigurationV2 : public PollingConfigurationV2 {
public:
    using PollingConfigurationV2::PollingConfigurationV2;

protected:
    bool IsWeb() const override { return true; }
};
}

#pragma once
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/data/log.h"

namespace gs::connection {
class Connection;
}

namespace gs::configurationv2 {

// Serves the settings of the SDK from the configuration of the first generation. It has no other roots: to ask for one
// is an APIError.
class DelegatingConfigurationV2 : public di::Service, public ConfigurationV2 {
public:
    // Milliseconds.
    static constexpr int DEFAULT_POLL_TIMEOUT = 5000;

    DelegatingConfigurationV2(configuration::Configuration& configV1, connection::Connection& connection);

    data::Dictionary GsRoot() const override;
    data::Value GetConfig(const std::string&, const data::msgpack::Template&) override { Refuse(); }
    data::Value GetConfig(const std::string&, const data::Value&, const data::msgpack::Template&) override { Refuse(); }
    std::shared_ptr<engine::Asset> GetScriptableConfig(const std::string&, std::shared_ptr<engine::Asset>) override {
        Refuse();
    }
    data::Dictionary GetConfig(const std::string&) override { Refuse(); }
    void ReleaseConfig(const std::string&, bool) override { Refuse(); }
    std::vector<std::string> Labels() const override { return _configV1.Labels(); }

    // A change is anything that the server has sent, labels too. The tree holds it already.
    void Poll(PollCallback callback, int timeoutMilliseconds) override;

    std::vector<std::string> RootNames() const override { return {}; }
    void SetConfig(const std::string&, const data::Dictionary&) override { Refuse(); }
    void SetConfig(const std::string&, const data::Value&, const data::msgpack::Template&) override { Refuse(); }

private:
    [[noreturn]] static void Refuse();
    static ConfigResult ResultOf(const data::Dictionary& answer, int timeout);
    configuration::Configuration& _configV1;
    connection::Connection& _connection;
};
}

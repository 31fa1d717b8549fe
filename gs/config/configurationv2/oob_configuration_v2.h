#pragma once
#include "gs/config/configurationv2/abstract_configuration_v2.h"
#include "gs/core/oob/oob_manager.h"

namespace gs::connection {
class Connection;
}

namespace gs::configurationv2 {

// Hears what the server wishes along with the answers to other requests, and confirms what is applied in the same way.
class OOBConfigurationV2 : public AbstractConfigurationV2, public oob::OOBSource {
public:
    static constexpr const char* OOB_KEY = "c2";

    // What a request says about the configuration. The numbers are stored.
    enum OOBState {
        // Nothing. So it is while an update is under way, too.
        OOB_IDLE,
        OOB_BUSY,
        // What is applied.
        OOB_ACK,
        // That the server has to begin anew. It is said once, and again at the next start or poll if nothing came of it.
        OOB_BOOTSTRAP
    };

    OOBConfigurationV2(system::SystemServices& sys, file::FileSystem& fs, ConfigCache& cache,
                       environment::Environment& env, persist::DeviceOnlyPersistence& persistence,
                       oob::OOBManager& oobManager, net::Network& network, connection::Connection& connection)
        : AbstractConfigurationV2(sys, fs, cache, env, persistence, network), _oobManager(oobManager),
          _conn(connection) {}
    void Init() override;
    void Dispose() override;

    void Poll(PollCallback callback, int timeoutMilliseconds) override;

    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    void setBusy() override;
    void setIdle() override;
    void setAck() override;
    void OnForgotten() override { _oobState = OOB_BOOTSTRAP; }

private:
    void AskAgain();

    oob::OOBManager& _oobManager;
    connection::Connection& _conn;
    OOBState _oobState = OOB_IDLE;

    // Whoever has asked for the part of the answer that comes next.
    PollCallback _asker;
    int _timeout = -1;

    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.OOBConfigurationV2");
};

// The same for a page in a browser.
class WebOOBConfigurationV2 : public OOBConfigurationV2 {
public:
    using OOBConfigurationV2::OOBConfigurationV2;

    // Without "config.url" in the descriptor it is an APIError.
    void Init() override;

protected:
    bool IsWeb() const override { return true; }
};
}

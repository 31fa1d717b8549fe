#pragma once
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
}

namespace gs::net {

// The part that all networks share: they describe requests alike, and ask for a connection first.
class AbstractNetwork : public di::Service, public Network {
public:
    static constexpr const char* NoConnectivity = "No connectivity.";

    AbstractNetwork(system::SystemServices& sys, environment::Environment& env,
                    connection::checker::ConnectionChecker& connectionChecker);
    void Init() override;

    void Get(const std::string& id, const std::string& url, const data::Dictionary& query, float timeout,
             engine::OwnerRef owner, NetworkCallback callback, bool ignoreConnectivity) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query,
              const data::Dictionary& postData, float timeout, engine::OwnerRef owner,
              NetworkCallback callback) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query, const std::string& postData,
              float timeout, engine::OwnerRef owner, NetworkCallback callback,
              const engine::OrderedMap<std::string>& headers) override;

protected:
    // A Get or Post on its way.
    struct Call {
        std::string id;
        std::shared_ptr<engine::HttpRequest> request;
        float timeout;
        engine::OwnerRef owner;
        NetworkCallback callback;

        void Answer(NetworkCallbackStatus status, const data::Dictionary& data);
        void Fail(const std::string& error);
    };

    // Sends it and answers it, now or later.
    virtual void Exchange(std::shared_ptr<Call> call) = 0;

    virtual std::vector<std::pair<std::string, std::string>> FieldsOf(const data::Dictionary& form) const;

    // Answers whether there is a connection, after a new probe if the last one found none.
    void checkConnection(bool ignoreConnectivity, engine::Callback<void(bool isConnected)> callback);

    static std::shared_ptr<engine::HttpRequest> CreateRequest(const NetworkRequest& request);

    environment::Environment& _env;

private:
    void Start(std::shared_ptr<Call> call, bool ignoreConnectivity = false);

    // Devices on which nobody asks for a connection.
    bool IsAlwaysConnected() const;

    system::SystemServices& _sys;
    connection::checker::ConnectionChecker& _connectionChecker;
    log::Logger _logger = LoggerFactory::GetLogger("gs.net.AbstractNetwork");
};
}

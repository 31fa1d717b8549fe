#pragma once
#include "gs/core/connection/connection_checker.h"
#include "gs/core/net/network_request.h"
#include "gs/core/net/network_response.h"

namespace gs::net {

// How a Get or Post ended. A bad request is one that the server refused.
ENGINE_ENUM(NetworkCallbackStatus, Success, Error, BadRequest)

// Receives {"id", "result", "responseCode", "server"}, or {"id", "error"} if there was no answer.
using NetworkCallback = engine::Callback<void(NetworkCallbackStatus status, const data::Dictionary& data)>;

// The SDK's way to web servers. Unless a request says otherwise, it is only sent if there is a connection.
class Network {
public:
    virtual ~Network() = default;

    // The id comes back with the answer. The time-out is in seconds without progress.
    virtual void Get(const std::string& id, const std::string& url, const data::Dictionary& query, float timeout,
                     engine::OwnerRef owner, NetworkCallback callback, bool ignoreConnectivity = false) = 0;

    // Posts a form.
    virtual void Post(const std::string& id, const std::string& url, const data::Dictionary& query,
                      const data::Dictionary& postData, float timeout, engine::OwnerRef owner,
                      NetworkCallback callback) = 0;

    // Posts bytes.
    virtual void Post(const std::string& id, const std::string& url, const data::Dictionary& query,
                      const std::string& postData, float timeout, engine::OwnerRef owner, NetworkCallback callback,
                      const engine::OrderedMap<std::string>& headers) = 0;

    // Sends a request. Whatever happens, its callback is called once.
    virtual void Load(std::shared_ptr<NetworkRequest> request) = 0;

    // Ends a request that has a number, without a word to its callback. Any other number is ignored.
    virtual void Cancel(std::uint32_t requestId) = 0;

    engine::Handlers<const connection::checker::ConnectionStatusEventArgs&> OnConnectionStatusChange;
};
inline const di::Register<Network> networkInterface("gs.net.Network");
}

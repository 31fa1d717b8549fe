#include "gs/core/net/offline_network.h"
#include "gs/data/data.h"

namespace gs::net {
namespace {
const di::Register<OfflineNetwork> registered("gs.net.OfflineNetwork");

void Fail(const std::string& id, const engine::OwnerRef& owner, NetworkCallback& callback) {
    if (callback && owner.Alive())
        callback(NetworkCallbackStatus::Error, data::Data::Obj("id", id, "error", "Timeout error."));
}
}

void OfflineNetwork::Get(const std::string& id, const std::string&, const data::Dictionary&, float,
                         engine::OwnerRef owner, NetworkCallback callback, bool) {
    Fail(id, owner, callback);
}
void OfflineNetwork::Post(const std::string& id, const std::string&, const data::Dictionary&, const data::Dictionary&,
                          float, engine::OwnerRef owner, NetworkCallback callback) {
    Fail(id, owner, callback);
}
void OfflineNetwork::Post(const std::string& id, const std::string&, const data::Dictionary&, const std::string&, float,
                          engine::OwnerRef owner, NetworkCallback callback, const engine::OrderedMap<std::string>&) {
    Fail(id, owner, callback);
}

void OfflineNetwork::Load(std::shared_ptr<NetworkRequest> request) {
    NetworkResponse response(request->RequestId);
    response.Result = NetworkResult::ConnectFailure;
    response.ErrorMessage = "offline mode";
    if (request->Callback && request->Owner.Alive()) request->Callback(response);
}
}

#pragma once
#include "gs/core/net/network.h"

namespace gs::net {

// For running without any network: each request fails within its call.
class OfflineNetwork : public di::Service, public Network {
public:
    void Get(const std::string& id, const std::string& url, const data::Dictionary& query, float timeout,
             engine::OwnerRef owner, NetworkCallback callback, bool ignoreConnectivity) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query,
              const data::Dictionary& postData, float timeout, engine::OwnerRef owner,
              NetworkCallback callback) override;
    void Post(const std::string& id, const std::string& url, const data::Dictionary& query, const std::string& postData,
              float timeout, engine::OwnerRef owner, NetworkCallback callback,
              const engine::OrderedMap<std::string>& headers) override;
    void Load(std::shared_ptr<NetworkRequest> request) override;
    void Cancel(std::uint32_t) override {}
};
}

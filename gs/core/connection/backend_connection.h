/*
 * Declares the connection that stands between three parties. Services call post and cancel, the
 * worker asks hasWork and calls doWork, and the backend reports through onResponse and
 * onDisconnect. All of these meet in the queue and the map, which hold the same requests.
 */
#pragma once
#include "gs/core/backend/backend.h"
#include "gs/core/connection/connection.h"
#include "gs/core/worker/worker.h"
#include "gs/data/log.h"
#include <map>
#include <vector>

namespace gs::oob {
class OOBManager;
}
namespace gs::system {
class SystemServices;
}

namespace gs::connection {

// Queues requests and lets a worker hand them to the backend.
class BackendConnection : public di::Service,
                          public Connection,
                          public backend::BackendDelegate,
                          public worker::WorkerDelegate {
public:
    BackendConnection(system::SystemServices& sys, backend::Backend& backend, oob::OOBManager& oob,
                      worker::Worker& worker);
    void Dispose() override;

    std::optional<std::string> ClientId() const override { return _backend.ClientId(); }
    std::uint32_t post(const std::string& name, const data::Dictionary& parameters, engine::OwnerRef owner,
                       ConnectionCallback callback, int timeout, bool immediate, bool deferOOB) override;
    void cancel(std::uint32_t requestId) override;

    void onResponse(std::uint32_t requestId, const data::Dictionary& parameters) override;
    void onDisconnect() override;

    bool hasWork(const worker::Worker& worker) override;
    void doWork(worker::Worker& worker) override;
    void idle(const worker::Worker&) override {}

private:
    using RequestPtr = std::shared_ptr<Request>;
    void SendPending();
    void Send(const RequestPtr& request);
    // The one place where a request leaves both the queue and the map. The caller must pass a
    // pointer of its own, not the map's entry, which is erased inside.
    void Release(const RequestPtr& request);
    static void StopTimer(Request& request);
    void RequestTimeout(std::uint32_t requestId);
    static data::Dictionary AnswerOf(const data::Dictionary& parameters);

    system::SystemServices& _sys;
    backend::Backend& _backend;
    oob::OOBManager& _oob;
    worker::Worker& _worker;

    // All requests without an answer, in the order in which they were posted.
    std::vector<RequestPtr> _queue;

    // The same requests by their ids, so that an answer, a time-out or a cancel finds its request
    // without a search of the queue. Change both together.
    std::map<std::uint32_t, RequestPtr> _requests;
    // The id of the next request. The first one gets 0, so 0 can't stand for "no request".
    std::uint32_t _requestCounter = 0;
    log::Logger _logger = LoggerFactory::GetLogger("gs.connection.BackendConnection");
};
}

/*
 * Queues requests from post and sends them to the backend when the worker calls doWork, which
 * connects first if there is no connection. A request stays in _queue and _requests until an
 * answer, a time-out or a cancel releases it; sending only clears its Pending flag. That lets
 * onDisconnect mark whatever is unanswered for sending again. Callbacks may end the SDK, so code
 * that needs this object after one checks a Ref to it first.
 */
#include "gs/core/connection/backend_connection.h"
#include "engine/base/log.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network_response.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::connection {

using data::Data;

namespace {
const di::Register<BackendConnection, system::SystemServices, backend::Backend, oob::OOBManager, worker::Worker>
    registered("gs.connection.BackendConnection");

constexpr int RetryDelay = 5000;
}

std::string Request::ToString() const {
    return data::Format("[Request: RequestId={0}, Name={1}, Params={2}, Timeout={3}, Pending={4}, DeferOOB={5}]",
                        RequestId, Name, log::Discreet(Params), Timeout, Pending, DeferOOB);
}

BackendConnection::BackendConnection(system::SystemServices& sys, backend::Backend& backend, oob::OOBManager& oob,
                                     worker::Worker& worker)
    : _sys(sys), _backend(backend), _oob(oob), _worker(worker) {
    _backend.SetDelegate(this);
    _worker.SetDelegate(this);
}

void BackendConnection::Dispose() { _worker.stop(); }

std::uint32_t BackendConnection::post(const std::string& name, const data::Dictionary& parameters,
                                      engine::OwnerRef owner, ConnectionCallback callback, int timeout, bool immediate,
                                      bool deferOOB) {
    _oob.processRequest(parameters);
    auto request = std::make_shared<Request>();
    request->RequestId = _requestCounter++;
    request->Name = name;
    request->Params = parameters;
    request->Owner = owner;
    request->Callback = std::move(callback);
    request->Timeout = timeout;
    request->DeferOOB = deferOOB;
    _queue.push_back(request);
    _requests[request->RequestId] = request;
    // The request must be in the queue and the map by now, because an immediate one may be sent,
    // and even answered, within this call.
    _worker.notify(immediate);
    // Read through the local pointer, since the request may already have been answered and
    // released.
    return request->RequestId;
}

void BackendConnection::cancel(std::uint32_t requestId) {
    auto found = _requests.find(requestId);
    if (found == _requests.end()) throw APIError(data::Format("Request {0} not found", requestId));
    // A copy, because Release erases the map's entry and with it the pointer that found refers to.
    RequestPtr request = found->second;
    _backend.cancelRequest(requestId);
    Release(request);
}

void BackendConnection::StopTimer(Request& request) {
    // The exchange empties the member before the call, so a timer is cancelled at most once
    // however often this runs.
    if (auto cancel = std::exchange(request.CancelTimer, nullptr)) cancel();
}

void BackendConnection::Release(const RequestPtr& request) {
    StopTimer(*request);
    // Tells SendPending, which may still hold the request in its copy of the queue, to pass over
    // it.
    request->IsReleased = true;
    std::erase(_queue, request);
    _requests.erase(request->RequestId);
}

bool BackendConnection::hasWork(const worker::Worker&) {
    // Requests that were sent and wait for their answer don't count as work. With three in the
    // queue, of which two are sent, the third alone makes this true.
    return std::ranges::any_of(_queue, [](const RequestPtr& request) { return request->Pending; });
}

void BackendConnection::doWork(worker::Worker&) {
    if (_backend.isConnected()) return SendPending();
    auto succeed = [this] {
        _logger.Debug("connectCallback(): q={0}", _queue.size());
        // Sends nothing itself. The requests go out in a later doWork, which then finds the
        // connection made.
        _worker.resume(0);
    };
    auto fail = [this](const std::string& message) {
        _logger.Debug("connectErrorCallback({0}), retrying in 5s", message);
        _worker.resume(RetryDelay);
    };
    _backend.connect(succeed, fail);
}

void BackendConnection::SendPending() {
    _logger.Debug("sendPending(): q={0}", _queue.size());
    // A request may be answered while it is sent, and whoever hears of that may end the SDK.
    engine::Ref<BackendConnection> self(this);
    // A copy, because an answer erases its request from the queue and a callback may post new
    // ones. Those are not in the copy and wait for a later round.
    for (auto& request : std::vector(_queue)) {
        if (request->Pending && !request->IsReleased) Send(request);
        if (!self) return;
    }
    _worker.resume(0);
}

void BackendConnection::Send(const RequestPtr& request) {
    if (_logger.IsDebugEnabled()) _logger.Debug("RequestSend: q={0} r={1}", _queue.size(), request->ToString());
    // Cleared before the sending, so that an onDisconnect that comes during it can set the flag
    // again and have the request resent.
    request->Pending = false;
    // It may have been sent before, over a connection that was lost.
    StopTimer(*request);
    // The time counts from the sending, not from the post, and starts anew with each resend. With
    // a time-out of 5000, a request resent after 3000 gets another 5000. The timer keeps the id
    // and not the request, so if it fires for one that is gone, it finds nothing.
    if (request->Timeout > 0)
        request->CancelTimer =
            _sys.DelayedExecution(this, request->Timeout, [this, id = request->RequestId] { RequestTimeout(id); });
    try {
        _backend.sendRequest(request);
    } catch (...) {
        // One request that can't be sent must not hold up the others.
        onResponse(request->RequestId, Data::Obj("_error", MessageOf(std::current_exception())));
    }
}

void BackendConnection::RequestTimeout(std::uint32_t requestId) {
    auto found = _requests.find(requestId);
    if (found == _requests.end()) return;
    RequestPtr request = found->second;
    if (_logger.IsDebugEnabled()) _logger.Debug("requestTimeout(): q={0} r={1}", _queue.size(), request->ToString());
    // This timer has just fired. Emptying the member keeps Release from cancelling it.
    request->CancelTimer = nullptr;
    Release(request);
    // The backend isn't told, so an answer may still arrive later. onResponse then no longer finds
    // the id and ignores it.
    if (request->Callback && request->Owner.Alive()) request->Callback(Data::Obj("timeout", true));
}

data::Dictionary BackendConnection::AnswerOf(const data::Dictionary& parameters) {
    auto result = Data::Opt<net::NetworkResult>(parameters, "_networkResult", net::NetworkResult::Unknown);
    int status = Data::Opt<int>(parameters, "_statusCode", -1);
    // The presence of "_error" alone decides, not the status code. An answer with "_statusCode"
    // 500 and no "_error" is passed on as a success with status 500. A status of -1 means that
    // none was given.
    if (!parameters.Has("_error"))
        return Data::Obj("params", parameters, "networkResult", result, "statusCode", status, "success", true);
    return Data::Obj("error", Data::Opt<data::Value>(parameters, "_error"), "networkResult", result, "statusCode",
                     status, "networkMessage", Data::Opt<data::Value>(parameters, "_networkMessage"), "success", false);
}

void BackendConnection::onResponse(std::uint32_t requestId, const data::Dictionary& parameters) {
    auto found = _requests.find(requestId);
    if (found == _requests.end())
        return _logger.Debug("onResponse(): q={0} i={1} r=gone, ignoring...", _queue.size(), requestId);
    RequestPtr request = found->second;
    if (_logger.IsDebugEnabled())
        _logger.Debug("onResponse(): q={0} i={1} r={2} p={3}", _queue.size(), requestId, request->ToString(),
                      log::Discreet(parameters));
    // Released before anyone hears of the answer, so a second answer is ignored and a cancel from
    // within the callback throws an APIError. The local pointer keeps the request and its callback
    // alive until the end of this method.
    Release(request);
    engine::Ref<BackendConnection> self(this);
    if (!request->DeferOOB) _oob.processResponse(parameters);
    if (request->Callback && request->Owner.Alive())
        engine::Guard("the callback of a request", [&] { request->Callback(AnswerOf(parameters)); });
    // The callback may have ended the SDK, and _oob must not be reached through an object that is
    // gone.
    if (request->DeferOOB && self) _oob.processResponse(parameters);
}

void BackendConnection::onDisconnect() {
    _logger.Debug("onDisconnect(): c={0} q={1} reconnecting...", _backend.isConnected(), _queue.size());
    // This includes requests that were already sent, as their answers can't come over the lost
    // connection. Their timers run on until they are sent again, so they can still time out while
    // there is no connection.
    for (auto& request : _queue) request->Pending = true;
    _worker.restart();
}
}

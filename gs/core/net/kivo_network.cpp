#include "gs/core/net/kivo_network.h"
#include "engine/base/clock.h"
#include "engine/net/http_request.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/download_handler_stream.h"
#include "gs/core/net/network_utils.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include <algorithm>
#include <map>

namespace gs::system {

using net::NetworkResult;

// Watches over requests, each in a routine of its own.
class KivoNetworkComponent : public engine::Component {
public:
    using Callback = engine::Callback<void(NetworkResult result)>;
    using Stream = std::shared_ptr<net::AbstractDownloadHandlerStream>;

    // A request whose answer goes into a stream ends when that is written.
    void WaitForRequest(std::shared_ptr<engine::HttpRequest> request, float timeout, Callback callback,
                        std::uint32_t requestId = net::NetworkRequest::NoId, Stream stream = nullptr) {
        bool hasId = requestId != net::NetworkRequest::NoId;
        if (hasId && !_requestCancelMark.emplace(requestId, false).second)
            throw DuplicateKeyError(data::Format("Request {0} is already under way", requestId));
        auto waiting = std::make_shared<Waiting>(
            Waiting{std::move(request), timeout, std::move(callback), requestId, std::move(stream)});
        Start(&KivoNetworkComponent::Wait, std::move(waiting));
    }

    void CancelRequest(std::uint32_t requestId) {
        if (auto found = _requestCancelMark.find(requestId); found != _requestCancelMark.end()) found->second = true;
    }

private:
    struct Waiting {
        std::shared_ptr<engine::HttpRequest> request;
        float timeout;
        Callback callback;
        std::uint32_t requestId;
        Stream stream;

        bool HasFailedToWrite() const { return stream && stream->HasFailed(); }
        bool IsOver() const { return request->Done() && (!stream || stream->IsCompleted()); }
    };

    bool IsCancelled(std::uint32_t requestId) const {
        auto found = _requestCancelMark.find(requestId);
        return found != _requestCancelMark.end() && found->second;
    }

    // However long an answer takes, it is awaited as long as something moves.
    engine::Routine Wait(std::shared_ptr<Waiting> waiting) {
        engine::HttpRequest& request = *waiting->request;
        double deadline = engine::Time->GameTime() + waiting->timeout;
        auto result = NetworkResult::Unknown;
        request.Send();
        double upload = request.UploadProgress();
        double download = request.DownloadProgress();
        while (!waiting->IsOver() && !IsCancelled(waiting->requestId)) {
            bool isUploading = upload < 1;
            double& before = isUploading ? upload : download;
            double progress = isUploading ? request.UploadProgress() : request.DownloadProgress();
            if (progress != before) deadline = engine::Time->GameTime() + waiting->timeout;
            before = progress;
            // What has arrived is written, however long that takes.
            if (engine::Time->GameTime() >= deadline && !request.Done()) {
                result = NetworkResult::Timeout;
                break;
            }
            co_await engine::EndOfFrame();
        }

        bool isCancelled = IsCancelled(waiting->requestId);
        _requestCancelMark.erase(waiting->requestId);
        bool isOpen = result == NetworkResult::Unknown && !waiting->HasFailedToWrite();
        if (isOpen && request.Failed())
            result = NetworkResult::ConnectFailure;
        else if (isOpen && request.Status() >= 100 && request.Status() < 600)
            result = NetworkResult::Success;
        if (!isCancelled) waiting->callback(result);
        request.Abort();
    }

    // Says of each request with a number whether it was cancelled.
    std::map<std::uint32_t, bool> _requestCancelMark;
};
namespace {
const engine::Register<KivoNetworkComponent> component("gs.system.KivoNetworkComponent");
}
}

namespace gs::net {

using data::Data;

namespace {
const di::Register<KivoNetwork, system::SystemServices, environment::Environment,
                   connection::checker::ConnectionChecker>
    registered("gs.net.KivoNetwork");

// None if the answer is kept in memory.
std::shared_ptr<AbstractDownloadHandlerStream> StreamFor(const NetworkRequest& request) {
    if (!request.DownloadStream) return nullptr;
    if (request.StreamUseAsync) return std::make_shared<DownloadHandlerAsyncStream>(request.DownloadStream);
    return std::make_shared<DownloadHandlerStream>(request.DownloadStream);
}

data::Dictionary TreeOf(const engine::OrderedMap<std::string>& texts) {
    data::Dictionary tree = data::Dictionary::New();
    for (auto& [name, value] : texts) tree.Set(name, value);
    return tree;
}
}

void KivoNetwork::Dispose() { engine::Destroy(_object); }

system::KivoNetworkComponent* KivoNetwork::Component() {
    if (!_component) {
        _object = engine::SceneObject::Make(_env.Qualify("gsKivoNetwork"));
        if (!_object) return nullptr;
        _object->SetPersistent(true);
        _component = _object->Add<system::KivoNetworkComponent>();
    }
    return _component.Get();
}

void KivoNetwork::Exchange(std::shared_ptr<Call> call) {
    auto* component = Component();
    if (!component) return call->Fail("Request error.");
    auto finish = [call](NetworkResult result) { ProcessResult(*call, result); };
    component->WaitForRequest(call->request, call->timeout, finish);
}

void KivoNetwork::ProcessResult(Call& call, NetworkResult result) {
    const engine::HttpRequest& request = *call.request;
    if (result == NetworkResult::Timeout) return call.Fail("Timeout error.");
    if (result != NetworkResult::Success)
        return call.Fail(request.Error().empty() ? "Request error." : request.Error());
    int code = request.Status();
    auto status = NetworkCallbackStatus::Success;
    if (code == 400 || code == 403)
        status = NetworkCallbackStatus::BadRequest;
    else if (code < 200 || code > 299)
        status = NetworkCallbackStatus::Error;
    auto server = request.Header("Server");
    call.Answer(status, Data::Obj("id", call.id, "result", request.Body(), "responseCode", std::int64_t(code), "server",
                                  server ? data::Value(*server) : data::Value()));
}

void KivoNetwork::Post(const std::string& id, const std::string& url, const data::Dictionary& query,
                       const std::string& postData, float timeout, engine::OwnerRef owner, NetworkCallback callback,
                       const engine::OrderedMap<std::string>& headers) {
    if (!postData.empty())
        return AbstractNetwork::Post(id, url, query, postData, timeout, owner, std::move(callback), headers);
    _logger.Warn("Post() post data is empty or null. Calling Get() method");
    Get(id, url, query, timeout, owner, std::move(callback), false);
}

void KivoNetwork::Load(std::shared_ptr<NetworkRequest> request) {
    if (_logger.IsDebugEnabled())
        _logger.Debug("Load() id={0} url={1} q={2}", request->RequestId, log::DiscreetAddress(request->Url),
                      log::Discreet(TreeOf(request->Query)));
    _unsent.push_back(request);
    checkConnection(request->IgnoreConnectivity, [this, request](bool isConnected) {
        auto found = std::ranges::find(_unsent, request);
        // It was cancelled while a probe was under way.
        if (found == _unsent.end()) return;
        _unsent.erase(found);
        NetworkResponse refused(NetworkRequest::NoId);
        if (isConnected) {
            // Whoever asked may be waiting in another frame by now, so a failure has to reach the callback too.
            try {
                return Send(request);
            } catch (const std::exception& error) {
                refused.Result = NetworkResult::Unknown;
                refused.ErrorMessage = error.what();
            }
        } else {
            refused.Result = NetworkResult::ConnectFailure;
            refused.Status = 408;
            refused.ErrorMessage = NoConnectivity;
        }
        if (request->Callback && request->Owner.Alive()) request->Callback(refused);
    });
}

void KivoNetwork::Send(const std::shared_ptr<NetworkRequest>& request) {
    auto sent = CreateRequest(*request);
    auto stream = StreamFor(*request);
    sent->SetReceiver(stream);
    auto finish = [this, request, sent](NetworkResult result) {
        _logger.Debug("Load callback: id={0} result={1}", request->RequestId, engine::NameOf(result));
        if (request->Callback && request->Owner.Alive())
            request->Callback(CreateNetworkResponse(result, *sent, request->RequestId));
    };
    auto* component = Component();
    if (!component) throw APIError("The app is ending");
    component->WaitForRequest(sent, float(request->Timeout) / 1000, finish, request->RequestId, std::move(stream));
}

void KivoNetwork::Cancel(std::uint32_t requestId) {
    if (requestId == NetworkRequest::NoId) return;
    std::erase_if(_unsent, [&](auto& request) { return request->RequestId == requestId; });
    if (_component) _component->CancelRequest(requestId);
}

NetworkResponse KivoNetwork::CreateNetworkResponse(NetworkResult result, const engine::HttpRequest& request,
                                                   std::uint32_t requestId) const {
    NetworkResponse response(requestId);
    response.Status = request.Status();
    if (result == NetworkResult::Success) {
        response.SetHeaders(GetHeaders(request));
        response.Body = request.Body();
    } else {
        response.Result = result;
        response.ErrorMessage = request.Error();
    }
    return response;
}

engine::OrderedMap<std::string> KivoNetwork::GetHeaders(const engine::HttpRequest& request) const {
    engine::OrderedMap<std::string> headers;
    for (auto& [name, value] : request.Headers()) headers[name] = value;
    data::Dictionary inBody;
    // Most answers have none there and needn't be read for it.
    if (request.Body().find("\"_h\"") != std::string::npos) {
        try {
            auto tree = data::JSON::Parse(request.Body()).AsDictionary();
            const data::Value* found = tree ? tree.Find("_h") : nullptr;
            if (found) inBody = found->AsDictionary();
        } catch (const Error& error) {
            _logger.Debug("The body has no headers: {0}", error.TypeName());
        }
    }
    if (inBody)
        for (auto [name, value] : inBody)
            if (!value.IsNull()) headers[name] = data::Format("{0}", value);
    if (_logger.IsDebugEnabled())
        _logger.Debug("Headers: done={0} _h={1} all={2}", request.Done(), log::Discreet(inBody),
                      log::Discreet(TreeOf(headers)));
    return headers;
}
}

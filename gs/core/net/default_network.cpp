#include "gs/core/net/default_network.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/net/http_request.h"
#include "gs/core/environment/environment.h"
#include "gs/core/net/download_handler_stream.h"
#include "gs/core/net/http_date.h"
#include "gs/core/net/network_utils.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::net {

using data::Data;

namespace {
const di::Register<DefaultNetwork, system::SystemServices, environment::Environment,
                   connection::checker::ConnectionChecker>
    registered("gs.net.DefaultNetwork");

bool IsErrorStatus(int status) { return status >= 400; }

NetworkResponse Refuse(NetworkResult result, int status, const std::string& error) {
    NetworkResponse response(NetworkRequest::NoId);
    response.Result = result;
    response.Status = status;
    response.ErrorMessage = error;
    return response;
}
}

void DefaultNetwork::Exchange(std::shared_ptr<Call> call) {
    auto send = [call] { call->request->SendAndWait(int(call->timeout * 1000)); };
    auto answer = [call] {
        const engine::HttpRequest& request = *call->request;
        if (request.Failed()) return call->Fail(request.Error());
        if (IsErrorStatus(request.Status()))
            return call->Fail(data::Format("The server answers with status {0}", request.Status()));
        call->Answer(NetworkCallbackStatus::Success, Data::Obj("id", call->id, "result", request.Body()));
    };
    engine::RunOnWorker(this, send, answer);
}

std::vector<std::pair<std::string, std::string>> DefaultNetwork::FieldsOf(const data::Dictionary& form) const {
    std::vector<std::pair<std::string, std::string>> fields;
    for (auto& [name, value] : NetworkUtils::ToNameValueCollection(form)) fields.emplace_back(name, value.value_or(""));
    return fields;
}

void DefaultNetwork::Load(std::shared_ptr<NetworkRequest> request) {
    checkConnection(request->IgnoreConnectivity, [request](bool isConnected) {
        NetworkResponse response =
            isConnected ? Exchange(*request) : Refuse(NetworkResult::ConnectFailure, 408, NoConnectivity);
        if (request->Callback && request->Owner.Alive()) request->Callback(response);
    });
}

NetworkResponse DefaultNetwork::Exchange(const NetworkRequest& request) {
    try {
        auto sent = CreateWebRequest(request);
        bool isInTime = sent->SendAndWait(request.Timeout);
        return CreateNetworkResponse(*sent, isInTime);
    } catch (const std::exception& error) {
        return Refuse(NetworkResult::Unknown, 0, error.what());
    }
}

void DefaultNetwork::Cancel(std::uint32_t requestId) { _logger.Debug("Cancel() requestId={0}", requestId); }

std::shared_ptr<engine::HttpRequest> DefaultNetwork::CreateWebRequest(const NetworkRequest& request) {
    auto sent = CreateRequest(request);
    if (request.DownloadStream) sent->SetReceiver(std::make_shared<DownloadHandlerStream>(request.DownloadStream));
    bool hasAgent = false;
    for (auto& [name, value] : request.Headers) {
        if (engine::EqualsIgnoringCase(name, "User-Agent")) hasAgent = true;
        if (engine::EqualsIgnoringCase(name, "If-Modified-Since"))
            sent->SetHeader(name, HttpDate::ToString(HttpDate::Parse(value)));
    }
    if (!hasAgent) sent->SetHeader("User-Agent", UserAgent);
    return sent;
}

NetworkResponse DefaultNetwork::CreateNetworkResponse(const engine::HttpRequest& request, bool isInTime) {
    NetworkResponse response(NetworkRequest::NoId);
    if (!isInTime || request.Failed()) {
        response.Result = request.Status() ? NetworkResult::Unknown : NetworkResult::ConnectFailure;
        if (!isInTime) response.Result = NetworkResult::Timeout;
        return response;
    }
    engine::OrderedMap<std::string> headers;
    for (auto& [name, value] : request.Headers()) {
        std::string& all = headers[engine::ToLower(name)];
        all += (all.empty() ? "" : ", ") + value;
    }
    response.SetHeaders(headers);
    response.Status = request.Status();
    response.Body = request.Body();
    AddBodyHeaders(response);
    if (IsErrorStatus(response.Status)) response.Result = NetworkResult::ConnectFailure;
    return response;
}

void DefaultNetwork::AddBodyHeaders(NetworkResponse& response) {
    auto body = response.GetJSONBody().AsDictionary();
    const data::Value* found = body ? body.Find("_h") : nullptr;
    auto inBody = found ? found->AsDictionary() : nullptr;
    if (!inBody) return;
    engine::OrderedMap<std::string> headers = response.Headers();
    for (auto [name, value] : inBody) headers[engine::ToLower(name)] = data::Format("{0}", value);
    response.SetHeaders(headers);
}
}

#include "gs/core/net/abstract_network.h"
#include "engine/net/http_request.h"
#include "gs/core/device_info.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network_utils.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"

namespace gs::net {

using data::Data;

AbstractNetwork::AbstractNetwork(system::SystemServices& sys, environment::Environment& env,
                                 connection::checker::ConnectionChecker& connectionChecker)
    : _env(env), _sys(sys), _connectionChecker(connectionChecker) {}

bool AbstractNetwork::IsAlwaysConnected() const {
    const DeviceInfo& device = _sys.DeviceInfo();
    return device.Platform() == system::Platform::Web || device.DeviceModel() == "jenkins";
}

void AbstractNetwork::Init() {
    if (IsAlwaysConnected()) return;
    auto tell = [this](const connection::checker::ConnectionStatusEventArgs& status) {
        OnConnectionStatusChange.Invoke(status);
    };
    _connectionChecker.OnConnectionStatusChange.Register(this, tell);
    _connectionChecker.Ping(*this, this, {});
}

void AbstractNetwork::checkConnection(bool ignoreConnectivity, engine::Callback<void(bool isConnected)> callback) {
    if (ignoreConnectivity || IsAlwaysConnected() || _connectionChecker.hasConnectivity()) return callback(true);
    _connectionChecker.Ping(*this, this, std::move(callback));
}

void AbstractNetwork::Call::Answer(NetworkCallbackStatus status, const data::Dictionary& data) {
    if (callback && owner.Alive()) callback(status, data);
}
void AbstractNetwork::Call::Fail(const std::string& error) {
    Answer(NetworkCallbackStatus::Error, Data::Obj("id", id, "error", error));
}

void AbstractNetwork::Start(std::shared_ptr<Call> call, bool ignoreConnectivity) {
    call->request->SetLimit(NetworkRequest::SmallAnswer);
    checkConnection(ignoreConnectivity, [this, call](bool isConnected) {
        if (isConnected)
            Exchange(call);
        else
            call->Fail(NoConnectivity);
    });
}

void AbstractNetwork::Get(const std::string& id, const std::string& url, const data::Dictionary& query, float timeout,
                          engine::OwnerRef owner, NetworkCallback callback, bool ignoreConnectivity) {
    if (_logger.IsDebugEnabled()) _logger.Debug("Get() id={0} url={1} q={2}", id, url, log::Discreet(query));
    auto request = engine::HttpRequest::Get(NetworkUtils::GenerateUrlWithQuery(url, query));
    Start(std::make_shared<Call>(Call{id, request, timeout, owner, std::move(callback)}), ignoreConnectivity);
}

std::vector<std::pair<std::string, std::string>> AbstractNetwork::FieldsOf(const data::Dictionary& form) const {
    return NetworkUtils::ToWWWForm(form);
}

void AbstractNetwork::Post(const std::string& id, const std::string& url, const data::Dictionary& query,
                           const data::Dictionary& postData, float timeout, engine::OwnerRef owner,
                           NetworkCallback callback) {
    if (_logger.IsDebugEnabled())
        _logger.Debug("Post() id={0} url={1} q={2} d={3}", id, url, log::Discreet(query), log::Discreet(postData));
    if (!postData) return _logger.Error("Post data cannot be null. {0}, {1}, {2}", id, url, log::Discreet(query));
    auto request = engine::HttpRequest::PostForm(NetworkUtils::GenerateUrlWithQuery(url, query), FieldsOf(postData));
    Start(std::make_shared<Call>(Call{id, request, timeout, owner, std::move(callback)}));
}

void AbstractNetwork::Post(const std::string& id, const std::string& url, const data::Dictionary& query,
                           const std::string& postData, float timeout, engine::OwnerRef owner, NetworkCallback callback,
                           const engine::OrderedMap<std::string>& headers) {
    if (_logger.IsDebugEnabled())
        _logger.Debug("Post() id={0} url={1} q={2} d={3} bytes", id, url, log::Discreet(query), postData.size());
    auto request = engine::HttpRequest::Post(NetworkUtils::GenerateUrlWithQuery(url, query), postData);
    for (auto& [name, value] : headers) request->SetHeader(name, value);
    Start(std::make_shared<Call>(Call{id, request, timeout, owner, std::move(callback)}));
}

std::shared_ptr<engine::HttpRequest> AbstractNetwork::CreateRequest(const NetworkRequest& request) {
    bool isPost = request.Method == NetworkRequestMethod::Post;
    auto sent = isPost ? engine::HttpRequest::Post(request.BuildUrl(), request.Body)
                       : engine::HttpRequest::Get(request.BuildUrl());
    sent->SetExpectContinue(request.UseHttpContinue);
    sent->SetCookies(request.CookieContainer);
    if (request.AnswerLimit || !request.DownloadStream)
        sent->SetLimit(request.AnswerLimit.value_or(NetworkRequest::SmallAnswer));
    for (auto& [name, value] : request.Headers) sent->SetHeader(name, value);
    return sent;
}
}

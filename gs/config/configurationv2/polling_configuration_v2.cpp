/*
 * Asks a web service which config this client should have, by a POST that goes out when Poll is
 * called. Poll builds the request from the client's and the server's information and the cached
 * marks, OnResponse turns the answer into wishes, and redeem of the base class takes over from
 * there. The server's new mark waits in _newPushFP and replaces _cachedPushFP once the result is
 * an update or unchanged. Two flags follow changes of the information, one of them for the time a
 * request is under way, so that an answer can't wipe out a change it doesn't know of.
 */
#include "gs/config/configurationv2/polling_configuration_v2.h"
#include "gs/config/configurationv2/config_cache.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/services/client_information.h"
#include "gs/core/services/server_information.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/numeric_utils.h"
#include "gs/state/file/file_system.h"

namespace gs::configurationv2 {

using data::Data;
using net::NetworkResult;
using Code = ConfigResult::Code;

namespace {
// The types behind T stand in the order of the constructor's parameters. One list serves both
// classes, because the web one inherits the constructor.
template <class T> using Registered =
    di::Register<T, system::SystemServices, file::FileSystem, ConfigCache, environment::Environment,
                 persist::DeviceOnlyPersistence, net::Network, services::ClientInformation,
                 services::ServerInformation>;
const Registered<PollingConfigurationV2> registered("gs.configurationv2.PollingConfigurationV2");
const Registered<WebPollingConfigurationV2> registeredWeb("gs.configurationv2.WebPollingConfigurationV2");

// None for anything else than a dictionary.
data::Dictionary BodyOf(const net::NetworkResponse& response) {
    try {
        return data::JSON::Parse(response.Body).AsDictionary();
    } catch (const Error&) {
        // OnResponse puts an empty dictionary in its place. So an error page that isn't JSON is
        // still reported by its status, and a 204 without a body counts as an answer without
        // wishes.
        return {};
    }
}
}

void PollingConfigurationV2::Init() {
    AbstractConfigurationV2::Init();
    // Both flags are needed: _changed is what gets stored and sent, and _changedMeanwhile is what
    // remains of it when the answer to a running request comes in.
    auto note = [this](const services::InformationChangedArgs&) {
        _changed = true;
        _changedMeanwhile = true;
        Save();
    };
    _clientInfo.InformationChanged.Register(this, note);
    _serverInfo.InformationChanged.Register(this, note);
}

void PollingConfigurationV2::recover(const std::string& key, std::uint32_t storedVersion,
                                     const data::Dictionary& blob) {
    AbstractConfigurationV2::recover(key, storedVersion, blob);
    // With version 0 the blob isn't read, and the mark and the flag keep the values they have.
    if (!storedVersion) return;
    _cachedPushFP = Data::Opt<std::int64_t>(blob, "p");
    _changed = Data::Opt<bool>(blob, "c");
}

data::Dictionary PollingConfigurationV2::persist(const std::string& key) {
    data::Dictionary blob = AbstractConfigurationV2::persist(key);
    // Added to the dictionary of the base class, so its keys must differ from these two.
    // _newPushFP and _changedMeanwhile are left out, as they mean something only while a request
    // runs.
    blob.Set("p", _cachedPushFP);
    blob.Set("c", _changed);
    return blob;
}

void PollingConfigurationV2::OnForgotten() {
    _cachedPushFP = 0;
    // The next request then says "changed", even if the information is the same as before.
    _changed = true;
}

data::Dictionary PollingConfigurationV2::BuildRequest() const {
    // The mark goes out twice, as it is under "pushId" and by NameOf under "pushID". The keys
    // differ in the case of one letter, and OnResponse reads both.
    auto request = Data::Obj("client", _clientInfo.GetMap(), "server", _serverInfo.GetMap(), "pushId", _cachedPushFP,
                             "pushID", NameOf(_cachedPushFP), "token", ValueOf(_cachedToken), "whitelist",
                             _cachedWhitelist.value_or(ZERO_FPNAME));
    // The key is left out when nothing changed, instead of being sent as false. A _baseFP other
    // than the cached one counts as a change too.
    if (_changed || _baseFP != _cachedBaseFP) request.Set("changed", true);
    return request;
}

void PollingConfigurationV2::Poll(PollCallback callback, int timeoutMilliseconds) {
    // This must come first: _newPushFP and _changedMeanwhile have room for one request, so a
    // refused poll may not touch them.
    if (RefuseWhileBusy(callback)) return;
    if (_serverURL.empty())
        return Tell(callback, {Code::GetTokenError, ConfigError::ERROR, 0, "There is no address to ask"});
    data::Dictionary body = BuildRequest();
    // Reset once the body is built: a change from here on isn't in the body and has to be told
    // with the next poll.
    _changedMeanwhile = false;
    if (_logger.IsDebugEnabled()) _logger.Debug("Poll: ids={0}", log::Discreet(body));
    auto request = std::make_shared<net::NetworkRequest>(
        data::Format("{0}games/{1}/tokens", _serverURL, _gameId),
        net::NetworkRequestOptions{.Method = net::NetworkRequestMethod::Post,
                                   .ContentType = net::NetworkRequest::ContentTypeJson,
                                   .Body = body,
                                   .CompressBody = false});
    request->Owner = this;
    // Below zero means the default, while 0 is passed on as it is.
    request->Timeout = timeoutMilliseconds < 0 ? DEFAULT_TIMEOUT : timeoutMilliseconds;
    auto asker = std::make_shared<PollCallback>(std::move(callback));
    request->Callback = [this, asker](const net::NetworkResponse& response) {
        try {
            OnResponse(response, *asker);
        } catch (const Error& error) {
            _logger.Error("Config poll error: {0}", error.Message());
            Tell(*asker, {Code::GetTokenError, ConfigError::BAD_JSON, 0, error.Message()});
        }
    };
    _network.Load(request);
}

// Raises what is odd in the answer, before the callback is called.
void PollingConfigurationV2::OnResponse(const net::NetworkResponse& response, PollCallback& callback) {
    _logger.Debug("Poll: response.Result={0}", engine::NameOf(response.Result));
    // The failures from here to the status check leave _cachedPushFP and _changed alone, so the
    // next poll tells the server of the change again.
    if (response.Result == NetworkResult::Timeout) {
        _logger.Error("Config poll error: timed out");
        return Tell(callback, {Code::GetTokenTimeout, ConfigError::NONE, 0, "Timed out"});
    }
    if (response.Result != NetworkResult::Success) {
        _logger.Error("Config poll error: {0}", response.ErrorMessage);
        return Tell(callback, {Code::GetTokenNetworkError, ConfigError::NONE, 0, response.ErrorMessage});
    }
    data::Dictionary body = BodyOf(response);
    if (_logger.IsDebugEnabled()) _logger.Debug("Poll: responseBody={0}", log::Discreet(body));
    if (!body) body = data::Dictionary::New();
    if (response.Status != 200 && response.Status != 204) {
        _logger.Error("Config poll error: {0} - {1}", response.Status, log::Discreet(body));
        auto error = ConfigError(Data::Opt<int>(body, "code"));
        // A code from the body wins. If that gives NONE, a status below 1 becomes ERROR and
        // another one HTTP_ERROR: a 503 with an empty body ends as HTTP_ERROR with the text "503 -
        // Unknown error".
        if (error == ConfigError::NONE) error = response.Status < 1 ? ConfigError::ERROR : ConfigError::HTTP_ERROR;
        auto text =
            data::Format("{0} - {1}", response.Status, Data::Opt<std::string>(body, "message", "Unknown error"));
        return Tell(callback, {Code::GetTokenHTTPError, error, response.Status, text});
    }

    Wishes wishes{Data::GetProperty<std::string>(body, "token"), Data::Opt<data::List>(body, "labels"),
                  Data::GetProperty<std::string>(body, "whitelist")};
    // Without a mark in the answer the cached one stays. If both forms are there, the text form
    // below wins.
    _newPushFP = Data::Opt<std::int64_t>(body, "pushId", _cachedPushFP);
    if (auto name = Data::GetProperty<std::string>(body, "pushID"))
        _newPushFP = util::NumericUtils::ToLongFromBase64URLSafe(*name);
    auto asker = std::make_shared<PollCallback>(std::move(callback));
    auto finish = [this, asker](const ConfigResult& result) {
        // An update has its mark taken over in notifyUpdate instead. After any other result the
        // old mark stays, and the next request sends that one.
        if (result.Result == Code::Unchanged) _cachedPushFP = _newPushFP;
        _changed = _changedMeanwhile;
        if (Save()) Tell(*asker, result);
    };
    redeem(std::move(wishes), finish, -1);
}

void PollingConfigurationV2::notifyUpdate(PollCallback& callback) {
    // Set before the base class goes on, so that whatever it does finds the new mark and flag in
    // place.
    _cachedPushFP = _newPushFP;
    _changed = _changedMeanwhile;
    AbstractConfigurationV2::notifyUpdate(callback);
}
}

/*
 * Turns requests into HTTP posts and hands each outcome to the delegate as a dictionary. Send
 * gives a request either the header of a session or those for signing in, then signs and loads it.
 * Receive keeps a new client id, repeats a request whose session has ended, and leaves the reading
 * of the body to ReadAnswer. _clientId and _authenticated together decide whether a request relies
 * on a session. Init has to come before the first request, since it fills _authHeaders and
 * _handle, and the delegate must be set before a response arrives.
 */
#include "gs/core/backend/http_backend.h"
#include "engine/base/text.h"
#include "engine/net/http_request.h"
#include "gs/core/connection/connection.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/security/authentication.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::backend {

using data::Data;
using data::Format;
using net::NetworkResult;

namespace {
const di::Register<HttpBackend, environment::Environment, system::SystemServices, net::Network,
                   persist::DeviceOnlyPersistence, security::Authentication>
    registered("gs.backend.HttpBackend");
const di::Register<NullBackend> registeredNull("gs.backend.NullBackend");

constexpr const char* ClientIdHeader = "x-gs-clientid";

// The player's state and the game's settings may come along with any answer.
constexpr std::int64_t LongestAnswer = 8 << 20;

// An id travels in a header of every later request, also in later runs. One that can't would end them all.
bool CanBeSent(std::string_view id) {
    constexpr std::size_t longest = 256;
    // A line break or another control character would break the header. The letter is unsigned, so
    // that bytes from 128 up aren't taken for negative numbers and refused as control characters.
    auto isUnfit = [](unsigned char letter) { return letter < ' ' || letter == 127 || letter == '"'; };
    return !id.empty() && id.size() <= longest && std::ranges::none_of(id, isUnfit);
}
}

HttpBackend::HttpBackend(environment::Environment& env, system::SystemServices& sys, net::Network& net,
                         persist::DeviceOnlyPersistence& persistence, security::Authentication& authentication)
    : _sys(sys), _net(net), _persistence(persistence), _authentication(authentication),
      _cookies(std::make_shared<engine::CookieJar>()) {
    data::Dictionary descriptor = env.StartupInfo();
    // The copy takes the additions made below, while the descriptor keeps its own "http" as it
    // was.
    _config = Data::Opt<data::Dictionary>(descriptor, "http", data::Dictionary::New()).Copy();
    // Without an address the network finds no connection, and nothing is sent.
    auto url = Data::GetOSD<std::string>(_config, "url", "");
    auto gameId =
        Data::GetOSD<std::string>(_config, "gameId", [&] { return Data::Get<std::string>(descriptor, "gameId"); });
    // Called for what it leaves in _config, not for its result: Init and SignInHeaders read
    // "deviceId" from there.
    Data::GetOSD<std::string>(_config, "deviceId", _sys.DeviceInfo().DeviceIdentifier());
    // With the game "g1", both "u" and "u/" lead to "u/g1/". An empty url gets no slash, which
    // leaves "g1/".
    if (!url.empty() && !url.ends_with('/')) url += '/';
    _config.Set("baseUrl", url + gameId + "/");
}

void HttpBackend::Init() {
    // Registering comes first, so that a client id recovered by it already stands in the sign-in
    // headers and in the identifier.
    _handle = _persistence.Register(*this);
    _authHeaders = SignInHeaders();
    // As long as there is no client id, the device's id takes its place. This also replaces the
    // empty identifier that recover sets when it finds no usable id.
    _authentication.UpdateIdentifier(_clientId ? _clientId : Data::GetProperty<std::string>(_config, "deviceId"));
}

HttpBackend::Headers HttpBackend::SignInHeaders() const {
    Headers headers;
    auto add = [&](const char* name, const std::string& value) {
        // A value that is missing or empty gets no header at all, instead of an empty one.
        if (!value.empty()) headers[name] = value;
    };
    add("X-GS-User", Data::Opt<std::string>(_config, "user"));
    add("X-GS-Password", Data::Opt<std::string>(_config, "password"));
    add("X-GS-Last-ClientId", _clientId.value_or(""));
    add("X-GS-DeviceId", Data::Opt<std::string>(_config, "deviceId"));
    return headers;
}

void HttpBackend::connect(engine::Callback<void()> success, engine::Callback<void(const std::string&)>) {
    // There is no lasting connection to open, so the error callback is never used. Success is
    // reported through DelayedExecution instead of from within this call.
    _sys.DelayedExecution(this, 0, std::move(success));
}

void HttpBackend::cancelRequest(std::uint32_t requestId) { _net.Cancel(requestId); }

data::Dictionary HttpBackend::persist(const std::string&) {
    return Data::Obj("c", _clientId ? data::Value(*_clientId) : data::Value());
}

void HttpBackend::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    auto id = Data::GetProperty<std::string>(blob, "c");
    // What was stored is checked like an id from the server. An unfit one counts as none, and the
    // next requests sign in.
    SetClientId(id && CanBeSent(*id) ? id : std::nullopt);
}

void HttpBackend::SetClientId(const std::optional<std::string>& id) {
    _clientId = id;
    _authentication.UpdateIdentifier(id);
    // The handlers are put off, because Receive still works with this object after SetClientId,
    // and a handler may do anything, even end the SDK.
    _sys.DelayedExecution(this, 0, [this] { OnClientIdChange.Invoke(); });
}

void HttpBackend::Send(std::shared_ptr<connection::Request> request, bool isRepeated) {
    if (_logger.IsDebugEnabled()) _logger.Debug("sendRequest({0})", request->ToString());
    auto sent = std::make_shared<net::NetworkRequest>(Data::Get<std::string>(_config, "baseUrl") + request->Name);
    sent->RequestId = request->RequestId;
    sent->Method = net::NetworkRequestMethod::Post;
    sent->SetJSONBody(request->Params);
    sent->CookieContainer = _cookies;
    sent->AnswerLimit = LongestAnswer;
    // hasSession is fixed here, because _authenticated can change while the request is under way,
    // and Receive must know what this very attempt relied on. The request is moved away, so
    // whatever is read from it has to stand above this line.
    Attempt attempt{std::move(request), _authenticated && _clientId, isRepeated};
    auto add = [&](const Headers& headers) {
        for (auto& [name, value] : headers) sent->Headers[name] = value;
    };
    add(attempt.hasSession ? Headers{{"X-GS-ClientId", *_clientId}} : _authHeaders);
    // Signing comes last, when address, body and the other headers are in place, because it is
    // given the whole request. Where names are equal, its headers replace the earlier ones.
    add(_authentication.SignRequest(*sent));
    sent->Owner = this;
    sent->Callback = [this, attempt](const net::NetworkResponse& response) { Receive(attempt, response); };
    _net.Load(sent);
}

void HttpBackend::Receive(const Attempt& attempt, const net::NetworkResponse& response) {
    // A response that was refused on the way out doesn't know the number of its request, but the attempt does.
    std::uint32_t requestId = attempt.request->RequestId;
    // Without an answer there is no id and no status of a session to look at. The delegate gets
    // the error at once, and the request isn't repeated here.
    if (!response.IsAnswer()) {
        std::string result(engine::NameOf(response.Result));
        _logger.Debug("Connection error: {0} - {1}", result, response.ErrorMessage);
        return _delegate->onResponse(requestId,
                                     Data::Obj("_networkResult", response.Result, "_statusCode", response.Status,
                                               "_networkMessage", response.ErrorMessage, "_error",
                                               Format("Connection error: {0} - {1}", result, response.ErrorMessage)));
    }
    _logger.Debug("responseReceived: {0} {1} bytes ({2})", response.Status, response.Body.size(),
                  response.ContentType().value_or(""));
    auto id = response.Header(ClientIdHeader);
    // An unfit id is ignored and the old one stays. Persist follows SetClientId, because persist
    // writes the value of _clientId.
    if (id && id != _clientId && CanBeSent(*id)) {
        SetClientId(id);
        _handle->Persist();
    }
    // The session has ended. Each request that still relied on it signs in anew.
    if (response.Status == 403 && attempt.hasSession) {
        // Cleared before Send, which therefore picks the sign-in headers. If three requests of one
        // session get a 403, each is repeated once, since each attempt has kept its own
        // hasSession. A request that is released meanwhile isn't sent again; its 403 goes to the
        // delegate as a server error.
        _authenticated = false;
        if (!attempt.isRepeated && !attempt.request->IsReleased) return Send(attempt.request, true);
    }
    _delegate->onResponse(requestId, ReadAnswer(response));
}

data::Dictionary HttpBackend::ReadAnswer(const net::NetworkResponse& response) {
    if (response.Status != 200) {
        std::string text = response.GetStringBody();
        _logger.Debug("Server error: {0} - {1}", response.Status, text);
        return Data::Obj("_networkResult", response.Result, "_statusCode", response.Status, "_error",
                         Format("Server error: {0} - {1}", response.Status, text));
    }
    // Status 200 is enough to begin a session once an id is known, even if the body turns out to
    // be no JSON.
    if (_clientId) _authenticated = true;
    auto answer = response.GetJSONBody().AsDictionary();
    if (!answer) {
        _logger.Debug("Server error: wrong response after HTTP Status 200. Partial response: {0}",
                      engine::FirstCharacters(response.GetStringBody(), BAD_RESPONSE_TRIM_LENGTH));
        answer = Data::Obj("_error", "Bad response from server");
    }
    // Set after the body is read, so that these keys tell the network's result whatever the server
    // has put under the same names.
    answer.Set("_networkResult", response.Result);
    answer.Set("_statusCode", response.Status);
    return answer;
}
}

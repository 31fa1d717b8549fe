/*
 * Keeps one chat session going by HTTP posts. SendRequest marks a request with the number of its
 * connection, Receive passes the outcome to TakeAnswer or Fail, and these decide whether the next
 * poll comes at once, after a delay or not at all. Lines move between two stored dictionaries,
 * both by channel: pending while a request carries them, failed while they wait for a poll.
 * Connect has to come before Send, since it sets the channel.
 */
#include "gs/clients/chat/default_chat_manager.h"
#include "engine/base/text.h"
#include "gs/clients/display/display_manager.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/environment/environment.h"
#include "gs/core/events.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/util/optional_text.h"
#include "gs/core/util/path_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/state_manager.h"

namespace gs::chat {

using data::Data;
using data::Format;

namespace {
const di::Register<DefaultChatManager, environment::Environment, system::SystemServices, net::Network,
                   configurationv2::ConfigurationV2, display::DisplayManager, persist::Persistence, backend::Backend,
                   state::StateManager>
    registered("gs.chat.DefaultChatManager");
const di::Register<NullChatManager> registeredNull("gs.chat.NullChatManager");

constexpr const char* SessionHeader = "X-GS-SessionId";
constexpr const char* UserHeader = "X-GS-UserId";

// The id for the chat wins over the general one. With neither, the constructor throws.
std::string GameIdIn(const data::Dictionary& descriptor) {
    for (const char* place : {"chat.gameId", "gameId"})
        if (auto id = Data::GetProperty<std::string>(descriptor, place)) return *id;
    throw APIError("Missing gameId in API descriptor");
}

data::Dictionary TreeOf(const engine::OrderedMap<std::string>& texts) {
    auto tree = data::Dictionary::New();
    for (auto& [name, text] : texts) tree.Set(name, text);
    return tree;
}

// Whether the answer asks for the next poll.
bool GoesOn(const data::Dictionary& answer) {
    // An answer with "c" or "x" under "r" leads to the next poll at once. A missing or different
    // value doesn't.
    const data::Value* next = answer.Find("r");
    return next && next->IsText() && (next->Text() == "c" || next->Text() == "x");
}
}

DefaultChatManager::DefaultChatManager(environment::Environment& env, system::SystemServices& sys, net::Network& net,
                                       configurationv2::ConfigurationV2& configuration,
                                       display::DisplayManager& displayManager, persist::Persistence& persistence,
                                       backend::Backend& backend, state::StateManager& stateManager)
    : _env(env), _sys(sys), _net(net), _configuration(configuration), _displayManager(displayManager),
      _persistence(persistence), _backend(backend), _stateManager(stateManager), _gameId(GameIdIn(env.StartupInfo())),
      _backOff(sys) {
    // This header stays for good, while Connect and Receive set the ones for the user and the
    // session.
    _sessionHeaders["X-GS-GameId"] = _gameId;
}

void DefaultChatManager::Init() {
    SelectUrl();
    _configuration.ConfigChanged.Register(this, [this](const configuration::ConfigChangedArgs&) { SelectUrl(); });
    _handle = _persistence.Register(*this);
    _sys.registerGSEventHandler(GSEvent::NETWORK_AVAILABLE, this, [this](const system::GSEventArgs&) {
        // A poll that still waits for its delay goes out at once now, and later delays start small
        // again. _cancelPoll is set while such a poll is planned.
        _backOff.Reset();
        if (_sessionId && _cancelPoll) Poll();
    });
}

void DefaultChatManager::SelectUrl() {
    // The configuration wins over the startup data. Both may lack an address, which SendRequest
    // deals with. It reads _url for each request, so a change counts from the next one.
    _url = Data::Opt<std::string>(_configuration.GsRoot(), "chat.url");
    if (_url.empty()) _url = Data::Opt<std::string>(_env.StartupInfo(), "chat.url");
    _logger.Debug("Chat URL: {0}", _url);
}

data::Dictionary DefaultChatManager::persist(const std::string&) {
    return Data::Obj("pendingMessages", _pendingMessages, "failedMessages", _failedMessages);
}

void DefaultChatManager::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    // What was pending joins the failed lines and goes out with the first poll in its channel.
    // With A pending and B failed in "clan5", the failed list becomes B, A.
    auto pending = Data::Opt<data::Dictionary>(blob, "pendingMessages", data::Dictionary::New());
    _failedMessages = Data::Opt<data::Dictionary>(blob, "failedMessages", data::Dictionary::New());
    // Nobody knows whether these have arrived.
    for (auto [topic, lines] : pending)
        if (lines.IsList())
            for (const data::Value& line : lines.AsList()) LinesOf(_failedMessages, std::string(topic)).Add(line);
}

// The connection.

bool DefaultChatManager::Connect(const std::string& topic, int lastMessage) {
    // An answered session is what stands in the way here. While a CONNECT is still under way
    // another one may follow, and the new number makes the answer to the first one stale.
    if (_sessionId) return false;
    _connection++;
    // A poll of the last connection may still be open, and its answer no longer clears the flag.
    // Left set, it would keep this connection from ever opening a poll.
    _isPolling = false;
    _userId = _backend.ClientId();
    _sessionHeaders[UserHeader] = _userId.value_or("");
    _stateManager.OnChange.Register(this, &DefaultChatManager::CheckUser);
    _topic = topic;
    _lastMessage = lastMessage;
    SendRequest(Command::CONNECT, Data::Obj("d", topic, "l", lastMessage, "n", ValueOf(_displayManager.DisplayName())));
    return true;
}

void DefaultChatManager::Disconnect() {
    // An answer that is still to come must not bring the player back.
    _connection++;
    // Without a session there is nobody to take leave of, and Disconnected isn't invoked.
    if (!_sessionId) return;
    _stateManager.OnChange.UnRegister(this, &DefaultChatManager::CheckUser);
    // This goes out while the session header is still set, as the server needs it to know which
    // session ends. The request already has the new connection number, so its answer counts as
    // present.
    SendRequest(Command::DISCONNECT, Data::Obj());
    if (auto cancel = std::exchange(_cancelPoll, nullptr)) cancel();
    _sessionId = std::nullopt;
    _sessionHeaders.Remove(SessionHeader);
    _backOff.Reset();
    // This comes last, so that a handler can call Connect and finds the old session gone.
    Disconnected.Invoke();
}

void DefaultChatManager::CheckUser(const StateEventArgs&) {
    auto id = _backend.ClientId();
    // No id at all counts as a change too, from or to a real one. The user header keeps the old id
    // until the next Connect, so the farewell goes out under the user who had connected.
    if (id == _userId) return;
    _userId = id;
    if (_sessionId) Disconnect();
}

// What the game asks for.

std::optional<ChatMessage> DefaultChatManager::CreateMessage(ChatMessageType tag, const std::string& body,
                                                             const std::string& userTag, const data::Value& userData) {
    ChatMessage message;
    message.Timestamp = _sys.EpochMilliseconds();
    message.Tag = tag;
    message.Source = _userId.value_or("");
    message.Name = _displayManager.DisplayName().value_or("");
    // Before the first Connect there is no channel, and game "garden" gives "garden." here.
    message.Dest = _gameId + "." + _topic.value_or("");
    message.Body = body;
    message.UserTag = userTag;
    message.UserData = userData;
    return message;
}

void DefaultChatManager::Send(const ChatMessage& message) {
    if (!_topic) return _logger.Warn("Send() needs a channel");
    // A single line travels as a list of one, the same way as the failed lines that Poll sends
    // again.
    SendLines(Data::Arr(message.ToDictionary()));
}

void DefaultChatManager::GetMessages(int start, int count) {
    // If this fails, Error tells so and nothing is sent again, unlike lines and polls.
    SendRequest(Command::GET, Data::Obj("i", start, "c", count));
}

void DefaultChatManager::RequestGift(const std::string& itemId, const std::string& requestId) {
    // CreateMessage gives a message in any case in this class, so the result is used without a
    // check.
    auto message = *CreateMessage(ChatMessageType::GIFT_REQUEST, "", "", {});
    message.Item = itemId;
    message.Request = requestId;
    Send(message);
}

void DefaultChatManager::ReportMessage(const ChatMessage& message, const std::string& reason) {
    SendRequest(Command::REPORT, Data::Obj("m", Data::Arr(message.ToDictionary()), "r", reason));
}

// Lines on their way.

data::List DefaultChatManager::LinesOf(const data::Dictionary& lines, const std::string& topic) {
    // The list is the one in the dictionary, so whoever adds to it changes what is stored. If
    // there is none, or something else under the key, a new empty list takes the place, even when
    // the caller only wants to look.
    const data::Value* found = lines.Find(topic);
    if (found && found->IsList()) return found->AsList();
    auto made = data::List::New();
    lines.Set(topic, made);
    return made;
}

void DefaultChatManager::SendLines(const data::List& lines) {
    if (!_sessionId) {
        // The server would refuse them. They go out with the first poll.
        auto waiting = LinesOf(_failedMessages, *_topic);
        for (const data::Value& line : lines) waiting.Add(line);
        return Flush();
    }
    // The lines are stored before the request goes out. If the game ends in between, recover finds
    // them.
    auto pending = LinesOf(_pendingMessages, *_topic);
    for (const data::Value& line : lines) pending.Add(line);
    Flush();
    SendRequest(Command::SEND, Data::Obj("m", lines), lines);
}

void DefaultChatManager::Settle(const Request& request) {
    // The channel is that of the request, as the player may have moved on since. With A, B and C
    // pending and a request that carried A and B, C is left.
    auto left = data::List::New();
    for (const data::Value& line : LinesOf(_pendingMessages, request.topic)) {
        bool isMeant = false;
        for (const data::Value& sent : request.lines) isMeant |= sent.IsSame(line);
        if (!isMeant) left.Add(line);
    }
    _pendingMessages.Set(request.topic, left);
}

void DefaultChatManager::Poll() {
    // Callers make sure of a session first. This drops a planned poll, as the present one takes
    // its place.
    if (auto cancel = std::exchange(_cancelPoll, nullptr)) cancel();
    if (!std::exchange(_isPolling, true)) SendRequest(Command::POLL, Data::Obj());
    // Failed lines go out even if a poll is open already.
    auto failed = LinesOf(_failedMessages, *_topic);
    if (!failed.Count()) return;
    // The list is emptied before its lines are sent, since SendLines makes them pending. Otherwise
    // each poll would send them again.
    _failedMessages.Set(*_topic, data::List::New());
    SendLines(failed);
}

void DefaultChatManager::PlanPoll() {
    // A poll and a line that fail shortly after each other plan a single poll, and the second
    // failure doesn't lengthen the wait.
    if (_cancelPoll) return;
    _cancelPoll = _sys.DelayedExecution(this, _backOff.NextBackOff(), [this] {
        // Cleared first, so that Poll has nothing to cancel and a new failure can plan again. The
        // session may have ended during the wait.
        _cancelPoll = nullptr;
        if (_sessionId) Poll();
    });
}

// Requests and their answers.

void DefaultChatManager::SendRequest(Command command, const data::Dictionary& body, const data::List& lines) {
    // Keeps the connection, session and channel as they are now. They may be different when the
    // answer comes, and Receive and Fail judge by these.
    auto request =
        std::make_shared<Request>(Request{command, _connection, _sessionId.has_value(), _topic.value_or(""), lines});
    auto receive = [this, request](const net::NetworkResponse& response) { Receive(*request, response); };
    if (_url.empty()) {
        // Without an address there is no connection, as for all requests.
        _sys.DelayedExecution(this, 0, [receive] {
            // A made-up answer takes the usual way through Receive and Fail, so lines become
            // failed ones and Error is invoked as after a real failure.
            net::NetworkResponse refused(net::NetworkRequest::NoId);
            refused.Result = net::NetworkResult::ConnectFailure;
            refused.ErrorMessage = "No connectivity.";
            receive(refused);
        });
        return;
    }
    // The body is changed here, so callers hand over a dictionary made for this request alone.
    body.Set("t", int(command));
    std::string name(engine::NameOf(command));
    // The command's name is the end of the address, so CONNECT goes to "connect" and a renamed
    // command would go elsewhere.
    auto sent = std::make_shared<net::NetworkRequest>(util::PathUtils::CombineFilePath(_url, engine::ToLower(name)));
    sent->Method = net::NetworkRequestMethod::Post;
    sent->Headers = _sessionHeaders;
    sent->SetContentEncoding(net::NetworkRequest::ContentEncodingNone);
    sent->SetJSONBody(body);
    bool mayWait = command == Command::SEND || command == Command::GET || command == Command::POLL;
    if (mayWait) sent->Timeout = LONG_POLL_IDLE_TIMEOUT;
    sent->CookieContainer = _backend.Cookies();
    sent->Owner = this;
    sent->Callback = receive;
    // What players write is nobody's business.
    _logger.Debug("sendHTTPRequest({0}, {1} bytes)", name, sent->Body.size());
    _net.Load(sent);
}

void DefaultChatManager::Receive(const Request& request, const net::NetworkResponse& response) {
    // Cleared before the answer is handled, so that TakeAnswer can open the next poll at once. A
    // poll of an older connection must not clear the flag of the present one.
    if (request.command == Command::POLL && IsPresent(request)) _isPolling = false;
    if (!response.IsAnswer()) {
        auto text = Format("Connection error: {0} - {1}", engine::NameOf(response.Result), response.ErrorMessage);
        _logger.Info(text);
        return Fail(request, text, ChatError::ERROR);
    }
    if (_logger.IsDebugEnabled()) _logger.Debug("responseHeaders: {0}", log::Discreet(TreeOf(response.Headers())));
    // The session is taken before the status is looked at, so an error can bring one as well.
    auto session = response.Header("x-gs-sessionid");
    // The answer to the farewell may still name the session that has ended.
    if (session && IsPresent(request) && request.command != Command::DISCONNECT) {
        _sessionId = session;
        _sessionHeaders[SessionHeader] = *session;
    }
    auto answer = response.GetJSONBody().AsDictionary();
    if (response.Status == 200 && answer) return TakeAnswer(request, answer);
    if (response.Status == 200) {
        _logger.Info("Bad response JSON from chat server: {0} bytes", response.Body.size());
        return Fail(request, "Bad response JSON from chat server", ChatError::BAD_JSON);
    }
    _logger.Info("Chat server error: {0} - {1} bytes", response.Status, response.Body.size());
    auto code = ChatError::NONE;
    std::string why;
    if (answer) {
        // The server's own code comes first, as Fail chooses by it whether the session goes on.
        const data::Value* number = answer.Find("c");
        code = ChatError(number ? data::TryConvert<int>(*number).value_or(0) : 0);
        const data::Value* text = answer.Find("e");
        if (text && text->IsText()) why = text->Text();
    }
    // Without such a code, status 503 gives HTTP_ERROR and the text "503 - Unknown".
    if (code == ChatError::NONE) code = response.Status >= 1 ? ChatError::HTTP_ERROR : ChatError::ERROR;
    Fail(request, Format("{0} - {1}", response.Status, why.empty() ? "Unknown" : why), code);
}

void DefaultChatManager::TakeAnswer(const Request& request, const data::Dictionary& answer) {
    // This comes before the check of the connection: the server has the lines, even if the player
    // has left since.
    if (request.command == Command::SEND) {
        Settle(request);
        Flush();
    }
    if (!IsPresent(request)) return;
    // A number that is missing or can't be converted leaves the old value.
    auto numberAt = [&]<class T>(const char* key, T& number) {
        const data::Value* told = answer.Find(key);
        if (told) number = data::TryConvert<T>(*told).value_or(number);
    };
    numberAt("a", _trustLevel);
    numberAt("b", _mutedUntil);
    ChatEventArgs lines;
    // Without "l" the handlers are told 0, not the -1 of fresh arguments.
    lines.LastMessage = 0;
    numberAt("l", lines.LastMessage);
    const data::Value* messages = answer.Find("m");
    // With nobody registered for Received the lines are dropped and _lastMessage stays where it
    // is.
    bool areHeard = messages && messages->IsList() && Received.Count();
    if (areHeard) {
        for (const data::Value& line : messages->AsList())
            if (line.IsDictionary()) lines.Messages.emplace_back(line.AsDictionary());
        // Lines that were asked for by their numbers say nothing of those before them.
        if (answer.Has("l") && request.command != Command::GET)
            _lastMessage = std::max(_lastMessage, lines.LastMessage);
    }
    if (_sessionId && GoesOn(answer)) {
        // After a SEND the poll is often still open. Then this only sends the failed lines.
        _backOff.Reset();
        Poll();
    } else if (_sessionId && request.command == Command::SEND && _cancelPoll) {
        // The server is there again, so the next poll needn't wait.
        Poll();
    }
    // A handler of Rejected may destroy this object or end the connection, so both are checked
    // again before Received.
    engine::Ref<DefaultChatManager> self(this);
    const data::Value* isRefused = answer.Find("f");
    if (isRefused && isRefused->Is<bool>() && isRefused->As<bool>()) Rejected.Invoke();
    if (self && areHeard && IsPresent(request)) Received.Invoke(lines);
}

void DefaultChatManager::Fail(const Request& request, const std::string& text, ChatError code) {
    if (request.command == Command::SEND) {
        // The lines go from pending to failed in their own channel, whichever connection carried
        // them, and the next poll there takes them along.
        Settle(request);
        auto failed = LinesOf(_failedMessages, request.topic);
        for (const data::Value& line : request.lines) failed.Add(line);
        Flush();
    }
    // Disconnect invokes handlers, and one of them may destroy this object.
    engine::Ref<DefaultChatManager> self(this);
    // What was asked before there was a session doesn't end it, unless it was the request that began it.
    if (_sessionId && (request.isInSession || request.command == Command::CONNECT) && IsPresent(request)) {
        bool isRepeated = request.command == Command::POLL || request.command == Command::SEND;
        // An unknown session is dropped without a farewell and without Disconnected. The Error
        // below is the sign to connect again.
        if (code == ChatError::UNKNOWN_SESSION)
            _sessionId = std::nullopt;
        else if (code == ChatError::BAD_JSON || code == ChatError::BAD_CLAN_OR_USER)
            Disconnect();
        else if (isRepeated)
            PlanPoll();
    }
    if (!self) return;
    ChatEventArgs args;
    args.Error = text;
    args.ErrorCode = code;
    Error.Invoke(args);
}
}

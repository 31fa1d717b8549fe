#pragma once
#include "engine/base/ordered_map.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"

namespace gs {
struct StateEventArgs;
}
namespace gs::backend {
class Backend;
}
namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::display {
class DisplayManager;
}
namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
class NetworkResponse;
}
namespace gs::state {
class StateManager;
}

namespace gs::chat {

// Talks to a chat server by plain requests. One of them, the poll, is always open: the server answers it as soon as there
// are lines, and the next one follows. After a failure it comes again, later each time.
//
// A line is pending from the moment it is sent until the server has confirmed it. If that fails, or if there is no
// connection yet, it waits for the next poll in its channel. It may arrive twice that way, and the server knows it by its
// time and its writer.
class DefaultChatManager : public di::Service, public ChatManager, public persist::Persistable {
public:
    // The server may hold back the answers to some requests for so many milliseconds.
    static constexpr int LONG_POLL_IDLE_TIMEOUT = 90'000;

    DefaultChatManager(environment::Environment& env, system::SystemServices& sys, net::Network& net,
                       configurationv2::ConfigurationV2& configuration, display::DisplayManager& displayManager,
                       persist::Persistence& persistence, backend::Backend& backend, state::StateManager& stateManager);
    void Init() override;

    bool Connect(const std::string& topic, int lastMessage) override;
    void Disconnect() override;
    bool IsConnected() const override { return bool(_sessionId); }
    int LastMessage() const override { return _lastMessage; }
    std::int64_t MutedUntil() const override { return _mutedUntil; }
    int TrustLevel() const override { return _trustLevel; }
    std::optional<ChatMessage> CreateMessage(ChatMessageType tag, const std::string& body, const std::string& userTag,
                                             const data::Value& userData) override;
    void Send(const ChatMessage& message) override;
    void GetMessages(int start, int count) override;
    void RequestGift(const std::string& itemId, const std::string& requestId) override;
    void ReportMessage(const ChatMessage& message, const std::string& reason) override;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    ENGINE_INNER_ENUM(Command, UNDEFINED, CONNECT, DISCONNECT, SEND, GET, POLL, BATCH_SEND, REPORT)

    // A request that is under way.
    struct Request {
        Command command;

        // Which connection it belongs to. The answer to one that has ended changes only the fate of lines.
        int connection;
        bool isInSession;

        // The lines that it carries, and their channel.
        std::string topic;
        data::List lines;
    };
    void SendRequest(Command command, const data::Dictionary& body, const data::List& lines = {});
    void SendLines(const data::List& lines);
    void Receive(const Request& request, const net::NetworkResponse& response);
    void TakeAnswer(const Request& request, const data::Dictionary& answer);
    void Fail(const Request& request, const std::string& text, ChatError code);
    bool IsPresent(const Request& request) const { return request.connection == _connection; }

    // Opens a poll unless there is one, and sends the lines that have failed.
    void Poll();
    void PlanPoll();

    // The lines of a channel, in one of the two dictionaries.
    static data::List LinesOf(const data::Dictionary& lines, const std::string& topic);

    // Takes the lines out of those that are pending.
    void Settle(const Request& request);

    void SelectUrl();
    void CheckUser(const StateEventArgs&);
    void Flush() { _handle->Persist(); }

    environment::Environment& _env;
    system::SystemServices& _sys;
    net::Network& _net;
    configurationv2::ConfigurationV2& _configuration;
    display::DisplayManager& _displayManager;
    persist::Persistence& _persistence;
    backend::Backend& _backend;
    state::StateManager& _stateManager;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    // Empty without a server.
    std::string _url;

    const std::string _gameId;
    std::optional<std::string> _userId, _sessionId;

    // None before the first Connect.
    std::optional<std::string> _topic;

    // Counts the connections, also those that were never answered.
    int _connection = 0;

    int _lastMessage = -1;
    std::int64_t _mutedUntil = 0;
    int _trustLevel = 0;

    // Go along with every request.
    engine::OrderedMap<std::string> _sessionHeaders;

    // For each channel the lines that are under way, and those that have failed.
    data::Dictionary _pendingMessages = data::Dictionary::New(), _failedMessages = data::Dictionary::New();

    // A poll of this connection is open.
    bool _isPolling = false;

    // Cancels the next poll after a failure.
    system::CancelAction _cancelPoll;
    util::ExponentialBackOff _backOff;

    log::Logger _logger = LoggerFactory::GetLogger("gs.chat.DefaultChatManager");
};
}

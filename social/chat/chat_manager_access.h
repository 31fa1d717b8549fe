#pragma once
#include "core/engine.h"
#include "gs/clients/chat/chat_manager.h"
#include "services/social/chat_service.h"
#include <deque>
#include <set>

// The chat through the SDK. It keeps what is written until there is a connection, enters the channel again after a
// failure, and hands on what comes once the names of its writers are known.
class ChatManagerAccess : public engine::Owner {
public:
    // Who writes the server's own lines.
    static constexpr const char* SYSTEM = "system";

    explicit ChatManagerAccess(gs::chat::ChatManager& chatManager);

    // Switched off, nothing connects, leaves or comes.
    void Enable();
    void Disable();

    void Connect(const std::string& channel);
    void Disconnect(const std::string& channel);

    // The device has a network again, so the next attempt to enter the channel needn't wait.
    void OnNetworkAvailable();

    // Sends what waits, if there is a connection. For each frame.
    void TrySend();

    void SendMessage(const std::string& text);
    void ReceivedGift(const std::string& requestId);
    void CancelGiftRequest(const std::string& requestId);
    void RequestInvite(const std::string& playerId);
    void Uninvite(const std::string& playerId);
    void SendAchievement(const std::string& achievementId);
    void SendBoast(const std::string& playerId, int levelId, int score);

private:
    void OnReceived(const gs::chat::ChatEventArgs& event);
    void OnError(const gs::chat::ChatEventArgs& event);
    void OnDisconnected() { PlanConnect(); }
    void PlanConnect();
    void ConnectAgain();
    void ForgetWriters();
    void HandOn();

    // What it tells the game, or none.
    std::optional<ChatMessageModel> ModelOf(const gs::chat::ChatMessage& message) const;

    // A line for the queue. None when there is no chat.
    gs::chat::ChatMessage* Queue(gs::chat::ChatMessageType tag, const std::string& body,
                                 const std::string& userTag = {}, const gs::data::Value& userData = {});

    gs::chat::ChatManager* _chatManager;

    // The real one, while this is switched off.
    gs::chat::ChatManager* _swappedChatManager = nullptr;
    gs::chat::NullChatManager _noChat;

    // Empty without one.
    std::string _channel;

    std::deque<gs::chat::ChatMessage> _pendingMessages;

    // Lines that have come. The first ones may wait for the names of their writers, and then all later ones wait with them.
    struct Batch {
        std::vector<gs::chat::ChatMessage> lines;
        bool isReady = false;
    };
    std::deque<std::shared_ptr<Batch>> _arrived;

    // Who has written in this channel.
    std::set<std::string> _ids;

    // The next attempt to enter the channel, and how long the one after that will wait.
    Tween _retry;
    float _patience = 0;
};

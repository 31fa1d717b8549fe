#pragma once
#include "engine/base/handlers.h"
#include "gs/clients/chat/chat_message.h"
#include "gs/core/di/service.h"
#include <optional>

namespace gs::chat {

ENGINE_ENUM(ChatError, NONE, ERROR, HTTP_ERROR, IO_ERROR, SECURITY_ERROR, BAD_JSON, INTERNAL_ERROR, BAD_REQUEST,
            BAD_SESSION, UNKNOWN_SESSION, BAD_CLAN_OR_USER)

// Lines that have come, or what went wrong.
struct ChatEventArgs {
    std::vector<ChatMessage> Messages;

    // The number of the last of these lines.
    int LastMessage = -1;

    std::string Error;
    ChatError ErrorCode = ChatError::NONE;
};

// The player's part in one channel at a time. Lines come with Received, also the player's own. What was written is sent
// until the server has it, even after a restart.
class ChatManager {
public:
    virtual ~ChatManager() = default;

    engine::Handlers<const ChatEventArgs&> Received;

    // The server has refused a line.
    engine::Handlers<> Rejected;

    // The session has ended, by a call or for good reason. Nobody connects again by itself.
    engine::Handlers<> Disconnected;

    // A request has failed. After one to connect, or if there is no connection any more, it is time to connect again.
    engine::Handlers<const ChatEventArgs&> Error;

    // Enters a channel and fetches what came after a line. -1 fetches the latest lines. False if there is a connection
    // already.
    virtual bool Connect(const std::string& topic, int lastMessage) = 0;
    virtual void Disconnect() = 0;

    // False until the server has answered.
    virtual bool IsConnected() const = 0;

    // The number of the last line that has come. -1 before the first one.
    virtual int LastMessage() const = 0;

    // What the server thinks of the player.
    virtual std::int64_t MutedUntil() const = 0;
    virtual int TrustLevel() const = 0;

    // Makes a line of this player, now and in this channel. None if there is no chat.
    virtual std::optional<ChatMessage> CreateMessage(ChatMessageType tag, const std::string& body,
                                                     const std::string& userTag = {},
                                                     const data::Value& userData = {}) = 0;
    virtual void Send(const ChatMessage& message) = 0;

    // Fetches older lines once more.
    virtual void GetMessages(int start, int count) = 0;

    // Writes a line that asks for a gift.
    virtual void RequestGift(const std::string& itemId, const std::string& requestId) = 0;

    // Complains about a line.
    virtual void ReportMessage(const ChatMessage& message, const std::string& reason) = 0;
};
inline const di::Register<ChatManager> chatManagerInterface("gs.chat.ChatManager");

// There is no chat. Nothing is sent and nothing comes.
class NullChatManager : public di::Service, public ChatManager {
public:
    bool Connect(const std::string&, int) override { return false; }
    void Disconnect() override {}
    bool IsConnected() const override { return false; }
    int LastMessage() const override { return -1; }
    std::int64_t MutedUntil() const override { return 0; }
    int TrustLevel() const override { return 0; }
    std::optional<ChatMessage> CreateMessage(ChatMessageType, const std::string&, const std::string&,
                                             const data::Value&) override {
        return std::nullopt;
    }
    void Send(const ChatMessage&) override {}
    void GetMessages(int, int) override {}
    void RequestGift(const std::string&, const std::string&) override {}
    void ReportMessage(const ChatMessage&, const std::string&) override {}
};
}

#pragma once
#include "services/social/chat_service.h"
#include <memory>

class RedeemableItem;

// A line of the chat as the screen shows it.
struct ClanChatMessageModel {
    explicit ClanChatMessageModel(const ChatMessageModel& message);

    // Whose name stands above the text. That isn't always the one who wrote it.
    std::string DisplayName;

    std::string SenderPlayerID, Message;

    // What a request is about, and its id.
    std::shared_ptr<RedeemableItem> Gift;
    std::string RequestID;

    // The gift as it is stored: "ROCKET:1".
    std::string Data;

    // In milliseconds since 1970.
    std::int64_t TimestampUTC = 0;

private:
    void ReadGift(const gs::data::Value& written);
    void ReadScore(const gs::data::Value& written);
};

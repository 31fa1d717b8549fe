#pragma once
#include "engine/base/enum.h"
#include "gs/data/value.h"

namespace gs::chat {

// What a line tells. The numbers are stored and sent.
ENGINE_ENUM(ChatMessageType, DISCONNECT, TEXT, GIFT_REQUEST, GIFT_RECEIVE, SYSTEM, CLAN_REQUEST, CLAN_INVITE,
            CLAN_UNINVITE, CLAN_ACCEPT, CLAN_REJECT, CLAN_JOIN, CLAN_LEAVE, CLAN_KICK, CLAN_BAN, CLAN_UNBAN,
            CLAN_PROMOTE, CLAN_DEMOTE, CLAN_CREATE, GIFT_ACCEPT)

// One line of a chat.
struct ChatMessage {
    ChatMessage() = default;

    // Reads a line as it is sent. What is missing or of another type stays as it is here.
    explicit ChatMessage(const data::Dictionary& line);
    data::Dictionary ToDictionary() const;

    // Milliseconds since 1970.
    std::int64_t Timestamp = 0;

    ChatMessageType Tag = ChatMessageType::DISCONNECT;

    // Who writes: the player's id and name. The server doesn't take them on trust.
    std::string Source, Name;

    // The game and the channel, such as "garden.clan5".
    std::string Dest;

    std::string Body;

    // The thing that is asked for, and the request's id, of a gift.
    std::string Item, Request;

    // The player whom a notice is about.
    std::string User;

    // What kind of a system notice it is, and what belongs to it.
    std::string UserTag;
    data::Value UserData;

    std::string Language;
};
}

#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <optional>
#include <set>
#include <string>
#include <vector>

// What a line of the chat tells. Up to 1000 the server gives the numbers.
ENGINE_ENUM(ChatType, None, Text, RequestGift, ReceiveGift, JoinRequest = 5, JoinInvite, JoinUninvite, JoinAccept,
            JoinDecline, Joined, Left, Kick, ClanPromote = 15, ClanDemote, ProposedInvite = 1001, ProposedUninvite,
            Achievement, Score, CancelGift, EventRankUp, EventRankDown)

// A line of a clan's chat.
struct ChatMessageModel {
    ChatType Type = ChatType::None;

    // What it is about: the request of a gift, or a player.
    std::string Id;

    // "system" for the server itself.
    std::string SenderId;
    std::string DisplayName;

    // In milliseconds since 1970.
    std::int64_t Timestamp = 0;

    std::string Body;

    // A request for a gift names it here: "rocket:2".
    gs::data::Value Data;

    // The same line, come twice.
    bool IsSame(const ChatMessageModel& other) const {
        return Timestamp == other.Timestamp && SenderId == other.SenderId && Type == other.Type && Id == other.Id &&
               Body == other.Body;
    }
};

// What the members of a clan write to each other. What is written without a connection goes out later, in its order.
class IChatService {
public:
    virtual ~IChatService() = default;

    // The clan's one, or none.
    std::set<std::string> Channels;

    // All lines of this run, in the order in which they came. Who leaves the clan empties it.
    std::vector<ChatMessageModel> History;

    // The line stands in the history already.
    OzmEvent<ChatMessageModel> ChatMessageReceivedEvent;

    virtual void Send(const std::string& /*text*/) {}

    // Tell the clan: of a gift that was given, of a wish that is gone, of somebody who could be invited or better not.
    virtual void Fulfill(const std::string& /*requestId*/) {}
    virtual void CancelRequest(const std::string& /*requestId*/) {}
    virtual void Invite(const std::string& /*playerId*/) {}
    virtual void Uninvite(const std::string& /*playerId*/) {}
    virtual void SendAchievement(const std::string& /*achievementId*/) {}
    virtual void SendBoast(const std::string& /*playerId*/, int /*levelId*/, int /*score*/) {}

    // For the clan service, which knows the player's clan.
    virtual void Connect(const std::string& /*channel*/) {}
    virtual void Disconnect(const std::string& /*channel*/) {}

    // A request that came during a level. It is handed out once.
    virtual std::optional<ChatMessageModel> GetPendingRequest() { return {}; }

    // The chat over the board. A level hides it at its start, which makes it.
    virtual void ShowInGameChat(bool /*show*/) {}
    virtual bool IsOverBoard() const { return false; }
};

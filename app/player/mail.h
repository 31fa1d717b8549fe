#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <memory>
#include <optional>

class RedeemableItem;
struct SocialFriend;
enum class ResponseCode : int;

// What a mail is. Names are stored.
ENGINE_ENUM(MailCategory, Unknown = -1, Gift, ChainedGift, ChainedRequest, ChainedSuggestion, ClanInvite,
            DailyQuestUnclaimed, RankUpReward)

// A message in the player's inbox, with something to take.
struct Mail {
    std::string MailId;
    std::shared_ptr<RedeemableItem> Gift;
    MailCategory Category = MailCategory::Gift;
    std::string FromId, Message;

    // The clan that invites, of a ClanInvite.
    std::string ClanId;

    // Shown only while the player is connected to a social network.
    bool IsSocialOnly = false;

    bool IsFree = false;

    // The player has taken what came with it.
    bool IsRedeemed = false;

    // What came with it is of a kind that only a later version of the game knows.
    bool IsTooNew = false;

    // The makers of the game have written it.
    bool IsAdminMail() const;

    // Some letters only have something to say.
    bool HasGift() const;

    // It asks for something that can be sent.
    bool IsWish() const;

    // What came with it can only be taken from a later level on.
    bool IsLocked() const;

    // Asks the mail service for what came with it.
    void Accept() const;

    // None when nobody knows who it was.
    std::optional<SocialFriend> Sender() const;

    // What its row says once the player has taken it, or has declined it.
    std::string CompletedMessage() const;
    static std::string DeclinedMessage();

    // How that went.
    OzmEvent<ResponseCode> AcceptCompletedEvent;

    // Reads a letter of the server, or one that was stored. What can't be read is left out.
    static Mail FromObject(const gs::data::Dictionary& stored);
    gs::data::Dictionary ToObject(bool persisting) const;
};

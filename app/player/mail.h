#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <memory>

class RedeemableItem;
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

    // Shown only while the player is connected to a social network.
    bool IsSocialOnly = false;

    bool IsFree = false;

    // The player has taken what came with it.
    bool IsRedeemed = false;

    // Asks the mail service for what came with it.
    void Accept() const;

    // How that went.
    OzmEvent<ResponseCode> AcceptCompletedEvent;

    static Mail FromObject(const gs::data::Dictionary& stored);
    gs::data::Dictionary ToObject(bool persisting) const;
};

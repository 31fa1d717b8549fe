#pragma once
#include "core/events/event.h"
#include "core/records/rewards.h"
#include "gs/data/value.h"
#include <cstdint>
#include <functional>
#include <memory>

class RedeemableItem;

// Gifts among the members of a clan. A player asks for one of GameConfig::ClanGifts, another one gives it, and the next
// level's screen brings it. Until then, and for some hours after each wish, the player can't ask again.
class IClanGiftingService {
public:
    virtual ~IClanGiftingService() = default;

    virtual bool CanRequestGift() const { return false; }

    // When the limits of the day begin anew, by the device's clock, and when the player may ask again, in UTC.
    virtual std::int64_t ResetTime() const { return 0; }
    virtual std::int64_t NextRequestTime() const { return 0; }

    // How many gifts of this kind the player can give today.
    virtual int RemainingGifts(std::string_view /*giftId*/) const { return 0; }

    // What has been given and not yet been brought, and by whom.
    virtual std::string GiftGiver() const { return {}; }
    virtual std::shared_ptr<RedeemableItem> PendingGift() const { return nullptr; }

    // Something of the above has changed.
    OzmEvent<> OnGiftUpdateEvent;

    // Gifts are written as in "ROCKET:1". The answer is the request's id, or an empty text.
    virtual void RequestGift(std::string_view /*gift*/, std::function<void(const std::string& requestId)> answer) {
        answer({});
    }

    // Gives what a message asks for, and answers whether that worked.
    virtual void FulfillRequest(std::string_view /*messageId*/, std::string_view /*gift*/,
                                std::function<void(bool isSent)> answer) {
        answer(false);
    }

    // Somebody has given what the player has asked for.
    virtual void RedeemGift(std::string_view /*giver*/, std::string_view /*requestId*/, std::string_view /*gift*/,
                            std::function<void(bool isTaken)> /*answer*/) {}

    // The player gets the pending gift.
    virtual void AwardPreGameGift() {}
};

// What a line of the chat asks for. Servers write "ROCKET:2", a bare "ROCKET", or either of them as "type" in a map. None
// for anything else.
std::optional<SerializedRedeemableItem> GiftIn(const gs::data::Value& written);

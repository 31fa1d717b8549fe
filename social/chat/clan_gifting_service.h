#pragma once
#include "core/engine.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"

class GiftingAccess;

// The gifts of the player's clan. What the player waits for lies in the player's state, so a restart loses nothing.
class ClanGiftingService : public Component, public IClanGiftingService {
public:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnUpdate() override;

    bool CanRequestGift() const override;
    std::int64_t ResetTime() const override { return _resetTime; }
    std::int64_t NextRequestTime() const override;
    int RemainingGifts(std::string_view giftId) const override;
    std::string GiftGiver() const override { return _giftGiver; }
    std::shared_ptr<RedeemableItem> PendingGift() const override { return _pendingGift; }

    void RequestGift(std::string_view gift, std::function<void(const std::string& requestId)> answer) override;
    void FulfillRequest(std::string_view requestId, std::string_view gift,
                        std::function<void(bool isSent)> answer) override;
    void RedeemGift(std::string_view giver, std::string_view requestId, std::string_view gift,
                    std::function<void(bool isTaken)> answer) override;
    void AwardPreGameGift() override;

    // Takes the pending gift out of the player's state. None without one.
    std::shared_ptr<RedeemableItem> GetPreGameGift();

private:
    // The way to the player's clan, or none.
    struct Clan {
        GiftingAccess* access = nullptr;
        std::string id;
    };
    static std::optional<Clan> OwnClan();

    void Load();
    static std::int64_t NextReset(std::int64_t now);
    void NoteReset(std::int64_t time);
    void ResetDay(std::int64_t now);
    void OnMessage(const ChatMessageModel& message);
    void Note(const std::string& request, const std::string& wish);

    // Asks the server what has become of the player's last wish, and takes over what the game doesn't know of it: the answer
    // to the wish was lost, or the gift came while nobody listened.
    void AskForMissedGift();
    void AskForWishes(const Clan& clan, const std::function<void()>& then);
    void TakeWishes(const gs::data::List& wishes);

    // In UTC, and by the device's clock.
    std::int64_t _requestTime = 0, _resetTime = 0;

    std::string _requested, _giftGiver;
    std::shared_ptr<RedeemableItem> _pendingGift;

    // The clan that has told of the player's wishes. Empty after a failure: then it is asked again.
    std::string _askedClan;
};

#pragma once
#include "core/records/rewards.h"
#include "engine/base/enum.h"
#include <memory>

namespace engine {
class Picture;
}

// How analytics hears of a reward. Storable and Durable ones are told with the new balance, Immediate ones without a
// balance, and Transient ones not at all.
ENGINE_ENUM(AnalyticsItemType, Storable, Durable, Immediate, Transient)

// Something that players can be given: 50 coins, 2 rockets, an outfit. Configuration, servers and mails write it as a
// type and an amount.
//     auto gift = RedeemableItem::Create("Coins", 50);
//     PlayerState::AddGameBonus(gift, "FirstWin", false);         // with all that belongs to a bonus
// The kinds are in app/store/reward_kinds.h.
class RedeemableItem {
public:
    // Never none: what nobody knows is a NullRedeemableItem, with a warning unless the type is empty.
    static std::shared_ptr<RedeemableItem> Create(std::string_view type, int amount);
    static std::shared_ptr<RedeemableItem> Create(const SerializedRedeemableItem& item) {
        return Create(item.Id, item.Count);
    }
    static std::vector<std::shared_ptr<RedeemableItem>> Create(const std::vector<SerializedRedeemableItem>& inventory);

    explicit RedeemableItem(int amount) : _amount(amount) {}
    virtual ~RedeemableItem() = default;
    virtual std::string Type() const = 0;
    int Amount() const { return _amount; }

    // How many the player has.
    virtual int Balance() const { return 0; }

    virtual AnalyticsItemType AnalyticsType() const = 0;

    // False when nobody can give it now, so it can't be bought either.
    virtual bool HasGiver() const { return true; }

    // Whether the player has it for good. Another one would be nothing.
    virtual bool IsOwned() const { return false; }

    // Gives it to the player. False when that isn't possible now.
    virtual bool Redeem(bool isPurchased) = 0;

    virtual std::shared_ptr<engine::Picture> GetRewardSprite() const { return nullptr; }

private:
    int _amount;
};

// How Create learns of a kind. The folder that can grant it says it once, beside the class:
//     using Reward = std::shared_ptr<RedeemableItem>;
//     static const RewardKind spins(RewardKind::Name, [](std::string_view type, int amount) -> Reward { ... });
// Makers answer none for types that aren't theirs. Those that know a type by its whole name are asked before those that
// look at a part of it.
class RewardKind {
public:
    enum Order { Name, Part };
    using Maker = std::shared_ptr<RedeemableItem> (*)(std::string_view type, int amount);
    RewardKind(Order order, Maker make);

private:
    friend class RedeemableItem;
    static std::shared_ptr<RedeemableItem> Make(std::string_view type, int amount);
    static inline constinit const RewardKind* _first = nullptr;
    mutable const RewardKind* _next;
    Order _order;
    Maker _make;
};

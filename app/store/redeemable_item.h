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
// The kinds are in app/store/reward_kinds.h and progression.
class RedeemableItem {
public:
    // Never none: what nobody knows is a NullRedeemableItem, with a warning unless the type is empty.
    static std::shared_ptr<RedeemableItem> Create(std::string_view type, int amount);
    static std::shared_ptr<RedeemableItem> Create(const SerializedRedeemableItem& item) {
        return Create(item.Id, item.Count);
    }

    // As many items as the list has. Those that nobody knows give a warning each.
    static std::vector<std::shared_ptr<RedeemableItem>> Create(const std::vector<SerializedRedeemableItem>& inventory);

    // How many of one kind there are in all: GetTotalAmount<CoinsItem>(items).
    template <class Kind> static int GetTotalAmount(const std::vector<std::shared_ptr<RedeemableItem>>& items) {
        int total = 0;
        for (auto& item : items)
            if (dynamic_cast<const Kind*>(item.get())) total += item->Amount();
        return total;
    }

    // The picture of that name: of a reward, a piece or an animal ("iconLion"). None for an empty name.
    static std::shared_ptr<engine::Picture> Sprite(std::string_view name);

    explicit RedeemableItem(int amount) : _amount(amount) {}
    virtual ~RedeemableItem() = default;

    // Create makes the same kind of it again.
    virtual std::string Type() const = 0;

    int Amount() const { return _amount; }
    std::string ToString() const { return Type() + " " + std::to_string(_amount); }

    // How many the player has.
    virtual int Balance() const { return 0; }

    virtual AnalyticsItemType AnalyticsType() const = 0;

    // Whether it makes sense to give it now. What players can't use yet, or have for good, is never drawn for them.
    virtual bool CanRedeem() const { return true; }

    // The level from which on players can use it. Below 0 for what they never can.
    virtual int UnlockLevel() const { return 0; }

    // False when nobody can give it now, so it can't be bought either.
    virtual bool HasGiver() const { return true; }

    // Whether the player has it for good. Another one would be nothing.
    virtual bool IsOwned() const { return false; }

    // Gives it to the player. False when that isn't possible now.
    virtual bool Redeem(bool isPurchased) = 0;

    // How it is shown. A kind that has no such thing answers none, and an error names it.
    virtual std::string GetLocalization() const;
    virtual std::string GetDescription() const;
    virtual std::shared_ptr<engine::Picture> GetRewardSprite() const;

    // A template that shows it in space.
    virtual std::string GetPathToPrefab() const;

    // The amount as it stands below the picture.
    virtual std::string AmountToString() const;

    // Both as sentences tell them: "1" and "leaf", where pictures say "×1" and "Leaf".
    std::string AmountInWords() const;
    virtual std::string NameInWords() const;

private:
    int _amount;
};

// How Create learns of a kind. The folder that can grant it says it once, beside the class:
//     using Reward = std::shared_ptr<RedeemableItem>;
//     static const RewardKind spins(RewardKind::Name, [](std::string_view type, int amount) -> Reward { ... });
// Makers answer none for types that aren't theirs. Those that know a type by its whole name are asked first, then those
// that look for a part of it, at last those that look at how it begins.
class RewardKind {
public:
    enum Order { Name, Part, Beginning };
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

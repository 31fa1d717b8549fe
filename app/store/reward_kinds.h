#pragma once
#include "app/store/redeemable_item.h"
#include "core/constants/item_kinds.h"
#include "engine/base/owner.h"
#include <functional>
#include <typeindex>

// What players can be given. Kinds that can't be counted have the amount 1.

class CoinsItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Coins"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
};

class LeavesCurrencyItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Leaves"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
};

// A booster to use in a level.
class BoosterItem : public RedeemableItem {
public:
    BoosterItem(BoosterType booster, int amount) : RedeemableItem(amount), _booster(booster) {}
    std::string Type() const override { return std::string(engine::NameOf(_booster)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    BoosterType Booster() const { return _booster; }

private:
    BoosterType _booster;
};

// A booster to take along into a level. Those that players don't keep come along into the next one.
class PregameItem : public RedeemableItem {
public:
    PregameItem(PregameItemType item, int amount) : RedeemableItem(amount), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    PregameItemType PregameType() const { return _item; }

private:
    PregameItemType _item;
};

// A booster to take along as often as one likes for some time. The amount is in minutes.
class UnlimitedPregameItem : public RedeemableItem {
public:
    UnlimitedPregameItem(PregameItemType item, int durationInMinutes)
        : RedeemableItem(durationInMinutes), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)) + "_unlimited"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;

private:
    PregameItemType _item;
};

class OutfitItem : public RedeemableItem {
public:
    explicit OutfitItem(int outfitId) : RedeemableItem(1), _outfitId(outfitId) {}
    std::string Type() const override { return "outfitUnlock-" + std::to_string(_outfitId); }
    int Balance() const override { return IsOwned(); }
    bool IsOwned() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Durable; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;

private:
    int _outfitId;
};

// Stands for no reward.
class NullRedeemableItem : public RedeemableItem {
public:
    NullRedeemableItem() : RedeemableItem(0) {}
    std::string Type() const override { return "None"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
    bool Redeem(bool) override { return true; }
};

// These are given by the part of the game that keeps them: the level, the story, the event. Each kind has a giver of its
// own, and nobody can get or buy it before:
//     EntrustedItem::SetGiver<MovesItem>(this, {.Give = [this](auto& moves, bool) { return Add(moves.Amount()); }});
class EntrustedItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    struct Giver {
        // Whether it can be given now. Without it, it always can.
        std::function<bool(const EntrustedItem& item)> CanGive;

        // False when nothing was given. One that throws has given: it changes first and tells afterwards.
        std::function<bool(const EntrustedItem& item, bool isPurchased)> Give;
    };

    // The giver serves until its owner goes or another takes its place.
    template <std::derived_from<EntrustedItem> Kind> static void SetGiver(engine::OwnerRef owner, Giver giver) {
        SetGiver(typeid(Kind), owner, std::move(giver));
    }
    bool HasGiver() const override;
    bool Redeem(bool isPurchased) override;

private:
    static void SetGiver(std::type_index kind, engine::OwnerRef owner, Giver giver);
};

// More moves in the level that is played.
class MovesItem : public EntrustedItem {
public:
    using EntrustedItem::EntrustedItem;
    std::string Type() const override { return "moves"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
};

// Fills the meter of the animal's power in that level.
class RoarburstInstantFillItem : public EntrustedItem {
public:
    using EntrustedItem::EntrustedItem;
    std::string Type() const override { return "RoarburstInstantFill"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
};

// The story goes on to this task.
class TaskItem : public EntrustedItem {
public:
    explicit TaskItem(std::string taskId) : EntrustedItem(1), _taskId(std::move(taskId)) {}
    std::string Type() const override { return "task-" + _taskId; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;

private:
    std::string _taskId;
};

// What the running collection event adds to an offer.
class CollectionEventUpsellItem : public EntrustedItem {
public:
    CollectionEventUpsellItem() : EntrustedItem(1) {}
    std::string Type() const override { return "CollectionEventUpsellItem"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
};

#pragma once
#include "core/item_kinds.h"
#include "progression/redeemable_item.h"
#include <functional>

// What players can be given. Kinds that can't be counted have the amount 1.

class CoinsItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Coins"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
};

class LeavesCurrencyItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Leaves"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
};

class BoosterItem : public RedeemableItem { // to use in a level
public:
    BoosterItem(BoosterType booster, int amount) : RedeemableItem(amount), _booster(booster) {}
    std::string Type() const override { return std::string(engine::NameOf(_booster)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;

private:
    BoosterType _booster;
};

class PregameItem : public RedeemableItem { // to take along into a level
public:
    PregameItem(PregameItemType item, int amount) : RedeemableItem(amount), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    PregameItemType PregameType() const { return _item; }

private:
    PregameItemType _item;
};

class UnlimitedPregameItem : public RedeemableItem { // to take along as often as one likes; the amount is in minutes
public:
    UnlimitedPregameItem(PregameItemType item, int durationInMinutes) : RedeemableItem(durationInMinutes), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)) + "_unlimited"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool Redeem(bool isPurchased) override;

private:
    PregameItemType _item;
};

class OutfitItem : public RedeemableItem {
public:
    explicit OutfitItem(int outfitId) : RedeemableItem(1), _outfitId(outfitId) {}
    std::string Type() const override { return "outfitUnlock-" + std::to_string(_outfitId); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Durable; }
    bool Redeem(bool isPurchased) override;

private:
    int _outfitId;
};

class NullRedeemableItem : public RedeemableItem { // nothing
public:
    NullRedeemableItem() : RedeemableItem(0) {}
    std::string Type() const override { return "None"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
    bool Redeem(bool) override { return true; }
};

// These are given by the part of the game that keeps them: the level, the story, the event. Until it has said how, nobody can get them or buy them.
class EntrustedItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    using Giver = std::function<bool(const EntrustedItem& item, bool isPurchased)>;
    static void SetGiver(Giver giver);
    bool HasGiver() const override;
    bool Redeem(bool isPurchased) override;
};
class MovesItem : public EntrustedItem { // in the level that is played
public:
    using EntrustedItem::EntrustedItem;
    std::string Type() const override { return "moves"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
};
class RoarburstInstantFillItem : public EntrustedItem { // of the animal's power, in that level
public:
    using EntrustedItem::EntrustedItem;
    std::string Type() const override { return "RoarburstInstantFill"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
};
class TaskItem : public EntrustedItem { // the story goes on to this task
public:
    explicit TaskItem(std::string taskId) : EntrustedItem(1), _taskId(std::move(taskId)) {}
    std::string Type() const override { return "task-" + _taskId; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }

private:
    std::string _taskId;
};
class CollectionEventUpsellItem : public EntrustedItem { // what the running collection event adds to an offer
public:
    CollectionEventUpsellItem() : EntrustedItem(1) {}
    std::string Type() const override { return "CollectionEventUpsellItem"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
};

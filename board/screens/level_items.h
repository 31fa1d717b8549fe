#pragma once
#include "app/store/redeemable_item.h"

// What takes effect in the level that is played. Without one, nobody can get or buy it.

class MovesItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "moves"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool HasGiver() const override;

    // In a race, a few moves for the player mean that the rival stays where it is.
    bool Redeem(bool isPurchased) override;
};

// Fills the meter of the animal's power.
class RoarburstInstantFillItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "RoarburstInstantFill"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool HasGiver() const override;
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
};

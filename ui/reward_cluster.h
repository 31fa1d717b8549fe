#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

class RedeemableItem;
class RewardView;

// Shows a group of rewards, in a layout that is made for just so many. The template Interface/RewardCluster has all
// layouts:
//     auto cluster = panel->FindBelow<RewardCluster>();
//     cluster->Init(RedeemableItem::Create(config.Rewards));
class RewardCluster : public Component {
public:
    using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;

    // Shows the rewards from `offset` on, and answers the number of the layout: how many they are, 6 at most.
    int Init(Rewards redeemableItems, int offset = 0);

    // What shows now.
    Ref<SceneObject> ActiveLayout() const { return _layout; }
    const std::vector<Ref<RewardView>>& ActiveRewards() const { return _rewardViews; }

    const Rewards& RedeemableItems() const { return _redeemableItems; }

    void Describe(Fields& fields) override;

    // Makes the view of a reward.
    std::shared_ptr<Template> View;

    // Their direct children are the places of the views, which come when the layout first shows.
    Ref<SceneObject> ZeroLayout, SingleLayout, DoubleLayout, TripleLayout, QuadLayout, PentaLayout, HexLayout;

    // For whoever shows that the rewards have been taken.
    Ref<SceneObject> CheckMark;

private:
    void MakeViews();
    void initRewardsForLayout(const std::vector<Ref<RewardView>>& rewardViews, const Rewards& rewards, int offset);

    Ref<SceneObject> _layout;
    std::vector<Ref<RewardView>> _rewardViews;
    Rewards _redeemableItems;
};

/*
 * Shows one page of rewards: Init picks the layout for the number left from the offset on, fills
 * its views and hides the other layouts. A caller with more rewards adds the answer to its offset
 * and calls again.
 */
#include "ui/reward_cluster.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "ui/reward_view.h"

static const Register<RewardCluster> registered("RewardCluster");

void RewardCluster::Describe(Fields& fields) {
    ENGINE_FIELDS(View, ZeroLayout, SingleLayout, DoubleLayout, TripleLayout, QuadLayout, PentaLayout, HexLayout,
                  CheckMark);
}

int RewardCluster::Init(Rewards redeemableItems, int offset) {
    const Ref<SceneObject>* layouts[] = {&ZeroLayout, &SingleLayout, &DoubleLayout, &TripleLayout,
                                         &QuadLayout, &PentaLayout,  &HexLayout};
    constexpr int most = int(std::size(layouts)) - 1;
    _redeemableItems = std::move(redeemableItems);
    _layout = nullptr;
    _rewardViews.clear();
    for (auto* layout : layouts) CGUtil::SetActive(*layout, false);

    // With 8 rewards, offset 0 takes the layout for 6 and answers 6; offset 6 leaves 2 and takes
    // the double one. An offset past the end shows nothing and answers 0.
    int count = int(_redeemableItems.size()) - offset;
    if (count < 0) return 0;
    int chosen = std::min(count, most);
    _layout = *layouts[chosen];
    if (!_layout) return chosen;
    MakeViews();
    for (auto& child : _layout->Children())
        if (auto view = child->Find<RewardView>()) _rewardViews.push_back(view);
    initRewardsForLayout(_rewardViews, _redeemableItems, offset);
    _layout->SetActive(true);
    return chosen;
}

void RewardCluster::MakeViews() {
    // Views are made once for a layout. Hidden ones count as well, so a later page fills them
    // again.
    if (_layout->FindInChildren<RewardView>(Hidden::Include)) return;
    for (auto& place : _layout->Children()) {
        auto view = engine::Instantiate(View, _layout, place->Name());
        if (!view) return;
        view->SetWrittenPosition(place->LocalPosition());
        view->SetLocalScale(place->LocalScale());
        engine::Destroy(place);
    }
}

void RewardCluster::initRewardsForLayout(const std::vector<Ref<RewardView>>& rewardViews, const Rewards& rewards,
                                         int offset) {
    // More rewards than views are fine, as the rest wait for the next page; fewer would read past
    // the end.
    if (int(rewards.size()) - offset < int(rewardViews.size()))
        return Log::Error(this, "RewardCluster initRewardsForLayout: RewardViews do not match RedeemableItems");
    for (std::size_t i = 0; i < rewardViews.size(); i++)
        rewardViews[i]->InitFromReward(rewards[i + std::size_t(offset)]);
}

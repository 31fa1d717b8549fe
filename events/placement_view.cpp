/*
 * Fills the row that shows what a rank is worth, and also holds the wording of ranks that it uses
 * for its label.
 */
#include "events/placement_view.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "events/placement_reward.h"
#include "ui/reward_cluster.h"

static const Register<PlacementView> placementView("PlacementView");

std::string PlacementReward::IntRankToString(int rank) {
    if (rank < 1) return Localizer::Key("rank_none");
    constexpr const char* endings[] = {"rank_th", "rank_st", "rank_nd", "rank_rd"};
    // The tens digit decides: 12 and 112 take "rank_th", while 22 takes "rank_nd". Last digits of
    // 0 or above 3 take "rank_th" too.
    bool isTeen = rank / 10 % 10 == 1;
    int last = isTeen || rank % 10 > 3 ? 0 : rank % 10;
    return Localizer::Key(endings[last], {std::to_string(rank)});
}

void PlacementView::Describe(Fields& fields) { ENGINE_FIELDS(Rank, Rewards, PlaceLabel, PrizeLabel); }
// The rank comes from the view's own field, not from the placement. Without rewards the prize
// label keeps its former text.
void PlacementView::InitFromPlacement(const PlacementReward& placement) {
    Object().SetActive(true);
    if (Rewards) Rewards->Init(placement.Rewards);
    CGUtil::SetText(PlaceLabel, PlacementReward::IntRankToString(Rank));
    if (!placement.Rewards.empty()) CGUtil::SetText(PrizeLabel, placement.Rewards[0]->GetLocalization());
}

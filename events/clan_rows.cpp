/*
 * Fills the rows that show what a rank is worth and how clans stand in a list. Each row is a
 * component whose labels and images are named in Describe; the Init methods switch its object on
 * and write the values in. IntRankToString turns a rank into its localized text.
 */
#include "events/clan_rows.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/placement_reward.h"
#include "social/friends/name_field_detection.h"
#include "ui/reward_cluster.h"

static const Register<PlacementView> placementView("PlacementView");
static const Register<ClanLeaderboardElement> clanElement("ClanLeaderboardElement");

std::string PlacementReward::IntRankToString(int rank) {
    if (rank < 1) return Localizer::Key("rank_none");
    constexpr const char* endings[] = {"rank_th", "rank_st", "rank_nd", "rank_rd"};
    // The teens take "th" whatever their last digit: 112 / 10 % 10 is 1, so 112 gets "th", while
    // 22 gets "nd". Last digits above 3, and 0, also lead to the first ending.
    bool isTeen = rank / 10 % 10 == 1;
    int last = isTeen || rank % 10 > 3 ? 0 : rank % 10;
    return Localizer::Key(endings[last], {std::to_string(rank)});
}

void PlacementView::Describe(Fields& fields) {
    fields("Rank", Rank);
    fields("Rewards", Rewards);
    fields("PlaceLabel", PlaceLabel);
    fields("PrizeLabel", PrizeLabel);
}
// The place comes from the row's own Rank, not from the placement. Without rewards the prize label
// keeps its text.
void PlacementView::InitFromPlacement(const PlacementReward& placement) {
    Object().SetActive(true);
    if (Rewards) Rewards->Init(placement.Rewards);
    CGUtil::SetText(PlaceLabel, PlacementReward::IntRankToString(Rank));
    if (!placement.Rewards.empty()) CGUtil::SetText(PrizeLabel, placement.Rewards[0]->GetLocalization());
}

void ClanLeaderboardElement::Describe(Fields& fields) {
    fields("ClanName", ClanName);
    fields("Score", Score);
    fields("Rank", Rank);
    fields("Goal", Goal);
    fields("Badge", Badge);
}
void ClanLeaderboardElement::InitIntroClanElement(const std::string& clanName, const std::string& badge,
                                                  const std::string& score,
                                                  const std::shared_ptr<engine::Picture>& goal,
                                                  const std::string& rank) {
    Object().SetActive(true);
    if (ClanName && ClanName->Label) {
        ClanName->Label->SetText(clanName);
        ClanName->TextUpdated();
    }
    CGUtil::SetText(Score, score);
    CGUtil::SetText(Rank, rank);
    if (Goal) Goal->SetPicture(goal);
    // A badge that is empty or not found leaves the image as it is.
    auto picture = badge.empty() ? nullptr : engine::Resources->Peek<engine::Picture>("Pictures/Clans/" + badge);
    if (Badge && picture) Badge->SetPicture(picture);
}

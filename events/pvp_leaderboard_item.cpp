/*
 * Draws a leaderboard row whose rank and score decide its medal, its reward picture and the
 * rewards in its tooltip. InitWithEvent stores the reward lookup and the last paid rank before it
 * calls Init, because SetRank and ShowToolTip read them.
 */
#include "events/pvp_leaderboard_item.h"
#include "core/util/objects.h"
#include "events/reward_tool_tip.h"

static const Register<PVPLeaderboardItem> registered("PVPLeaderboardItem");

void PVPLeaderboardItem::Describe(Fields& fields) {
    BasicLeaderboardItem::Describe(fields);
    ENGINE_FIELDS(FirstPlaceIcon, SecondPlaceIcon, ThirdPlaceIcon, NormalPlace, FirstPlaceRewardIcon,
                  SecondPlaceRewardIcon, ThirdPlaceRewardIcon, ParticipationPlaceRewardIcon, RewardToolTip,
                  LocalBackground, FriendBackground);
    fields("ShowToolTip", &PVPLeaderboardItem::ShowToolTip);
}

void PVPLeaderboardItem::setLocal() {
    BasicLeaderboardItem::setLocal();
    if (!LocalBackground || !FriendBackground) return;
    LocalBackground->SetActive(IsLocal);
    FriendBackground->SetActive(!IsLocal);
}

void PVPLeaderboardItem::SetRank() {
    BasicLeaderboardItem::SetRank();
    auto isAt = [this](int rank) { return Score > 0 && Rank == rank; };
    if (FirstPlaceIcon && SecondPlaceIcon && ThirdPlaceIcon && NormalPlace) {
        FirstPlaceIcon->SetActive(isAt(1));
        SecondPlaceIcon->SetActive(isAt(2));
        ThirdPlaceIcon->SetActive(isAt(3));
        // Rank 2 with a score of 0 gets the normal mark, as isAt refuses a medal to a row without
        // points.
        NormalPlace->SetActive(Rank > 3 || Score < 1);
    }
    CGUtil::SetActive(FirstPlaceRewardIcon, isAt(1));
    CGUtil::SetActive(SecondPlaceRewardIcon, isAt(2));
    CGUtil::SetActive(ThirdPlaceRewardIcon, isAt(3));
    // With a last paid rank of 5, ranks 4 and 5 show this icon and rank 6 doesn't.
    CGUtil::SetActive(ParticipationPlaceRewardIcon, Score > 0 && Rank > 3 && Rank <= _lastPaidRank);
}

void PVPLeaderboardItem::ShowToolTip() {
    // Until InitWithEvent has run, _rewardsOf is empty, and calling it would throw.
    if (!RewardToolTip || !_rewardsOf) return;
    RewardToolTip->Init(_rewardsOf(Rank));
    RewardToolTip->ShowAt(&RewardToolTip->Object());
}

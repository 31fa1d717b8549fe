#pragma once
#include "core/records/rewards.h"
#include "social/friends/basic_leaderboard_item.h"
#include <functional>

// A row of a race: the first three have medals, and each tells what its place is worth.
class PVPLeaderboardItem : public BasicLeaderboardItem {
public:
    void Describe(Fields& fields) override;

    // Of any event that pays by rank: a LeaderboardEvent, a PVPEvent.
    template <class Event> void InitWithEvent(const BasicLeaderboardModel& model, Event& evt) {
        // Events are no components, and may end before their screens do.
        _rewardsOf = [evt = engine::Ref<Event>(evt)](int rank) {
            return evt ? evt->GetRewardsForRank(rank) : Rewards();
        };
        _lastPaidRank = evt.LastLoserRank();
        Init(model);
    }
    void SetRank() override;

    // For a control of the row.
    void ShowToolTip();

    // What marks a place. Only one shows.
    Ref<SceneObject> FirstPlaceIcon, SecondPlaceIcon, ThirdPlaceIcon, NormalPlace;

    // What a place is worth.
    Ref<SceneObject> FirstPlaceRewardIcon, SecondPlaceRewardIcon, ThirdPlaceRewardIcon, ParticipationPlaceRewardIcon;

    Ref<class RewardToolTip> RewardToolTip;
    Ref<SceneObject> LocalBackground, FriendBackground;

protected:
    void setLocal() override;

private:
    using Rewards = std::vector<SerializedRedeemableItem>;
    std::function<Rewards(int rank)> _rewardsOf;

    // The last rank beyond the third that is worth something.
    int _lastPaidRank = 0;
};

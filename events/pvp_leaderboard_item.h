#pragma once
#include "social/friends/basic_leaderboard_item.h"

class LeaderboardEvent;

// A row of a race: the first three have medals, and each tells what its place is worth.
class PVPLeaderboardItem : public BasicLeaderboardItem {
public:
    void Describe(Fields& fields) override;
    void InitWithEvent(const BasicLeaderboardModel& model, LeaderboardEvent& evt);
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
    // Events are no components, and may end before their screens do.
    engine::Ref<LeaderboardEvent> _evt;
};

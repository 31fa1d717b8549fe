#pragma once
#include "social/friends/basic_leaderboard_item.h"

class AnimalIcon;
namespace engine {
class Image;
}

// A friend on the map of friends: name, level and animal.
class SocialMapFriendController : public Component {
public:
    void Describe(Fields& fields) override;

    // No level above the last one there is gets shown.
    void InitWithSocialPlayer(const SocialPlayer& player, int maxDisplayLevel);

    Ref<NameFieldDetection> NameLabel;
    Ref<engine::Label> LevelLabel;
    Ref<AnimalIcon> Animal;

private:
    std::optional<SocialFriend> _mySocialFriend;
    std::optional<PlayerData> _myPlayerData;
};

// A friend in a list that ranks them. The first three ranks have colours of their own, and so has the player.
class LeaderboardFriendController : public BasicLeaderboardItem {
public:
    void Describe(Fields& fields) override;
    void SetRank() override;
    void SetRankColor(int rank);
    Ref<engine::Image> RankBacker;

protected:
    void setLocal() override;

private:
    static constexpr Color _goldColor{0.91f, 0.73f, 0.04f, 1}, _silverColor{0.55f, 0.55f, 0.55f, 1},
        _bronzeColor{0.72f, 0.37f, 0.16f, 1}, _scoreColor{0.9f, 0.34f, 0.05f, 1}, _meColor{0.04f, 0.44f, 1, 1};
};

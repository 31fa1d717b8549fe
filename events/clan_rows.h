#pragma once
#include "core/engine.h"

class RewardCluster;
struct PlacementReward;
namespace engine {
class Image;
class Label;
class Picture;
}

// What clans get that reach a rank.
class PlacementView : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromPlacement(const PlacementReward& placement);
    int Rank = 0;
    Ref<class RewardCluster> Rewards;

    // The rank, and the name of the first reward.
    Ref<engine::Label> PlaceLabel, PrizeLabel;
};

// A clan in a list that ranks them.
class ClanLeaderboardElement : public Component {
public:
    void Describe(Fields& fields) override;
    void InitIntroClanElement(const std::string& clanName, const std::string& badge, const std::string& score,
                              const std::shared_ptr<engine::Picture>& goal, const std::string& rank);
    Ref<class NameFieldDetection> ClanName;
    Ref<engine::Label> Score, Rank;
    Ref<engine::Image> Goal, Badge;
};

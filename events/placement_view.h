#pragma once
#include "core/engine.h"

class RewardCluster;
struct PlacementReward;
namespace engine {
class Label;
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

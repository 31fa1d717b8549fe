#pragma once
#include "core/records/config.h"
#include "engine/base/enum.h"
#include <vector>

// Stored as numbers: never change one.
ENGINE_ENUM(PettingDripType, Characters, Locations)
ENGINE_ENUM(PettingRewardType, AllBoosters, PregameBoosters, InGameBoosters, Coins)

// What players get now and then for petting somebody, or something.
struct PettingDripReward {
    PettingDripType Type = PettingDripType::Characters;
    PettingRewardType rewardType = PettingRewardType::AllBoosters;
    int amount = 0;

    // In percent.
    int chance = 0;

    int cooldownInHours = 0;

    // New players are shown the first one when they have won so many levels.
    int tutorialAfterLevel = 0;
    void Describe(engine::Fields& fields);
};

class PettingDripsConfig : public CorvaneConfig {
public:
    // None without content/PettingDripsConfig.record.
    static engine::Ref<PettingDripsConfig> instance();
    void Describe(engine::Fields& fields) override;

    // The first of its type, or null.
    const PettingDripReward* GetReward(PettingDripType type) const;

    std::vector<PettingDripReward> pettingRewards;
};

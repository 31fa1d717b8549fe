/*
 * Registers the record of rewards for petting, names its fields, and finds the reward for a type.
 */
#include "app/config/world/petting_drips_config.h"

static const engine::Register<PettingDripsConfig> registered("PettingDripsConfig");

engine::Ref<PettingDripsConfig> PettingDripsConfig::instance() {
    return Shipped<PettingDripsConfig>("PettingDripsConfig");
}

void PettingDripReward::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Type, rewardType, amount, chance, cooldownInHours, tutorialAfterLevel);
}
void PettingDripsConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(pettingRewards); }

const PettingDripReward* PettingDripsConfig::GetReward(PettingDripType type) const {
    auto found = std::ranges::find(pettingRewards, type, &PettingDripReward::Type);
    // Points into pettingRewards: it holds as long as the config lives and the list isn't changed.
    return found == pettingRewards.end() ? nullptr : &*found;
}

#include "app/config/animals/animal_level_config.h"

void RankData::Describe(engine::Fields& fields) {
    fields("AnimalName", AnimalName);
    fields("MaxRank", MaxRank);
    fields("HungryCooldownSeconds", HungryCooldownSeconds);
}
void AnimalLevelConfig::Describe(engine::Fields& fields) {
    fields("LevelRequirement", LevelRequirement);
    fields("LevelThresholds", LevelThresholds);
    fields("AnimalRankSettings", AnimalRankSettings);
}

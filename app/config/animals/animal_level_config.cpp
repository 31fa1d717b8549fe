/*
 * Lists the fields of the rank rules for engine::Fields, each struct describing its own.
 */
#include "app/config/animals/animal_level_config.h"

void RankData::Describe(engine::Fields& fields) { ENGINE_FIELDS(AnimalName, MaxRank, HungryCooldownSeconds); }
void AnimalLevelConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(LevelRequirement, LevelThresholds, AnimalRankSettings);
}

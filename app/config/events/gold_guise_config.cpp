/*
 * Describes golden animal events, whose price, goal and levels follow the shared fields of
 * SocialEventConfig.
 */
#include "app/config/events/gold_guise_config.h"
#include "engine/base/record.h"

void GoldGuiseEventConfig::Describe(engine::Fields& fields) {
    SocialEventConfig::Describe(fields);
    ENGINE_FIELDS(Animal, CostType, Cost, GoldGoal, Levels);
}
void GoldGuiseConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Events); }

#include "app/config/events/gold_guise_config.h"
#include "engine/base/record.h"

void GoldGuiseEventConfig::Describe(engine::Fields& fields) {
    SocialEventConfig::Describe(fields);
    fields("Animal", Animal);
    fields("CostType", CostType);
    fields("Cost", Cost);
    fields("GoldGoal", GoldGoal);
    fields("Levels", Levels);
}
void GoldGuiseConfig::Describe(engine::Fields& fields) { fields("Events", Events); }

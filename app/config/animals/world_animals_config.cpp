/*
 * Lists for engine::Fields the values that rule how animals move.
 */
#include "app/config/animals/world_animals_config.h"
#include "engine/base/registry.h"

void WorldAnimalsConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(WalkSpeed, RunSpeed, IdleTimeRange, AnimalRadius);
}

#include "app/config/animals/world_animals_config.h"
#include "engine/base/registry.h"

void WorldAnimalsConfig::Describe(engine::Fields& fields) {
    fields("WalkSpeed", WalkSpeed);
    fields("RunSpeed", RunSpeed);
    fields("IdleTimeRange", IdleTimeRange);
    fields("AnimalRadius", AnimalRadius);
}

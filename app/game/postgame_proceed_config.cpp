#include "app/game/postgame_proceed_config.h"
#include "engine/base/registry.h"

void PostgameProceedConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("StartingLevel", StartingLevel);
}

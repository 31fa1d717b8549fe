#pragma once
#include "board/level/level_definition.h"

// Loot pools and all that draws from them. A pool is named by its place, counted from 0.
namespace LootEdits {

// Those above it go down by one, and whoever used it has none: boxes, gateways and hiders alike. Of a single pool only
// the content goes.
void RemovePool(LevelDefinition& level, int pool);
}

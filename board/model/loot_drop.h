#pragma once
#include "engine/base/owner.h"
#include <memory>
#include <vector>

class BlockModel;
class TileModel;
struct BlockValuePair;

// Loot that waits to fall onto the board.
struct LootDrop {
    engine::Ref<TileModel> Origin; // the cell it comes from
    int Count = 0;                 // pieces
    std::shared_ptr<BlockModel> Spawner;
    std::vector<BlockValuePair> LootPool; // what they are drawn from
    float Delay = 0;                      // in seconds
};

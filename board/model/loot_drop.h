#pragma once
#include "board/level/files/weights.h"

// Loot that waits to fall onto the board.
struct LootDrop {
    // the cell it comes from
    engine::Ref<TileModel> Origin;
    // pieces
    int Count = 0;
    BlockPtr Spawner;
    // what they are drawn from
    std::shared_ptr<BlockTable> LootPool;
    // in seconds
    float Delay = 0;
};

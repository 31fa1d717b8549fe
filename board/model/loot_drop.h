#pragma once
#include "board/model/level/weights.h"

// Loot that waits to fall onto the board.
struct LootDrop {
    engine::Ref<TileModel> Origin; // the cell it comes from
    int Count = 0;                 // pieces
    BlockPtr Spawner;
    std::shared_ptr<BlockTable> LootPool; // what they are drawn from
    float Delay = 0;                      // in seconds
};

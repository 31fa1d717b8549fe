#pragma once
#include "board/obstacles/hiders.h"
#include "board/obstacles/timed_blocks.h"

// Kinds of pieces that the level editor treats alike.
struct GamePieceCategories {
    // Its popup shows more about these, and about all that derive from them.
    inline static const std::type_info* const CompositeBlockTypes[] = {&typeid(TimedBlockModel),
                                                                       &typeid(BlockHiderModel)};
};

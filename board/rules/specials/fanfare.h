#pragma once
#include "board/model/mechanic.h"
#include "core/constants/level_kinds.h"

// The end of a level that was won: special pieces that are left go off, and are counted for rewards.
class Fanfare : public Mechanic {
public:
    using Mechanic::Mechanic;
    using PostGameBoardTrackingType = ::PostGameBoardTrackingType;

    bool HasPowerUp() const;

    // They go off in the next pass.
    void QueuePowerUps();
    BlockQueue GetBoosterBlocks(PostGameBoardTrackingType type) const;
    bool HasResourceBlock(BlockColors color) const;
};

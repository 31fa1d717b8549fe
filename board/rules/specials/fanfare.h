#pragma once
#include "board/model/mechanic.h"

// The end of a level that was won: special pieces that are left go off, and are counted for rewards.
class Fanfare : public Mechanic {
public:
    using Mechanic::Mechanic;
    ENGINE_INNER_ENUM(PostGameBoardTrackingType, Moves, ButterflyBreaker, LineBreaker, CrossBreaker, BombBreaker,
                      RainbowBreaker, Roarburst)

    bool HasPowerUp() const;
    // They go off in the next pass.
    void QueuePowerUps();
    BlockQueue GetBoosterBlocks(PostGameBoardTrackingType type) const;
    bool HasResourceBlock(BlockColors color) const;
};

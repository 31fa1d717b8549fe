#pragma once
#include "board/model/match_combo.h"
#include "board/model/mechanic.h"

// What two special pieces do together when the player swaps one into the other.
class Combos : public Mechanic {
public:
    using Mechanic::Mechanic;

    void ResolveSpecialMatch(const SpecialSwap& special);

    // The row and the column.
    void BreakCross(TileModel* tile, std::span<const BlockColors> colors, float delay, float cascadeDelay,
                    BlockModel* source);

private:
    using Colors = std::span<const BlockColors>;

    // The row, the column and the diagonals.
    void BreakAsterisk(TileModel* tile, Colors colors, float delay, BlockModel* source);
    void BreakCrossBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                        float secondBreakDelay, float cascadeDelay);
    void BreakXBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                    float secondBreakDelay, float cascadeDelay);
    void BreakDoubleBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float delay,
                         float cascadeMultiplier, BlockModel* source);
};

#pragma once
#include "board/model/mechanic.h"
#include "core/constants/item_kinds.h"

// Boosters that the player aims at a cell. An animal's show comes first; the board changes at once and tells its views
// when.
class Boosters : public Mechanic {
public:
    using Mechanic::Mechanic;

    // Both answer whether the board took the booster. It does while it waits for a move.
    bool ApplyBoosterAt(TileModel& tile, BoosterType type);
    bool ApplySwapBooster(BlockModel& b1, BlockModel& b2);

    // Whether a rainbow on this piece hits all of its colour. Of a gift, a chest or a cross it would hit that one alone.
    static bool TakesColorOf(const BlockModel& piece);

    // The player aimed at a cell on which the booster does nothing.
    void ApplyBoosterFailAt(TileModel& tile);

private:
    void BreakBoosterCross(TileModel& tile, BlockModel* source);

    // Answers when its last hit lands.
    float BreakBoosterRainbow(TileModel& target, BlockModel& block);
    void ChangeBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay);
    void BreakBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay);
    void BreakBoosterDoubleRainbow(TileModel& tile, float breakDelay, float animalJumpDuration, float cascadeMultiplier,
                                   BlockModel* source);
};

#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"

class MiniAmuletModel;

// The rainbows of a board, and what else breaks a whole colour or everything.
class Rainbows : public Mechanic {
public:
    using Mechanic::Mechanic;

    // Breaks all pieces of the colour of mix. If mix is a special piece, they become such pieces and go off. Answers
    // after how many seconds the first one breaks.
    float BreakRainbow(TileModel* tile, BlockModel* mix, BlockModel* rainbow, float delay);

    // For what goes off without a colour.
    BlockColors GetRainbowBlockTypeColor() const;

    // When a special piece goes off that a rainbow made: value runs from 0 for the first to 1 for the last.
    static float RainbowPowerUpCascadeDelay(float start, float end, float value);

    void BreakDoubleRainbow(TileModel& tile1, TileModel& tile2, float breakDelay, float cascadeMultiplier,
                            BlockModel* source);
    void BreakColorPie(TileModel& tile, float breakDelay, float cascadeMultiplier, BlockModel* source);

    // Everything breaks, from the cell outwards.
    void BreakAll(TileModel& tile, float delay, float cascadeMultiplier, BlockModel* source);

    // Amulets of one colour share its pieces among themselves.
    void BreakMiniAmuletsByColor(const std::vector<std::shared_ptr<MiniAmuletModel>>& amulets, BlockModel* target,
                                 float delay);

private:
    using Broken = std::vector<BoardEvents::RainbowBlockBreakData>;
    void PlayRainbowSounds(const BlockModel& mix);
    BlockQueue GetRainbowBlocks(BlockColors color) const;
    Broken BreakRainbowBlocks(const BlockQueue& blocks, BlockModel& mix, BlockModel* breaker, float breakDelay,
                              float spawnDelay, bool miniAmulet, bool spreadGrass);
    void PlaceRainbowCopy(TileModel& tile, BlockModel& mix, float delay, engine::Vector3 from, bool spreadGrass);

    // An empty list, which keeps its memory for the next rainbow.
    Broken _spare;
};

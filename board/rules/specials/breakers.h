#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"

// What line and bomb breakers hit, and after how many seconds. The operations with lines answer how far each went.
class Breakers : public Mechanic {
public:
    using Mechanic::Mechanic;
    using Reaches = BoardEvents::Reaches;

    struct Line {
        std::span<const BlockColors> colors = {};
        float initialDelay = 0;

        // Seconds from one cell to the next.
        float cascadeDelay = 0;
        bool playSound = false;
        BlockModel* source = nullptr;
    };

    // A thickness of 1 adds a line on each side.
    Reaches BreakRow(TileModel* tile, int thickness, const Line& line);
    Reaches BreakColumn(TileModel* tile, int thickness, const Line& line);

    // The diagonals.
    Reaches BreakX(TileModel* tile, const Line& line);
    Reaches BreakTripleX(TileModel* tile, float secondDelay, const Line& line);

    // One line, from a cell on. A piercing one is stopped by nothing.
    float breakerExpand(Vector2Int cell, Vector2Int step, const Line& line, bool piercing, bool spreadGrass);

    void BreakBomb(TileModel* tile, int thickness, const Line& line);
    void BreakSmallX(TileModel* tile, const Line& line);
    void BreakSmallBomb(TileModel* tile, const Line& line);

private:
    Reaches BreakLines(TileModel* tile, int thickness, const Line& line, Vector2Int forwards, Vector2Int beside);
    void BreakAround(TileModel* tile, const Line& line, MatchCombo::SpecialCombos sound,
                     std::initializer_list<Vector2Int> offsets);
};

/*
 * Turns the neighbours of a cell into bit masks that serve as picture numbers.
 */
#include "board/view/obstacles/joined_sides.h"
#include "board/model/tile_model.h"

int JoinedSides::OpenSides(const TileModel& tile, const Joins& joins) {
    constexpr Direction sides[] = {Direction::LEFT, Direction::UP, Direction::RIGHT, Direction::DOWN};
    int open = 0;
    // Bit i belongs to sides[i], so left and down open give 1 + 8 = 9.
    for (int i = 0; i < 4; i++)
        if (!joins(tile.GetAdjacentTileByDirection(sides[i]))) open |= 1 << i;
    return open;
}

int JoinedSides::InnerCorners(const TileModel& tile, int openSides, const Joins& joins) {
    struct Corner {
        Vector2Int offset;
        int sidesBeside;
    };
    // The masks are sums of side bits: up left is 1 + 2 = 3. An open left side rules out both left
    // corners.
    constexpr Corner all[] = {{{-1, 1}, 3}, {{1, 1}, 6}, {{1, -1}, 12}, {{-1, -1}, 9}};
    int corners = 0;
    for (int i = 0; i < 4; i++)
        if (!(openSides & all[i].sidesBeside) && !joins(tile.GetAdjacentTileByOffset(all[i].offset))) corners |= 1 << i;
    return corners;
}

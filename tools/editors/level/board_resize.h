#pragma once
#include "board/level/level_definition.h"

// The sides of a board. Numbers are those of the level editor's buttons.
ENGINE_ENUM(ResizeDirection, TOP, RIGHT, BOTTOM, LEFT)

// Whether players' moves on a board of that size can be reported.
constexpr int MostSupportedCells = 32;
inline bool IsBoardSizeSupportedByAnalytics(int width, int height) {
    return width <= MostSupportedCells && height <= MostSupportedCells;
}

// The same level with a row or column more or less on one side. All that has a place on the board stays on its cells:
// paths, belts and their links, blankets, areas, groups of colours, and where animals emerge. What covers several cells
// goes as a whole when one of them goes, and so does a path. Spawners of the top row stay at the top, and a new column has
// one, too.
std::shared_ptr<LevelDefinition> ResizedLevel(const LevelDefinition& level, ResizeDirection side, bool extend);

#pragma once
#include "board/model/directions.h"
#include <functional>

class TileModel;

// How the pictures of neighbouring cells grow together: moss and snow have one for each set of open sides, and the corners
// that are left free between them.
namespace JoinedSides {
// Whether what lies on a cell joins. There may be no cell.
using Joins = std::function<bool(TileModel* tile)>;

// Left 1, up 2, right 4, down 8. None for a cell on its own board's edge that isn't there.
int OpenSides(const TileModel& tile, const Joins& joins);

// Where both sides join and the cell between them doesn't: up left 1, up right 2, down right 4, down left 8.
int InnerCorners(const TileModel& tile, int openSides, const Joins& joins);
}

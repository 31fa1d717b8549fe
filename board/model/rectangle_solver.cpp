/*
 * Solve walks a straight line from a cell with one neighbour, strikes the cells it passes from a
 * copy of the list, and gives what is left to Around for a second rectangle. The cells (0,0),
 * (1,0), (2,0), (2,1) give (0,0) to (2,0), and then (2,1) alone.
 */
#include "board/model/rectangle_solver.h"
#include <algorithm>

using Cells = RectangleSolver::Cells;

static bool Contains(const Cells& cells, Vector2Int cell) { return std::ranges::find(cells, cell) != cells.end(); }

Cells RectangleSolver::GetNeighbors(Vector2Int source, const Cells& positions) {
    Cells neighbors;
    for (auto way : {Vector2Int::Right, Vector2Int::Up, Vector2Int::Left, Vector2Int::Down})
        if (Contains(positions, source + way)) neighbors.push_back(source + way);
    return neighbors;
}

// What lies beside the run: one cell, or a second run.
static RectangleSolver::CoordinateRect Around(const Cells& left) {
    // The caller sees to it that left isn't empty, since its first cell is read at once.
    Vector2Int first = left[0], low = first, high = first;
    for (auto cell : left) {
        low = Vector2Int::Min(low, cell);
        high = Vector2Int::Max(high, cell);
    }
    bool isColumn = left.size() > 1 && left[1].x == first.x;
    if (isColumn) return {{first.x, low.y}, {first.x, high.y}};
    return {{low.x, first.y}, {high.x, first.y}};
}

RectangleSolver::RectangleSolverResult RectangleSolver::Solve(const Cells& positions) {
    // The run begins at a cell with a single neighbour and goes on towards it.
    Cells left = positions;
    Vector2Int start, way;
    for (auto cell : positions) {
        auto neighbors = GetNeighbors(cell, positions);
        if (neighbors.size() != 1) continue;
        start = cell;
        way = neighbors[0] - cell;
        std::erase(left, start);
        break;
    }
    Vector2Int end = start;
    // The walk keeps its first direction, so a cell round a corner stays in left.
    while (way != Vector2Int::Zero && Contains(positions, end + way)) {
        end = end + way;
        std::erase(left, end);
    }
    // A walk to the left or down ends at the lower corner, so the two ends change places.
    bool isBackwards = start.x >= end.x && start.y >= end.y;
    CoordinateRect run = isBackwards ? CoordinateRect{end, start} : CoordinateRect{start, end};
    if (left.empty()) return run;
    return {run, Around(left)};
}

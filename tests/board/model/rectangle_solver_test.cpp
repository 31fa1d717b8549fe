/*
 * Feeds lists of cells to RectangleSolver::Solve and compares the rectangles it returns, each
 * given by its lowest and its highest corner.
 */
#include "board/model/rectangle_solver.h"
#include <gtest/gtest.h>

namespace {
using Rect = RectangleSolver::CoordinateRect;

TEST(RectangleSolverTest, HintsBecomeARunAndWhatLiesBesideIt) {
    struct {
        const char* shape;
        RectangleSolver::Cells cells;
        RectangleSolver::RectangleSolverResult result;
    } cases[] = {
        {"a row and a cell above", {{0, 0}, {1, 0}, {2, 0}, {1, 1}}, {{{0, 0}, {2, 0}}, {{1, 1}, {1, 1}}}},
        {"from right to left", {{2, 0}, {1, 0}, {0, 0}, {0, 1}}, {{{0, 0}, {2, 0}}, {{0, 1}, {0, 1}}}},
        {"a column", {{0, 0}, {0, 1}, {0, 2}, {1, 2}}, {{{0, 0}, {0, 2}}, {{1, 2}, {1, 2}}}},
        {"the swapped cell first", {{2, 1}, {0, 0}, {1, 0}, {2, 0}}, {{{2, 0}, {2, 1}}, {{0, 0}, {1, 0}}}},
        {"a run alone", {{4, 2}, {5, 2}, {6, 2}}, Rect{{4, 2}, {6, 2}}},
        {"a single cell", {{3, 4}}, {{{0, 0}, {0, 0}}, {{3, 4}, {3, 4}}}},
        // No cell has a single neighbour here, and the walk has no direction.
        {"four cells around the origin", {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, {{{0, 0}, {0, 0}}, {{0, 0}, {1, 0}}}},
    };
    // The order of the cells matters: with (2, 1) first, the run is the column from (2, 0) to (2,
    // 1), and (0, 0) to (1, 0) is left over, though the row of three is longer.
    for (auto& [shape, cells, result] : cases) EXPECT_EQ(RectangleSolver::Solve(cells), result) << shape;
}
}

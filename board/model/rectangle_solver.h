#pragma once
#include "core/util/vector2_int.h"
#include <vector>

// Turns the cells of a hint into rectangles, which a tutorial leaves light while it darkens the rest of the board. A
// hint is a straight run of cells, and the cell beside it that is swapped in.
//     auto holes = RectangleSolver::Solve(cells);
struct RectangleSolver {
    // Each cell once, in the order of the hint.
    using Cells = std::vector<Vector2Int>;

    struct CoordinateRect {
        // Both lie inside.
        Vector2Int BottomLeft, TopRight;
        bool operator==(const CoordinateRect&) const = default;
    };
    struct RectangleSolverResult {
        RectangleSolverResult(CoordinateRect only) : Rect1(only) {}
        RectangleSolverResult(CoordinateRect first, CoordinateRect second)
            : HasSecondRect(true), Rect1(first), Rect2(second) {}
        bool HasSecondRect = false;
        CoordinateRect Rect1, Rect2;
        bool operator==(const RectangleSolverResult&) const = default;
    };

    // Other shapes than such a hint may be covered in part only.
    static RectangleSolverResult Solve(const Cells& positions);

    // Those of the cells that lie right of the source, above, left and below it.
    static Cells GetNeighbors(Vector2Int source, const Cells& positions);
};

#pragma once
#include "core/util/vector2_int.h"

// The cells of a hint as rectangles. A tutorial leaves them light while it darkens the rest of the board.
struct RectangleSolver {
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
};

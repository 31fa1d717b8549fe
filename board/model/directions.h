#pragma once
#include "core/util/vector2_int.h"
#include "engine/base/enum.h"

// Directions on the board: UP is y + 1, RIGHT is x + 1. Numbers are stored in levels.
ENGINE_ENUM(Direction, UP, DOWN, LEFT, RIGHT, NONE)

// It is (0, 0) for NONE.
constexpr Vector2Int Step(Direction direction) {
    constexpr Vector2Int steps[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};
    return direction < Direction::NONE ? steps[int(direction)] : Vector2Int();
}

struct Neighbor {
    // Where a neighbouring cell lies. The cell itself counts as below.
    static constexpr Direction GetNeighborLocation(Vector2Int mySpot, Vector2Int neighbor) {
        if (neighbor.x == mySpot.x) return neighbor.y <= mySpot.y ? Direction::DOWN : Direction::UP;
        return neighbor.x > mySpot.x ? Direction::RIGHT : Direction::LEFT;
    }
};

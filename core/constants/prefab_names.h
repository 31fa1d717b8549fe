/*
 * Names templates as strings in a namespace of their own, so users write PrefabNames:: and not
 * GameConst::.
 */
#pragma once

// Templates of what generators hold and of what covers the board.

namespace PrefabNames {
constexpr auto GENERATOR_BOMB_BREAKER = "generator_bomb_breaker";
constexpr auto GENERATOR_LINE_BREAKER = "generator_line_breaker";
constexpr auto GENERATOR_X_BREAKER = "generator_x_breaker";
constexpr auto GENERATOR_ROCKET = "generator_rocket";
constexpr auto GENERATOR_RAINBOW = "generator_rainbow";
constexpr auto GENERATOR_SHOE = "generator_shoe";
// The four cannons differ only in the last word, one template for each direction. A new direction
// needs its own template and its own constant.
constexpr auto COVER_CANNON_LEFT = "covercannon_left";
constexpr auto COVER_CANNON_RIGHT = "covercannon_right";
constexpr auto COVER_CANNON_DOWN = "covercannon_down";
constexpr auto COVER_CANNON_UP = "covercannon_up";
constexpr auto BLOCK_HIDER = "block_hider";
}

/*
 * Sets draw orders, depth offsets, opacities and token colours as compile-time values, the vector
 * and the colours included.
 */
#pragma once
#include "engine/base/math.h"

// Where and in which order things are drawn.

namespace GameConst {
constexpr int DEFAULT_TEXT_DRAW_ORDER = 11;
constexpr int TROPHY_PLATFORM_SORTING_LAYER = 2;
constexpr int POST_GAME_WITH_FTUE_LAYER = 3;
constexpr float INACTIVE_BLOCK_ALPHA = 0.25f;
constexpr float WORLD_DIM_ALPHA = 0.5f;
constexpr float OFFSCREEN_BOTTOM = -1000;
// Left and right are not mirror images: -300 against 200. Don't derive one from the other by
// changing the sign.
constexpr float OFFSCREEN_LEFT = -300;
constexpr float OFFSCREEN_RIGHT = 200;
constexpr float SPRITE_LAYER_OFFSET = -2.5f;
constexpr float SPRITE_SORT_OFFSET = -0.4f;
constexpr float TENDRIL_LAYER_OFFSET = -30;
constexpr float COMBO_EFFECTS_OFFSET = 30;
constexpr engine::Vector3 GATEWAY_BLOCK_SCALE{0.8f, 0.8f, 0.8f};
// Channels run from 0 to 1: 0.882 and 0.427 times 255 are about 225 and 109.
constexpr engine::Color COLOR_TOKEN_BRONZE{0.882f, 0.427f, 0, 1};
constexpr engine::Color COLOR_TOKEN_SILVER{0.439f, 0.529f, 0.502f, 1};
}

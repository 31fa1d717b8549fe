/*
 * Holds durations as whole seconds for calendar spans and as float seconds for animations.
 */
#pragma once

// How long things take, in seconds.

namespace GameConst {
constexpr int DAY_IN_SECONDS = 86400;
constexpr int HOUR_IN_SECONDS = 3600;
// The same length as DAY_IN_SECONDS, 24 * 3600, but a constant of its own.
constexpr int ONE_DAY_SECONDS = 86400;
// About 3472 days. It fits a 32-bit int, but eight times it does not, so multiply in 64 bits.
constexpr int CLAN_EVENT_CYCLE_DURATION = 300000000;
constexpr float Menu_Moves_Update_Time = 1.2f;
constexpr float SPRITE_FLOAT_TIME = 1;
constexpr float WORLD_DIM_TIME = 0.5f;
constexpr float BOOSTER_FLY_TIME = 1;
constexpr float BOOSTER_ANIM_DELAY = 0.5f;
constexpr float GENERATOR_ACTIVATE_TIME = 1.5f;
constexpr float OBSTACLE_SPREAD_TIME = 0.5f;
constexpr float OFFSCREEN_MOVE_TIME = 0.5f;
constexpr float GATEWAY_WARP_IN_TIME = 0.5f;
constexpr float HARE_CELEB_TIME_SECONDS = 3;
}

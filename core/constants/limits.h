/*
 * Gathers whole-number rules as compile-time constants, which can therefore also size arrays or
 * serve as case labels.
 */
#pragma once

// Counts, limits and ids of the game's rules.

namespace GameConst {
constexpr int MAX_TWEENS = 5000;
constexpr int CALENDAR_HAT_UNLOCK = 15;
constexpr int SOFT_MAX_ANIMAL_ICONS = 50;
constexpr int FIRST_WORLD_ID = 0;
constexpr int DEFAULT_ATLAS_SIZE = 2048;
constexpr int PROGRESS_VERSION = 3;
constexpr int HAT_GIFT_ID = 32;
// A char, not a string: appended to a std::string it adds one hyphen, but added to an int it
// counts as a number.
constexpr char REDEEMABLE_PARAM_SEPARATOR = '-';
constexpr int VALID_COLOR_INDEX = 6;
constexpr int MAX_LEVEL_TIER = 3;
constexpr int MAX_SCORE_TIERS = 3;
constexpr int LARGE_TOKEN_WORTH = 5;
constexpr int MOVES_ADDED_ON_RESUME = 5;
constexpr int SCENE_ID_LEVEL_EDITOR = 4;
constexpr int PASSIVE_1 = 1;
constexpr int PASSIVE_2 = 2;
constexpr int PASSIVE_3 = 3;
}

/*
 * Lists points as separate integers, so that what earns them can be tuned one by one.
 */
#pragma once

// Points by what earns them.

namespace GameConst {
constexpr int SCORE_BASIC_OBJECT = 100;
constexpr int SCORE_LAYER_OBJECT = 200;
constexpr int SCORE_SPECIAL_OBJECT = 300;
// Equal to SCORE_SPECIAL_OBJECT but independent of it: changing one doesn't move the other. Use
// the constant that fits what was hit, not the one whose number happens to match.
constexpr int SCORE_SIMPLE_BREAKER = 300;
constexpr int SCORE_ADVANCED_BREAKER = 500;
constexpr int SCORE_RAINBOW = 5000;
constexpr int SCORE_SIMPLE_OBSTACLE = 400;
constexpr int POINTVAL_MINI_AMULET = 500;
constexpr int POINTVAL_LARGE_AMULET = 2000;
constexpr int POINTVAL_CLOUD = 1000;
constexpr int POINTVAL_MYSTERY = 500;
constexpr int POINTVAL_PATH_GOAL = 2500;
constexpr int POINTVAL_PANDA_GOAL = 1000;
constexpr int POINTVAL_PENGUIN_GOAL = 4000;
constexpr int POINTVAL_HIPPO_GOAL = 1000;
constexpr int POINTVAL_PARAKEET_GOAL = 5000;
constexpr int EXTRA_MOVES_POINTS = 2500;
}

/*
 * Passes each call straight on to SoakTest or GameConfig through static functions and keeps no
 * state of its own.
 */
#pragma once
#include "app/config/game_config.h"
#include "app/config/soak_test.h"

// The flow of the game.
class GameManager {
public:
    static bool SoakActive() { return SoakTest::Active(); }
    static void SetSoakActive(bool active) { SoakTest::SetActive(active); }
    static int MaxPlayableLevel() { return GameConfig::MaxPlayableLevel(); }
    static int ClampLevel(int level) { return GameConfig::ClampLevel(level); }
};

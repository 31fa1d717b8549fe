#pragma once
#include "engine/base/global.h"

// The flow of the game.
class GameManager {
public:
    static bool SoakActive() { return *_soakActive; } // the game plays by itself, for hours, to be tested
    static void SetSoakActive(bool active) { *_soakActive = active; }
    static int MaxPlayableLevel();
    static int ClampLevel(int level); // to what can be played

private:
    static inline constinit engine::Global<bool> _soakActive;
};

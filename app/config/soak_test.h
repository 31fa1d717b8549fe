#pragma once
#include "engine/base/global.h"

// The game plays by itself, for hours, to be tested. Whatever would stop it, such as a tutorial, stays away meanwhile.
class SoakTest {
public:
    static bool Active() { return *_active; }
    static void SetActive(bool active) { *_active = active; }

private:
    static inline constinit engine::Global<bool> _active;
};

#pragma once
#include "engine/base/global.h"

// Whether a console for developers covers the game, which takes no touches meanwhile.
class DeveloperConsole {
public:
    static bool IsOpen() { return *_isOpen; }
    static void SetOpen(bool isOpen) { *_isOpen = isOpen; }

private:
    static inline constinit engine::Global<bool> _isOpen;
};

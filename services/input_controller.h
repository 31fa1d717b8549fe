#pragma once
#include "engine/base/global.h"

// What the player's fingers do, and how the device is held.
class InputController {
public:
    // Whether the device steers the camera.
    static bool UseTilt() { return *_useTilt; }
    static void SetUseTilt(bool use) { *_useTilt = use; }

    // Whether the finger is over the interface.
    static bool TouchingUI();

private:
    static inline constinit engine::Global<bool> _useTilt;
};

#pragma once
#include "engine/base/global.h"
#include "engine/base/math.h"

namespace engine {

// The keyboard that phones show on their screen while somebody writes. Other devices have none.
struct ScreenKeyboardArea {
    bool Visible = false;

    // What it covers, in pixels from the lower left.
    Rect Area;
};
inline constinit Global<ScreenKeyboardArea> ScreenKeyboard;
}

#pragma once

// Whether the player may swap pieces now. The board switches it off while it is busy.
struct SwapSwitch {
    static bool IsOn();
    static void Set(bool isOn);
};

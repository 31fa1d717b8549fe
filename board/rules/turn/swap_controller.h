#pragma once

// Whether the player may swap pieces now. The board switches it off while it is busy.
struct SwapController {
    static bool CanSwap();
    static void SetCanSwap(bool canSwap);
};

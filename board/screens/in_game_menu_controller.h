#pragma once
#include "core/engine.h"

// What stands around the board in a level, as far as the board's powers use it. The component that is registered under
// this name derives from it; BoardUtil::MenuController finds it.
class InGameMenuController : public Component {
public:
    // Fades the dark behind the buttons of the boosters.
    virtual void ShowPowerupBacker(bool show, bool foreground) = 0;

    // The player's current animal comes in place of the one that is there.
    virtual void SwapAnimal() = 0;
};

#pragma once
#include "core/engine.h"

// A screen whose tabs the tutorial of the clans goes through. The part of the game with the clans has it.
class PackTabs : public Component {
public:
    // None while it isn't open.
    static Ref<PackTabs> instance();
    void OnCreated() override;
    void OnDestroyed() override;
    virtual void NextTab() = 0;
};

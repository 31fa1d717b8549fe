#pragma once
#include "core/engine.h"

// Saves power on phones: the game draws half as often when nobody has touched it for a while.
class IdleWatcher : public Component {
public:
    static constexpr float IdleLimit = 30;

    // Frames a second.
    int TargetFPS = 60;

    void OnLateUpdate() override;
};

#pragma once
#include "core/engine.h"

// Sends the Walker on its object to where the player taps the ground.
class GoesWhereTapped : public Component {
public:
    void OnUpdate() override;

private:
    // Where the finger went down, and whether it may still become a tap.
    Vector2 _start;
    bool _isTap = false;
};

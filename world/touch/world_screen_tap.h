#pragma once
#include "core/engine.h"

// Shows where a finger taps the world, with a soft sound.
class WorldScreenTap : public Component {
public:
    void OnUpdate() override;
};

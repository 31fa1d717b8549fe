#pragma once
#include "world/world_base.h"

// The objects that stories have placed in the world.
class WorldObjects : public WorldBase {
public:
    void Shutdown() {}
};

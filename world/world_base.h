#pragma once
#include "engine/base/owner.h"

class WorldManager;

// A part of the world. The manager makes all parts and starts them in a fixed order.
class WorldBase : public engine::Owner {
public:
    virtual ~WorldBase() = default;
    virtual void Init(WorldManager& manager);

protected:
    engine::Ref<WorldManager> Manager;
};

/*
 * Stores the manager, through which a part reaches the others.
 */
#include "world/world_base.h"
#include "world/world_manager.h"

void WorldBase::Init(WorldManager& manager) { Manager = manager; }

#pragma once
#include "core/engine.h"

class WorldManager;

// Whether one party hides the animals of the world. It counts once, however often that party says so, and is taken back
// from the world that it was asked of.
class WorldAnimalHiding {
public:
    void Hide(bool hide);

private:
    engine::Ref<WorldManager> _world;
};

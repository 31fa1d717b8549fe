#pragma once
#include "core/engine.h"
#include "core/util/pose.h"
#include "world/world_base.h"

struct AnimalData;

// An animal on the map.
struct MapAnimal {
    const AnimalData* data = nullptr;

    // None until it is loaded.
    Ref<SceneObject> model;

    // Where it stands as long as it has no place of its own.
    PRTransform origin;

    std::uint32_t loadUID = 0;
};

// The animals that live in the world.
class WorldAnimals : public WorldBase {
public:
    const std::vector<MapAnimal>& GetAnimals() const { return _liveAnimals; }

    // Null when it is not there.
    const MapAnimal* GetMapAnimal(std::string_view animalName) const;

    void Shutdown() { _liveAnimals.clear(); }

private:
    std::vector<MapAnimal> _liveAnimals;
};

#pragma once
#include <vector>

struct AnimalData;

// The animals that live in the player's world.
struct AnimalState {
    static std::vector<const AnimalData*> GetAnimalInventory();
};

/*
 * Finds an animal by name with a linear search that takes the first match.
 */
#include "world/world_animals.h"
#include "app/config/animals/animal_config.h"

const MapAnimal* WorldAnimals::GetMapAnimal(std::string_view animalName) const {
    auto animal = std::ranges::find_if(_liveAnimals, [&](auto& animal) { return animal.data->Name == animalName; });
    // Points into the vector itself, so it must not be kept beyond Shutdown.
    return animal == _liveAnimals.end() ? nullptr : &*animal;
}

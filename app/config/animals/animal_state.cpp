/*
 * Passes on the unlocked animals of the config, or an empty list without one.
 */
#include "app/config/animals/animal_state.h"
#include "app/config/animals/animal_config.h"

std::vector<const AnimalData*> AnimalState::GetAnimalInventory() {
    auto config = AnimalConfig::instance();
    return config ? config->GetUnlockedAnimals() : std::vector<const AnimalData*>();
}

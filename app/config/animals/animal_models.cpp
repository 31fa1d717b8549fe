/*
 * Finds the template that shows an animal, by way of its record, the wanted detail and its outfit.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/quality_config.h"
#include "app/store/inventory_cosmetics.h"

// Which template shows an animal.

std::string AnimalData::GetPrefabName(PrefabType type) const {
    // A model outfit takes the animal's place, so its templates come first.
    auto* outfit = InventoryManager::GetModelOutfit(*this);
    return outfit ? outfit->GetPrefabName(type) : Pick(type, HiResPrefabName);
}
std::string AnimalData::Get2DModelResName(bool silhouetted) const {
    // Silhouettes use the low model on strong devices too.
    return GetPrefabNameHiLo(silhouetted || QualityConfig::Current().UseLowModels);
}

std::string AnimalConfig::GetAnimalPrefabName(std::string_view animalName, bool useHiRes) const {
    auto* animal = GetAnimal(animalName);
    return animal ? animal->GetPrefabNameHiLo(!useHiRes) : std::string();
}

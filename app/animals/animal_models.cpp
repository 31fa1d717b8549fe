/*
 * Chooses the template for an animal, in high or low detail, taking into account what it wears. An
 * outfit replaces the animal's template only if the animal lists it and it is a whole model.
 */
#include "app/animals/animal_config.h"
#include "app/animals/outfit_config.h"
#include "app/inventory_cosmetics.h"
#include "app/quality_config.h"

// Which template shows an animal.

std::string AnimalData::GetPrefabName(PrefabType type) const {
    auto* outfit = InventoryManager::GetCurrentOutfitData(ID);
    bool isItsOwn = outfit && std::find(Outfits.begin(), Outfits.end(), outfit->ID) != Outfits.end();
    return isItsOwn && outfit->OutfitType == OutfitLoadType::Model ? outfit->GetPrefabName(type) : Pick(type, HiResPrefabName);
}
std::string AnimalData::Get2DModelResName(bool silhouetted) const { return GetPrefabNameHiLo(silhouetted || QualityConfig::Current().UseLowModels); }

std::string AnimalConfig::GetAnimalPrefabName(std::string_view animalName, bool useHiRes) const {
    auto* animal = GetAnimal(animalName);
    // The flag is turned round, since GetPrefabNameHiLo asks for low detail.
    return animal ? animal->GetPrefabNameHiLo(!useHiRes) : std::string();
}

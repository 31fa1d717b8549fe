/*
 * Reads all outfits from their record and finds them by name or id. The static Find methods fetch
 * the config and pass the search on to GetOutfit, so callers need not check for a missing config
 * themselves.
 */
#include "app/config/animals/outfit_config.h"
#include "engine/render/picture.h"

static const engine::Register<AnimalOutfitConfig> registered("AnimalOutfitConfig");

void OutfitData::Describe(engine::Fields& fields) {
    GenericAnimalDataObject::Describe(fields);
    PrefabVariants::Describe(fields);
    ENGINE_FIELDS(OutfitType, PrefabName, OutfitIcon, IconsPrefab, IsHidden, IsSurprise, IsTaskDressUpOutfit,
                  UIDesaturationData);
}

// The record's name is shorter than that of the registered type.
engine::Ref<AnimalOutfitConfig> AnimalOutfitConfig::instance() { return Shipped<AnimalOutfitConfig>("OutfitConfig"); }
const OutfitData* AnimalOutfitConfig::Find(std::string_view outfitName) {
    auto config = instance();
    // The result points into OutfitList, so it holds only while the config lives and its list
    // stays unchanged.
    return config ? config->GetOutfit(outfitName) : nullptr;
}
const OutfitData* AnimalOutfitConfig::Find(int outfitID) {
    auto config = instance();
    return config ? config->GetOutfit(outfitID) : nullptr;
}

void AnimalOutfitConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(version, OutfitList); }

const OutfitData* AnimalOutfitConfig::GetOutfit(std::string_view outfitName) const {
    // The name must match exactly, letter case included.
    return OutfitData::Find(OutfitList, outfitName);
}
const OutfitData* AnimalOutfitConfig::GetOutfit(int outfitID) const { return OutfitData::Find(OutfitList, outfitID); }
std::shared_ptr<engine::Picture> AnimalOutfitConfig::GetOutfitIcon(int outfitID) const {
    auto* outfit = GetOutfit(outfitID);
    return outfit ? outfit->OutfitIcon : nullptr;
}

/*
 * Reads the hats and their offsets from two separate records and looks hats up by name or id. Both
 * lookups scan HatList from the front, so of duplicates the first one counts.
 */
#include "app/config/animals/hat_config.h"
#include "engine/render/picture.h"

static const engine::Register<HatConfig> hats("HatConfig");
static const engine::Register<HatOffsetConfig> offsets("HatOffsetConfig");

void HatData::Describe(engine::Fields& fields) {
    // The base hides nothing by itself: without this call the name, id and icon settings would be
    // left out.
    GenericAnimalDataObject::Describe(fields);
    ENGINE_FIELDS(PrefabName, HatIcon, IsHidden, UIDesaturationData);
}

engine::Ref<HatConfig> HatConfig::instance() { return Shipped<HatConfig>("HatConfig"); }
void HatConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(version, HatList); }

const HatData* HatConfig::GetHat(std::string_view hatName) const { return HatData::Find(HatList, hatName); }
std::shared_ptr<engine::Picture> HatConfig::GetHatIcon(int hatID) const {
    auto* hat = HatData::Find(HatList, hatID);
    return hat ? hat->HatIcon : nullptr;
}

void HatOffset::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Pos, Rot, Scale); }
void AnimalHatOffsets::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Hats); }
void HatOffsetData::Describe(engine::Fields& fields) { ENGINE_FIELDS(Animals); }

// The record is called HatOffsetData, unlike the type, which is registered as HatOffsetConfig.
engine::Ref<HatOffsetConfig> HatOffsetConfig::instance() { return Shipped<HatOffsetConfig>("HatOffsetData"); }
void HatOffsetConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(HatData); }

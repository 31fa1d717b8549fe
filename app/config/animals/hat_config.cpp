#include "app/config/animals/hat_config.h"
#include "engine/render/picture.h"

static const engine::Register<HatConfig> hats("HatConfig");
static const engine::Register<HatOffsetConfig> offsets("HatOffsetConfig");

void HatData::Describe(engine::Fields& fields) {
    GenericAnimalDataObject::Describe(fields);
    fields("PrefabName", PrefabName);
    fields("HatIcon", HatIcon);
    fields("IsHidden", IsHidden);
    fields("UIDesaturationData", UIDesaturationData);
}

engine::Ref<HatConfig> HatConfig::instance() { return Shipped<HatConfig>("HatConfig"); }
void HatConfig::Describe(engine::Fields& fields) {
    fields("version", version);
    fields("HatList", HatList);
}

const HatData* HatConfig::GetHat(std::string_view hatName) const { return HatData::Find(HatList, hatName); }
std::shared_ptr<engine::Picture> HatConfig::GetHatIcon(int hatID) const {
    auto* hat = HatData::Find(HatList, hatID);
    return hat ? hat->HatIcon : nullptr;
}

void HatOffset::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("Pos", Pos);
    fields("Rot", Rot);
    fields("Scale", Scale);
}
void AnimalHatOffsets::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("Hats", Hats);
}
void HatOffsetData::Describe(engine::Fields& fields) { fields("Animals", Animals); }

engine::Ref<HatOffsetConfig> HatOffsetConfig::instance() { return Shipped<HatOffsetConfig>("HatOffsetData"); }
void HatOffsetConfig::Describe(engine::Fields& fields) { fields("HatData", HatData); }

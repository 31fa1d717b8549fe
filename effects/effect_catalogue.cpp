/*
 * Looks up what effects are made of in one shipped record: single effects by id, lists and
 * palettes by name. Callers get a reference to an empty entry, or null for a palette, when the
 * record has none, so they can test the answer instead of the catalogue.
 */
#include "effects/effect_catalogue.h"
#include "app/config/quality_config.h"
#include "core/log/log.h"
#include "engine/base/registry.h"
#include "engine/render/picture.h"

static const engine::Register<EffectCatalogue> registered("EffectCatalogue");

void EffectData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(EffectPrefabName, EffectPrefabNameLow, PreLoad, SpawnFromPool, Colors, Pictures, Size, Angle);
}

const std::string& EffectData::GetPrefabName() const {
    // The low template needs both a name and a device set to low models.
    bool isLow = !EffectPrefabNameLow.empty() && QualityConfig::Current().UseLowModels;
    return isLow ? EffectPrefabNameLow : EffectPrefabName;
}

void EffectColors::Describe(engine::Fields& fields) { ENGINE_FIELDS(Light, Bits); }

void EffectCatalogue::Describe(engine::Fields& fields) { ENGINE_FIELDS(Palettes, Effects, Lists); }

engine::Ref<EffectCatalogue> EffectCatalogue::instance() {
    return Shipped<EffectCatalogue>("Effects/Catalogue", Missing::New);
}

const std::vector<EffectData*>& EffectCatalogue::ById() {
    if (!_byId.empty()) return _byId;
    // One slot for each id, null until an entry claims it. The slots point into Effects, so its
    // entries must stay in place once this table is built.
    _byId.resize(std::size_t(engine::EnumCount(NamesOf(EffectId()))));
    for (auto& [name, data] : Effects) {
        if (auto id = engine::EnumOf<EffectId>(name))
            _byId[std::size_t(*id)] = &data;
        else
            Log::Error(this, "There is no effect named " + name);
    }
    return _byId;
}

const EffectData& EffectCatalogue::Get(EffectId id) {
    static const EffectData none;
    // The id is the index itself and must be one that the enum counts.
    const EffectData* found = instance()->ById()[std::size_t(id)];
    return found ? *found : none;
}

const std::vector<EffectData>& EffectCatalogue::Get(EffectListId id) {
    static const std::vector<EffectData> none;
    auto* found = instance()->Lists.Find(engine::NameOf(id));
    return found ? *found : none;
}

const EffectColors* EffectCatalogue::ColorsOf(std::string_view palette) { return instance()->Palettes.Find(palette); }

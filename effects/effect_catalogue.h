#pragma once
#include "core/records/config.h"
#include "effects/effect_names.h"
#include "engine/base/math.h"
#include "engine/base/ordered_map.h"

namespace engine {
class Picture;
}

// What an effect is made of. Many effects share a template and differ by their colours, pictures and size.
struct EffectData {
    std::string EffectPrefabName;

    // For weak devices. Empty: the same template.
    std::string EffectPrefabNameLow;

    bool PreLoad = false;

    // Copies are kept for reuse.
    bool SpawnFromPool = false;

    // One of the catalogue's palettes. Empty: the colours of the template.
    std::string Colors;

    // What flies about, in place of the template's pictures.
    std::vector<std::shared_ptr<engine::Picture>> Pictures;

    float Size = 1;

    // Degrees to the left.
    float Angle = 0;

    void Describe(engine::Fields& fields);

    // The template for this device.
    const std::string& GetPrefabName() const;
    bool IsNull() const { return GetPrefabName().empty(); }
};

// The tone of an effect's light, and the colours of what flies about.
struct EffectColors {
    engine::Color Light;
    std::vector<engine::Color> Bits;
    void Describe(engine::Fields& fields);
};

// All effects of the game, as content/Effects/Catalogue.record describes them.
//     manager->CreateEffect(EffectCatalogue::Get(EffectId::BombEffect), position);
class EffectCatalogue : public CorvaneConfig {
public:
    static engine::Ref<EffectCatalogue> instance();

    // An effect that the file leaves out names no template.
    static const EffectData& Get(EffectId id);
    static const std::vector<EffectData>& Get(EffectListId id);

    // None for an unknown name.
    static const EffectColors* ColorsOf(std::string_view palette);

    void Describe(engine::Fields& fields) override;
    engine::OrderedMap<EffectColors> Palettes;
    engine::OrderedMap<EffectData> Effects;
    engine::OrderedMap<std::vector<EffectData>> Lists;

private:
    // By id, so that nobody searches for names in the middle of a cascade.
    const std::vector<EffectData*>& ById();
    std::vector<EffectData*> _byId;
};

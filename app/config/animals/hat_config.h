#pragma once
#include "app/config/animals/generic_animal_data_object.h"
#include "app/config/animals/ui_desaturation_data.h"
#include "core/records/config.h"
#include <vector>

struct HatData : GenericAnimalDataObject {
    explicit HatData(std::string name = {}) { Name = std::move(name); }
    std::string PrefabName;
    std::shared_ptr<engine::Picture> HatIcon;
    bool IsHidden = false;
    ::UIDesaturationData UIDesaturationData;
    void Describe(engine::Fields& fields);
};

// All hats.
class HatConfig : public CorvaneConfig {
public:
    // None without content/HatConfig.record.
    static engine::Ref<HatConfig> instance();

    void Describe(engine::Fields& fields) override;

    std::string version = "1.0";
    std::vector<HatData> HatList;

    const HatData* GetHat(std::string_view hatName) const;
    std::shared_ptr<engine::Picture> GetHatIcon(int hatID) const;
};

// How a hat sits on an animal, where it doesn't fit as it is.
struct HatOffset {
    // The name of its template.
    std::string Name;

    engine::Vector3 Pos, Rot, Scale{1, 1, 1};
    void Describe(engine::Fields& fields);
};
struct AnimalHatOffsets {
    // The name of the animal's template, or a part of it.
    std::string Name;

    std::vector<HatOffset> Hats;
    void Describe(engine::Fields& fields);
};
struct HatOffsetData {
    std::vector<AnimalHatOffsets> Animals;
    void Describe(engine::Fields& fields);
};

class HatOffsetConfig : public CorvaneConfig {
public:
    // None without content/HatOffsetData.record.
    static engine::Ref<HatOffsetConfig> instance();

    void Describe(engine::Fields& fields) override;

    HatOffsetData HatData;
};

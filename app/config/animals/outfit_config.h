#pragma once
#include "app/config/animals/generic_animal_data_object.h"
#include "app/config/animals/prefab_variants.h"
#include "app/config/animals/ui_desaturation_data.h"
#include "core/records/config.h"
#include <vector>

// An accessory is put onto the animal, a model takes its place.
ENGINE_ENUM(OutfitLoadType, Accessory, Model)

struct OutfitData : GenericAnimalDataObject, PrefabVariants {
    explicit OutfitData(std::string name = {}) { Name = std::move(name); }
    OutfitLoadType OutfitType = OutfitLoadType::Accessory;
    std::string PrefabName;
    std::shared_ptr<engine::Picture> OutfitIcon;

    // The faces that its wearer has in dialogues, where they are others.
    std::string IconsPrefab;
    bool IsHidden = false;

    // Nobody sees it before a story has given it.
    bool IsSurprise = false;

    // Offered by the story, when an animal is to be dressed.
    bool IsTaskDressUpOutfit = false;

    ::UIDesaturationData UIDesaturationData;
    void Describe(engine::Fields& fields);

    std::string GetPrefabName(PrefabType type) const { return Pick(type, PrefabName); }
};

// All outfits.
class AnimalOutfitConfig : public CorvaneConfig {
public:
    // None without content/OutfitConfig.record.
    static engine::Ref<AnimalOutfitConfig> instance();

    // One of its outfits.
    static const OutfitData* Find(std::string_view outfitName);
    static const OutfitData* Find(int outfitID);

    void Describe(engine::Fields& fields) override;

    std::string version = "1.0";
    std::vector<OutfitData> OutfitList;

    const OutfitData* GetOutfit(std::string_view outfitName) const;
    const OutfitData* GetOutfit(int outfitID) const;
    std::shared_ptr<engine::Picture> GetOutfitIcon(int outfitID) const;
};

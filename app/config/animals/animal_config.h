#pragma once
#include "app/config/animals/additive_roarburst_config.h"
#include "app/config/animals/generic_animal_data_object.h"
#include "app/config/animals/prefab_variants.h"
#include "app/config/animals/world_animals_config.h"
#include "app/config/biome_config.h"
#include "core/records/config.h"
#include <optional>
#include <vector>

ENGINE_ENUM(AnimalGender, He, She)

// An ability of an animal.
struct PassiveData : GenericAnimalDataObject {
    // The animal's rank from which on it counts.
    int unlockLevel = 10;

    void Describe(engine::Fields& fields);
};

struct AnimalData : GenericAnimalDataObject, PrefabVariants {
    // The level that brings the animal, and with it the boosters that belong to it.
    int UnlockLevel = 0;

    // Its place in the collection.
    int UnlockChapter = 0;

    // Shown as locked for the time being.
    bool TempLocked = false;

    // Stands in no list and no collection.
    bool IsHidden = false;

    AnimalGender Gender = AnimalGender::He;
    BiomeType Biome = BiomeType::STONEY_FALLS;

    // The text that says what it is known for.
    std::string RoleLocKey;

    std::vector<std::string> FactLocKeys;

    std::string HiResPrefabName;

    // Its faces in dialogues.
    std::string IconsPrefab;

    // Its portrait, and that of the dirty animal.
    std::shared_ptr<engine::Picture> DialogueSpriteDefault, DirtySpriteDefault;

    std::shared_ptr<engine::Picture> PregameSprite, PregameSpriteHard, PregameSpriteSuperHard;

    // Its size in the dialogues of tutorials, as a factor.
    float DialogueScaleMultiplier = 1;

    // How fast it walks, as a factor.
    float WalkSpeed = 1;

    // It moves like the others. Only such animals walk about in the world.
    bool UseMasterAnimalMecanim = false;

    // Its power on the board.
    std::optional<AdditiveRoarburstConfig> AdditiveRoarburst;

    std::vector<PassiveData> Passives;

    // The ids of what it can wear.
    std::vector<int> Outfits;

    void Describe(engine::Fields& fields);

    // The template of the animal, in the whole-body outfit that it wears, if there is one.
    std::string GetPrefabName(PrefabType type) const;

    std::string GetPrefabNameHiLo(bool useLowRes) const {
        return GetPrefabName(useLowRes ? PrefabType::LoRes : PrefabType::HiRes);
    }

    // The flat model, as detailed as this device can show it.
    std::string Get2DModelResName(bool silhouetted) const;
};

// All animals. Ids and names are those of their records. What isn't found is none.
//     if (auto* lion = AnimalConfig::Find("lion")) ...
class AnimalConfig : public CorvaneConfig {
public:
    // None without content/AnimalConfig.record.
    static engine::Ref<AnimalConfig> instance();

    // One of its animals, as GetAnimal finds it.
    static const AnimalData* Find(std::string_view animalName);
    static const AnimalData* Find(int animalId);

    void Describe(engine::Fields& fields) override;

    std::string version = "1.0";

    // The animals that players collect.
    std::vector<AnimalData> AnimalList;

    // Animals that are seen on the board only.
    std::vector<AnimalData> BoardAnimals;

    std::optional<WorldAnimalsConfig> WorldAnimalConfig;

    // How many texts there are to draw one from.
    int NumWelcomeMessages = 0, NumGreatWinMessages = 0;

    // The states of its animator on the board: with a booster it jumps from piece to piece, or walks across.
    std::string BreakerJumpAnticipation = "GB_Breaker_Anticipation_Left_01";
    std::string BreakerJump = "GB_Breaker_Jump_Left_01";
    std::string BreakerJumpLoop = "GB_Breaker_Loop_Left_01";
    std::string BreakerJumpFollowThrough = "GB_Breaker_FollowThrough_Left_01";
    std::string BreakerCelebrate = "GB_Breaker_Celebrate_Left_01";
    std::string CrossBreakerDown = "GB_Booster_Walk_01";
    std::string WalkAnim;

    // Finds animals in whatever letter case, those of the board too.
    const AnimalData* GetAnimal(std::string_view animalName) const;
    const AnimalData* GetAnimal(int animalId) const;

    // Leaves out hidden ones. Golden animals have "Gold" in their name.
    std::vector<const AnimalData*> GetAnimalList(bool goldAnimalsOnly) const;

    // Those that can walk about in the world.
    std::vector<const AnimalData*> GetViableAnimals() const;

    std::vector<const AnimalData*> GetUnlockedAnimals() const;
    std::vector<engine::Color> GetBiomeUIGradient(BiomeType biome) const;
    std::string GetAnimalPrefabName(std::string_view animalName, bool useHiRes) const;

    // Wants the exact name.
    std::string GetLocKey(std::string_view animalName) const;

    // Wants the exact name, too. Gives -1 for an unknown one.
    int GetAnimalIdFromName(std::string_view animalName) const;

    std::vector<std::string> GetNames() const;

    // What a golden animal is called when it isn't golden. Others keep their name.
    static std::string PlainName(std::string_view animalName);

    static constexpr auto LION = "Lion", AARDVARK = "Aardvark", ZEBRA = "Zebra", CROCODILE = "Crocodile",
                          ELEPHANT = "Elephant", RAM = "Ram", FLOCK = "Flock", KEVIN = "Kevin", MILEY = "Miley",
                          GIRL_PARAKEET = "GirlParakeet", BOY_PARAKEET = "BoyParakeet", MEERKAT_KID = "MeerkatKid",
                          LADY_BAHBAH = "LadyBahBah", FAB = "Fab", HARE = "Hare", TORTOISE = "Tortoise";
    static constexpr auto FLOCK_BOARD_PREFAB = "pfFlock_Board.prefab";
};

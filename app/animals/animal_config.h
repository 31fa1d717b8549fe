#pragma once
#include "app/animals/generic_animal_data_object.h"
#include "app/animals/prefab_variants.h"
#include "app/biome_config.h"
#include "app/config_to_come.h"
#include "core/config.h"
#include <optional>
#include <vector>

namespace engine {
class Texture;
}

ENGINE_ENUM(AnimalGender, He, She)

struct PassiveData : GenericAnimalDataObject { // an ability
    int unlockLevel = 10;                      // the animal's rank from which on it counts
    void Describe(engine::Fields& fields);
};

struct AnimalData : GenericAnimalDataObject, PrefabVariants {
    int UnlockLevel = 0;     // with the animal come the boosters that belong to it
    int UnlockChapter = 0;   // its place in the collection
    bool TempLocked = false; // shown as locked for the time being
    bool IsHidden = false;   // in no list and no collection
    AnimalGender Gender = AnimalGender::He;
    BiomeType Biome = BiomeType::STONEY_FALLS;
    std::string RoleLocKey; // what it is known for
    std::vector<std::string> FactLocKeys;

    std::string HiResPrefabName;
    std::string IconsPrefab;                                                    // its faces in dialogues
    std::shared_ptr<engine::Texture> DialogueSpriteDefault, DirtySpriteDefault; // its portrait, and the one of a dirty animal
    std::shared_ptr<engine::Picture> PregameSprite, PregameSpriteHard, PregameSpriteSuperHard;
    float DialogueScaleMultiplier = 1;   // in the dialogues of tutorials
    float WalkSpeed = 1;                 // a factor
    bool UseMasterAnimalMecanim = false; // moves like the others; only such animals walk about in the world

    std::optional<AdditiveRoarburstConfig> AdditiveRoarburst; // its power on the board
    std::vector<PassiveData> Passives;
    std::vector<int> Outfits; // what it can wear
    void Describe(engine::Fields& fields);

    std::string GetPrefabName(PrefabType type) const; // in the whole-body outfit that it wears, if there is one
    std::string GetPrefabNameHiLo(bool useLowRes) const { return GetPrefabName(useLowRes ? PrefabType::LoRes : PrefabType::HiRes); }
    std::string Get2DModelResName(bool silhouetted) const; // as detailed as this device can show it
};

// All animals. Ids and names are those of their records. What isn't found is none.
//     if (auto* lion = AnimalConfig::instance()->GetAnimal("lion")) ...
class AnimalConfig : public CorvaneConfig {
public:
    static engine::Ref<AnimalConfig> instance(); // none without content/AnimalConfig.record
    void Describe(engine::Fields& fields) override;

    std::string version = "1.0";
    std::vector<AnimalData> AnimalList;   // to collect
    std::vector<AnimalData> BoardAnimals; // seen on the board only
    std::optional<WorldAnimalsConfig> WorldAnimalConfig;
    int NumWelcomeMessages = 0, NumGreatWinMessages = 0; // how many texts there are to draw one from
    // The states of its animator on the board: with a booster it jumps from piece to piece, or walks across.
    std::string BreakerJumpAnticipation = "GB_Breaker_Anticipation_Left_01", BreakerJump = "GB_Breaker_Jump_Left_01",
                BreakerJumpLoop = "GB_Breaker_Loop_Left_01";
    std::string BreakerJumpFollowThrough = "GB_Breaker_FollowThrough_Left_01", BreakerCelebrate = "GB_Breaker_Celebrate_Left_01";
    std::string CrossBreakerDown = "GB_Booster_Walk_01", WalkAnim;

    const AnimalData* GetAnimal(std::string_view animalName) const; // in whatever letter case; of the board, too
    const AnimalData* GetAnimal(int animalId) const;
    std::vector<const AnimalData*> GetAnimalList(bool goldAnimalsOnly) const; // without hidden ones; golden animals have "Gold" in their name
    std::vector<const AnimalData*> GetViableAnimals() const;                  // those that can walk about in the world
    std::vector<const AnimalData*> GetUnlockedAnimals() const;
    std::vector<engine::Color> GetBiomeUIGradient(BiomeType biome) const;
    std::string GetAnimalPrefabName(std::string_view animalName, bool useHiRes) const;
    std::string GetLocKey(std::string_view animalName) const;   // these two want the exact name
    int GetAnimalIdFromName(std::string_view animalName) const; // -1: none
    std::vector<std::string> GetNames() const;

    static constexpr auto LION = "Lion", AARDVARK = "Aardvark", ZEBRA = "Zebra", CROCODILE = "Crocodile", ELEPHANT = "Elephant", RAM = "Ram", FLOCK = "Flock",
                          KEVIN = "Kevin", MILEY = "Miley", GIRL_PARAKEET = "GirlParakeet", BOY_PARAKEET = "BoyParakeet", MEERKAT_KID = "MeerkatKid",
                          LADY_BAHBAH = "LadyBahBah", FAB = "Fab", HARE = "Hare", TORTOISE = "Tortoise";
    static constexpr auto FLOCK_BOARD_PREFAB = "pfFlock_Board.prefab";
};

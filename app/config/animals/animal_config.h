#pragma once
#include "app/config/animals/generic_animal_data_object.h"
#include "app/config/animals/prefab_variants.h"
#include "app/config/biome_config.h"
#include "app/config/config_to_come.h"
#include "core/records/config.h"
#include <optional>
#include <vector>

namespace engine {
class Texture;
}

ENGINE_ENUM(AnimalGender, He, She)

// an ability
struct PassiveData : GenericAnimalDataObject {
    // the animal's rank from which on it counts
    int unlockLevel = 10;
    void Describe(engine::Fields& fields);
};

struct AnimalData : GenericAnimalDataObject, PrefabVariants {
    // with the animal come the boosters that belong to it
    int UnlockLevel = 0;
    // its place in the collection
    int UnlockChapter = 0;
    // shown as locked for the time being
    bool TempLocked = false;
    // in no list and no collection
    bool IsHidden = false;
    AnimalGender Gender = AnimalGender::He;
    BiomeType Biome = BiomeType::STONEY_FALLS;
    // what it is known for
    std::string RoleLocKey;
    std::vector<std::string> FactLocKeys;

    std::string HiResPrefabName;
    // its faces in dialogues
    std::string IconsPrefab;
    // its portrait, and the one of a dirty animal
    std::shared_ptr<engine::Texture> DialogueSpriteDefault, DirtySpriteDefault;
    std::shared_ptr<engine::Picture> PregameSprite, PregameSpriteHard, PregameSpriteSuperHard;
    // in the dialogues of tutorials
    float DialogueScaleMultiplier = 1;
    // a factor
    float WalkSpeed = 1;
    // moves like the others; only such animals walk about in the world
    bool UseMasterAnimalMecanim = false;

    // its power on the board
    std::optional<AdditiveRoarburstConfig> AdditiveRoarburst;
    std::vector<PassiveData> Passives;
    // what it can wear
    std::vector<int> Outfits;
    void Describe(engine::Fields& fields);

    // in the whole-body outfit that it wears, if there is one
    std::string GetPrefabName(PrefabType type) const;
    std::string GetPrefabNameHiLo(bool useLowRes) const {
        return GetPrefabName(useLowRes ? PrefabType::LoRes : PrefabType::HiRes);
    }
    // as detailed as this device can show it
    std::string Get2DModelResName(bool silhouetted) const;
};

// All animals. Ids and names are those of their records. What isn't found is none.
//     if (auto* lion = AnimalConfig::instance()->GetAnimal("lion")) ...
class AnimalConfig : public CorvaneConfig {
public:
    // none without content/AnimalConfig.record
    static engine::Ref<AnimalConfig> instance();
    void Describe(engine::Fields& fields) override;

    std::string version = "1.0";
    // to collect
    std::vector<AnimalData> AnimalList;
    // seen on the board only
    std::vector<AnimalData> BoardAnimals;
    std::optional<WorldAnimalsConfig> WorldAnimalConfig;
    // how many texts there are to draw one from
    int NumWelcomeMessages = 0, NumGreatWinMessages = 0;
    // The states of its animator on the board: with a booster it jumps from piece to piece, or walks across.
    std::string BreakerJumpAnticipation = "GB_Breaker_Anticipation_Left_01", BreakerJump = "GB_Breaker_Jump_Left_01",
                BreakerJumpLoop = "GB_Breaker_Loop_Left_01";
    std::string BreakerJumpFollowThrough = "GB_Breaker_FollowThrough_Left_01",
                BreakerCelebrate = "GB_Breaker_Celebrate_Left_01";
    std::string CrossBreakerDown = "GB_Booster_Walk_01", WalkAnim;

    // in whatever letter case; of the board, too
    const AnimalData* GetAnimal(std::string_view animalName) const;
    const AnimalData* GetAnimal(int animalId) const;
    // without hidden ones; golden animals have "Gold" in their name
    std::vector<const AnimalData*> GetAnimalList(bool goldAnimalsOnly) const;
    // those that can walk about in the world
    std::vector<const AnimalData*> GetViableAnimals() const;
    std::vector<const AnimalData*> GetUnlockedAnimals() const;
    std::vector<engine::Color> GetBiomeUIGradient(BiomeType biome) const;
    std::string GetAnimalPrefabName(std::string_view animalName, bool useHiRes) const;
    // these two want the exact name
    std::string GetLocKey(std::string_view animalName) const;
    // -1: none
    int GetAnimalIdFromName(std::string_view animalName) const;
    std::vector<std::string> GetNames() const;

    static constexpr auto LION = "Lion", AARDVARK = "Aardvark", ZEBRA = "Zebra", CROCODILE = "Crocodile",
                          ELEPHANT = "Elephant", RAM = "Ram", FLOCK = "Flock", KEVIN = "Kevin", MILEY = "Miley",
                          GIRL_PARAKEET = "GirlParakeet", BOY_PARAKEET = "BoyParakeet", MEERKAT_KID = "MeerkatKid",
                          LADY_BAHBAH = "LadyBahBah", FAB = "Fab", HARE = "Hare", TORTOISE = "Tortoise";
    static constexpr auto FLOCK_BOARD_PREFAB = "pfFlock_Board.prefab";
};

/*
 * Reads the animal records and answers questions about them by name, id or the player's progress.
 * The static Find methods fetch the shared config first and give none if it is missing, so callers
 * needn't check for it. Lookups return pointers into the config's own lists, which hold only as
 * long as those lists stay unchanged. Which animals are unlocked is asked of PlayerState on each
 * call and not stored here.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "engine/base/text.h"
#include "engine/render/picture.h"

static const engine::Register<AnimalConfig> registered("AnimalConfig");

void PassiveData::Describe(engine::Fields& fields) {
    // This Describe takes the place of the base's, so the inherited fields are named only through
    // this call.
    GenericAnimalDataObject::Describe(fields);
    ENGINE_FIELDS(unlockLevel);
}

void AnimalData::Describe(engine::Fields& fields) {
    GenericAnimalDataObject::Describe(fields);
    PrefabVariants::Describe(fields);
    ENGINE_FIELDS(UnlockLevel, UnlockChapter, TempLocked, IsHidden, Gender, Biome, RoleLocKey, FactLocKeys,
                  HiResPrefabName, IconsPrefab, DialogueSpriteDefault, DirtySpriteDefault, PregameSprite,
                  PregameSpriteHard, PregameSpriteSuperHard, DialogueScaleMultiplier, WalkSpeed, UseMasterAnimalMecanim,
                  AdditiveRoarburst, Passives, Outfits);
}

engine::Ref<AnimalConfig> AnimalConfig::instance() { return Shipped<AnimalConfig>("AnimalConfig"); }
const AnimalData* AnimalConfig::Find(std::string_view animalName) {
    auto config = instance();
    return config ? config->GetAnimal(animalName) : nullptr;
}
const AnimalData* AnimalConfig::Find(int animalId) {
    auto config = instance();
    return config ? config->GetAnimal(animalId) : nullptr;
}

void AnimalConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(version, AnimalList, BoardAnimals, WorldAnimalConfig, NumWelcomeMessages, NumGreatWinMessages,
                  BreakerJumpAnticipation, BreakerJump, BreakerJumpLoop, BreakerJumpFollowThrough, BreakerCelebrate,
                  CrossBreakerDown, WalkAnim);
}

const AnimalData* AnimalConfig::GetAnimal(std::string_view animalName) const {
    // Both sides are lowered, so "LION" finds "Lion". The collection is searched before the board
    // animals and wins if both hold the name.
    std::string wanted = engine::ToLower(animalName);
    for (auto* list : {&AnimalList, &BoardAnimals})
        for (auto& animal : *list)
            if (engine::ToLower(animal.Name) == wanted) return &animal;
    return nullptr;
}
// Looks in the collection only; an id found just among the board animals gives none.
const AnimalData* AnimalConfig::GetAnimal(int animalId) const { return AnimalData::Find(AnimalList, animalId); }

std::vector<const AnimalData*> AnimalConfig::GetAnimalList(bool goldAnimalsOnly) const {
    return AnimalData::Select(AnimalList, [&](auto& animal) {
        // The comparison splits the animals in two: true gives only golden ones, false only the
        // others.
        return !animal.IsHidden && (animal.Name.find("Gold") != std::string::npos) == goldAnimalsOnly;
    });
}
std::vector<const AnimalData*> AnimalConfig::GetViableAnimals() const {
    return AnimalData::Select(AnimalList, [](auto& animal) {
        // An animal locked for the time being still counts if the player already has it.
        bool isKnown = !animal.TempLocked || PlayerState::IsAnimalUnlocked(animal.Name);
        return animal.UseMasterAnimalMecanim && !animal.IsHidden && isKnown;
    });
}
std::vector<const AnimalData*> AnimalConfig::GetUnlockedAnimals() const {
    return AnimalData::Select(AnimalList, [](auto& animal) { return PlayerState::IsAnimalUnlocked(animal.Name); });
}

std::vector<engine::Color> AnimalConfig::GetBiomeUIGradient(BiomeType biome) const {
    auto biomes = BiomeConfig::instance();
    auto* found = biomes ? biomes->GetBiome(biome) : nullptr;
    // Without a config or a matching biome the list is empty, so callers must not count on a first
    // colour.
    return found ? found->Gradient : std::vector<engine::Color>();
}
std::string AnimalConfig::GetLocKey(std::string_view animalName) const {
    auto* animal = AnimalData::Find(AnimalList, animalName);
    return animal ? animal->NameLocalizerKey : std::string();
}
int AnimalConfig::GetAnimalIdFromName(std::string_view animalName) const {
    // Unlike GetAnimal, this leaves out the board animals.
    auto* animal = AnimalData::Find(AnimalList, animalName);
    return animal ? animal->ID : -1;
}
std::string AnimalConfig::PlainName(std::string_view animalName) {
    constexpr std::string_view gold = "Gold";
    std::string name(animalName);
    // Each search begins at the start again, so a "Gold" that forms when another is cut out goes
    // too: "GoGoldldLion" becomes "GoldLion", then "Lion". A name made up of nothing else ends up
    // empty.
    for (auto at = name.find(gold); at != name.npos; at = name.find(gold)) name.erase(at, gold.size());
    return name;
}
std::vector<std::string> AnimalConfig::GetNames() const {
    std::vector<std::string> names;
    // Hidden and locked animals are included.
    for (auto& animal : AnimalList) names.push_back(animal.Name);
    return names;
}

/*
 * Checks how animals are found, which model each of them shows, whether names and pictures are
 * there, and how an animal's voice keeps its sounds apart. Config lists, player state and
 * inventory work on each other here: a test puts values into the lists or the player state and
 * reads the outcome through the lookup functions. Two helpers turn animals into lists of strings,
 * so that a single comparison covers content and order. Pointers to animals lead into the config's
 * own lists, so a test that restarts the game fetches them again.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/config/animals/animal_state.h"
#include "app/config/animals/hat_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/config/quality_config.h"
#include "app/store/inventory_cosmetics.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/audio/audio.h"
#include "tests/support/player_test.h"

namespace {

using Lines = std::vector<std::string>;

// Being an Owner lets a test pass itself along when it registers for a global event.
class AnimalsTest : public PlayerTest, public engine::Owner {
protected:
    static Lines Names(const std::vector<const AnimalData*>& animals) {
        Lines names;
        for (auto* animal : animals) names.push_back(animal->Name);
        return names;
    }
    // The order of the types is the order of the names in every expected list: close by, in the
    // world, low, cutscene.
    static Lines Variants(const AnimalData& animal) {
        Lines names;
        for (auto type : {PrefabType::HiRes, PrefabType::HiResWorld, PrefabType::LoRes, PrefabType::Cutscene})
            names.push_back(animal.GetPrefabName(type));
        return names;
    }
};

TEST_F(AnimalsTest, AnimalsAreFoundByNameAndId) {
    // The changes come after the defaults, so one of them can switch UseMasterAnimalMecanim off
    // again, as the zebra's does.
    auto animal = [](std::string name, int id, auto... change) {
        AnimalData data;
        data.Name = name;
        data.ID = id;
        data.NameLocalizerKey = "key_" + name;
        data.UseMasterAnimalMecanim = true;
        (change(data), ...);
        return data;
    };
    auto hidden = [](AnimalData& data) { data.IsHidden = true; };
    auto config = AnimalConfig::instance();
    config->AnimalList = {animal("Lion", 1), animal("GoldLion", 2, [](auto& data) { data.TempLocked = true; }),
                          animal("Ghost", 3, hidden),
                          animal("Zebra", 4, [](auto& data) { data.UseMasterAnimalMecanim = false; })};
    // The small "lion" with id 6 shares its name, but for the case, with animal 1 of the main
    // list. It shows which list is searched first.
    config->BoardAnimals = {animal("Flock", 5), animal("lion", 6)};

    // Id 0 stands for nothing found. "liON" gives 1 and not 6, so case doesn't matter and the main
    // list goes before the board. "Lio" finds nothing, as a part of a name isn't enough.
    for (auto [name, id] : {std::pair("liON", 1), {"flock", 5}, {"Lio", 0}, {"", 0}}) {
        auto* found = config->GetAnimal(name);
        EXPECT_EQ(found ? found->ID : 0, id) << name;
    }
    EXPECT_EQ(config->GetAnimal(4)->Name, "Zebra");
    // Animal 5 is on the board only.
    EXPECT_FALSE(config->GetAnimal(5));
    // Case matters for the key: one of the two calls has to give an empty string, or the sum would
    // be longer than "key_Lion".
    EXPECT_EQ(config->GetLocKey("Lion") + config->GetLocKey("lion"), "key_Lion");
    EXPECT_EQ(config->GetAnimalIdFromName("Zebra"), 4);
    // Here too case matters, unlike in GetAnimal, and -1 means that there is no such animal.
    EXPECT_EQ(config->GetAnimalIdFromName("zebra"), -1);

    EXPECT_EQ(config->GetNames(), (Lines{"Lion", "GoldLion", "Ghost", "Zebra"}));
    // The hidden ghost is in neither list. The flag picks between animals that are locked for now
    // and those that aren't.
    EXPECT_EQ(Names(config->GetAnimalList(false)), (Lines{"Lion", "Zebra"}));
    EXPECT_EQ(Names(config->GetAnimalList(true)), Lines{"GoldLion"});
    // The zebra drops out because it doesn't use the master mecanim.
    EXPECT_EQ(Names(config->GetViableAnimals()), Lines{"Lion"});
    EXPECT_EQ(Names(AnimalState::GetAnimalInventory()), Lines());
    PlayerState::SetValue("main.animals.Zebra", true);
    // The lion is locked again.
    PlayerState::SetValue("main.animals.Lion", false);
    EXPECT_EQ(Names(AnimalState::GetAnimalInventory()), Lines{"Zebra"});
}

TEST_F(AnimalsTest, AnAnimalLooksLikeItsOutfit) {
    auto* lion = AnimalConfig::instance()->GetAnimal("Lion");
    auto* zebra = AnimalConfig::instance()->GetAnimal("Zebra");
    const Lines plain{"pfLion.prefab", "pfLionMap.prefab", "pfLionMap.prefab", "pfLionMap.prefab"},
        pyjamas{"pfLionPyjamas.prefab", "pfLionPyjamasMap.prefab", "pfLionPyjamasMap.prefab",
                "pfLionPyjamasMap.prefab"};
    int takenOff = 0;
    // Outfit -1 means that the animal now wears none. Only the lion's are counted.
    GlobalEvent->UpdateOutfitEvent.Register(
        this, [&](int animal, int outfit) { takenOff += animal == lion->ID && outfit == -1; });

    EXPECT_EQ(Variants(*lion), plain);
    // The outfit isn't made for the zebra.
    InventoryManager::EquipOutfit(zebra->ID, 33, true);
    EXPECT_EQ(Variants(*zebra)[0], "pfZebra.prefab");
    InventoryManager::EquipOutfit(lion->ID, 33, true);
    EXPECT_EQ(Variants(*lion), pyjamas);
    // What has no model of its own looks as it does from close by.
    auto& outfit = AnimalOutfitConfig::instance()->OutfitList[1];
    // These write into the shared outfit list itself, so they last until the restart further down.
    outfit.HiResWorldPrefabName = outfit.LoResPrefabName = "";
    outfit.CutscenePrefabName = "scene";
    EXPECT_EQ(Variants(*lion),
              (Lines{"pfLionPyjamas.prefab", "pfLionPyjamas.prefab", "pfLionPyjamas.prefab", "scene"}));

    // Nobody has unlocked the outfit.
    InventoryManager::ValidateOutfits();
    // Validating takes off what isn't unlocked and tells the listeners once.
    EXPECT_EQ(takenOff, 1);
    EXPECT_EQ(Variants(*lion), plain);
    InventoryManager::UnlockOutfit(33);
    InventoryManager::EquipOutfit(lion->ID, 33, true);
    InventoryManager::ValidateOutfits();
    // The equipped outfit has to outlive the restart, while the changed prefab names must not: the
    // full pyjamas list is expected afterwards.
    Restart();
    lion = AnimalConfig::instance()->GetAnimal("Lion");
    EXPECT_EQ(Variants(*lion), pyjamas);
    InventoryManager::UnequipCurrentOutfit(lion->ID, true);
    // Outfit 32 is a hat.
    InventoryManager::EquipOutfit(lion->ID, 32, true);
    EXPECT_EQ(Variants(*lion), plain);
}

TEST_F(AnimalsTest, EachUseCanHaveItsOwnModel) {
    AnimalData animal;
    animal.HiResPrefabName = "hi";
    animal.LoResPrefabName = "low";
    animal.HiResWorldPrefabName = "world";
    // No cutscene model is set, so the last entry falls back to "hi".
    EXPECT_EQ(Variants(animal), (Lines{"hi", "world", "low", "hi"}));
    EXPECT_EQ(animal.Get2DModelResName(false) + animal.Get2DModelResName(true), "hilow");
    // With low models switched on, even a caller who doesn't ask for the low one gets it.
    QualityConfig::Current().UseLowModels = true;
    EXPECT_EQ(animal.Get2DModelResName(false), "low");
}

TEST_F(AnimalsTest, WhatShipsHasNamesAndPictures) {
    std::vector<std::string> missing;
    // Gathers every gap instead of stopping at the first, so one failed run names them all. The
    // size goes back to the caller because an empty list would otherwise pass unnoticed.
    auto check = [&](auto& list) {
        for (auto& each : list) {
            for (auto& key : {each.NameLocalizerKey, each.DescriptionLocalizerKey})
                if (!Localizer::HasKey(key)) missing.push_back(each.Name + ": " + key);
            if (!each.Icon) missing.push_back(each.Name + ": icon");
        }
        return list.size();
    };
    // Those that are only obstacles have no name.
    auto known = AnimalConfig::instance()->BoardAnimals;
    // Works on a copy, so the config keeps its obstacles.
    std::erase_if(known, [](auto& animal) { return animal.NameLocalizerKey.empty(); });
    for (auto checked :
         {check(AnimalConfig::instance()->AnimalList), check(known), check(AnimalOutfitConfig::instance()->OutfitList),
          check(PlayerIconConfig::instance()->IconList), check(HatConfig::instance()->HatList)})
        EXPECT_GT(checked, 0u);
    EXPECT_EQ(missing, std::vector<std::string>());
    // Each string has one place for outfit, hat and player icon, in this order. Id 1 gives "-xx":
    // no outfit, but a hat and an icon. The same number can thus mean something in several lists.
    for (auto [id, isThere] : {std::pair(0, "--x"), {1, "-xx"}, {32, "x--"}}) {
        std::string found;
        for (auto& icon : {AnimalOutfitConfig::instance()->GetOutfitIcon(id), HatConfig::instance()->GetHatIcon(id),
                           PlayerIconConfig::instance()->GetIconSprite(id)})
            found += icon ? 'x' : '-';
        EXPECT_EQ(found, isThere) << id;
    }
    // Compares beginnings, since the offsets name a model without the ending that prefab names
    // carry.
    auto knows = [](auto& list, const std::string& model, auto name) {
        return std::ranges::any_of(list, [&](auto& each) { return (each.*name).starts_with(model); });
    };
    for (auto& animal : HatOffsetConfig::instance()->HatData.Animals) {
        EXPECT_TRUE(knows(AnimalConfig::instance()->AnimalList, animal.Name, &AnimalData::HiResPrefabName));
        for (auto& hat : animal.Hats)
            EXPECT_TRUE(knows(AnimalOutfitConfig::instance()->OutfitList, hat.Name, &OutfitData::PrefabName));
    }
}

TEST_F(AnimalsTest, AnAnimalSaysOneThingAtATime) {
    auto object = SceneObject::Make("Lion");
    auto voice = object->Add<AnimalSFX>();
    auto growl = engine::Resources->Load<engine::Sound>("Sounds/Press");
    voice->Tap = growl;
    voice->Idle = engine::Resources->Load<engine::Sound>("Sounds/Land");
    voice->Interacts = {{voice->Tap, 0.5f}, {voice->Idle, 0.2f}};
    engine::Audio->Recording = true;
    // Two seconds are longer than the longest wait asked for below, so whatever is still due gets
    // played. Taking the record out leaves it empty for the next call.
    auto heard = [&] {
        engine::RunSeconds(2);
        Lines paths;
        for (auto& sound : std::exchange(engine::Audio->Played, {})) paths.push_back(sound.path);
        return paths;
    };
    voice->PlayTap(1);
    engine::RunSeconds(0.1f);
    // The tap is still waiting after 0.1 of its 1 second, and the idle sound takes its place.
    voice->PlayIdle(1);
    EXPECT_EQ(heard(), Lines{"Sounds/Land"});
    voice->PlaySafariInteract();
    EXPECT_EQ(heard(), Lines{"Sounds/Land"});

    voice->PlayTap(1);
    // The object goes before the wait is over, and its sound goes with it.
    engine::Destroy(object);
    EXPECT_EQ(heard(), Lines());
    PlayerState::SetValue("muted_sfx", true);
    auto other = SceneObject::Make("Zebra")->Add<AnimalSFX>();
    other->Tap = growl;
    // Without a wait there is nothing that could replace this tap, so the silence comes from the
    // muting.
    other->PlayTap(0);
    EXPECT_EQ(heard(), Lines());
}
}

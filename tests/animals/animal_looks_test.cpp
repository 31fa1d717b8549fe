/*
 * Checks what changes the look of an animal: hats and other accessories, talk faces, mud, dust and
 * materials, and also where a finger hits it. Most tests change the player's inventory or the
 * clean state, let the engine run so that loading and fading can finish, and then look at the
 * figure's bones, sprites and materials. The fixture counts the figures' reports of a changed
 * accessory, and the tests take that count step by step. Talk faces are compared with the figures
 * in the world, since both have to wear the same things in the same way. The material tests work
 * on small files that they write themselves.
 */
#include "animals/animal_base.h"
#include "animals/animal_dirty_controller.h"
#include "animals/baby_penguin.h"
#include "animals/dressed_face.h"
#include "animals/mesh_material_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/hat_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/flow/first_play_steps.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "board/powers/animals/animal_hi_res.h"
#include "core/flow/fsm_manager.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/picture_parts.h"
#include "engine/render/renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/player_test.h"
#include <set>

namespace {
// These have to agree with the game's configs. Tests mix ids with names, as where Show(lion) makes
// the figure that CleanAnimal("Lion") is to change.
constexpr int lion = 1, zebra = 2, monkey = 8;
constexpr int strawHat = 32, crown = 34, woolHat = 35;

class AnimalLooksTest : public PlayerTest {
protected:
    // Shows an animal, as whoever has loaded its template does.
    Ref<AnimalBase> Show(int id) {
        // The id must be in the config, for data is used without a check. A name such as "Lion"
        // leads to the template "Figures/Lion/pfLion".
        auto* data = AnimalConfig::Find(id);
        auto animal = engine::Instantiate("Figures/" + data->Name + "/pf" + data->Name)->Find<AnimalBase>();
        // Registered ahead of Init, because Init leads to a report of its own: a fresh animal
        // without a hat already counts as 1.
        animal->AccessoryLoadedEvent.Register(engine::Nobody, [this] { changes++; });
        animal->Init(data);
        return animal;
    }
    // What hangs on the bone for hats.
    static std::string HatOf(const Ref<AnimalBase>& animal) {
        // The names are joined, so a hat that was left on the bone beside the new one makes the
        // comparison fail. A bare head gives "".
        std::string hats;
        for (auto& hat : CGUtil::FindChildRecursive(&animal->Object(), "hat_locator")->Children()) hats += hat->Name();
        return hats;
    }
    static Ref<engine::Sprite> Part(const Ref<AnimalBase>& animal, std::string_view name) {
        return CGUtil::FindChildRecursive(&animal->Object(), name)->Find<engine::Sprite>();
    }
    int TakeChanges() {
        // The second gives hats time to load. After that the count starts again at 0, so each call
        // answers for what happened since the one before. Reports of all shown animals go into the
        // same count.
        engine::RunSeconds(1);
        return std::exchange(changes, 0);
    }
    int changes = 0;
};

// ---------------------------------------------------------------------- Hats

TEST_F(AnimalLooksTest, TheHatThatWasAskedForLastIsWorn) {
    auto animal = Show(lion);
    EXPECT_EQ(TakeChanges(), 1);
    InventoryManager::EquipOutfit(lion, crown, true);
    EXPECT_EQ(TakeChanges(), 1);
    EXPECT_EQ(HatOf(animal), "pfCrown(Clone)");

    // The straw hat has still to be loaded, the crown is there at once.
    InventoryManager::ChangeOutfit(lion, strawHat);
    // Asked for while the straw hat is still on its way. If the late arrival were put on
    // regardless, the straw hat would replace the crown or hang beside it.
    InventoryManager::ChangeOutfit(lion, crown);
    TakeChanges();
    EXPECT_EQ(HatOf(animal), "pfCrown(Clone)");

    InventoryManager::ChangeOutfit(lion, woolHat);
    // Takes the hat off before it has come. The search below includes hidden objects, so a hat
    // that was loaded and then merely left unattached would be found too.
    InventoryManager::UnequipCurrentOutfit(lion, true);
    TakeChanges();
    EXPECT_EQ(HatOf(animal), "");
    EXPECT_EQ(engine::FindObject("pfWoolHat(Clone)", Hidden::Include), nullptr) << "nor does it lie about";

    // Whoever waits for a hat is told when it won't come.
    animal->AddAccessory("pfStrawHat.prefab");
    // Two calls in a row, but one report: the hat that was given up must neither stay silent nor
    // be told twice.
    animal->RemoveAccessory();
    EXPECT_EQ(TakeChanges(), 1);
}

TEST_F(AnimalLooksTest, EachChangeIsToldAlsoWithoutAHat) {
    auto animal = Show(lion);
    TakeChanges();
    animal->AddAccessory("pfNobodysHat.prefab");
    EXPECT_EQ(TakeChanges(), 1);
    animal->AddAccessory("pfCrown.prefab");
    EXPECT_EQ(TakeChanges(), 1);
    // The crown from the step before goes with its bone. A crown that is found afterwards could
    // only be the new one, which has to be destroyed when there is no bone to take it.
    engine::DestroyNow(CGUtil::FindChildRecursive(&animal->Object(), "hat_locator"));
    animal->AddAccessory("pfCrown.prefab");
    EXPECT_EQ(TakeChanges(), 1);
    EXPECT_EQ(engine::FindObject("pfCrown(Clone)", Hidden::Include), nullptr) << "there is no place for it";
}

TEST_F(AnimalLooksTest, AHatSitsOnOneAnimalAtATime) {
    auto wears = [](int animal) {
        // An animal that wears nothing has no outfit data, which becomes 0 here.
        auto* outfit = InventoryManager::GetCurrentOutfitData(animal);
        return outfit ? outfit->ID : 0;
    };
    // No figure is shown yet, so this first part concerns the stored outfits alone. Equipping the
    // zebra has to clear the lion's entry.
    InventoryManager::EquipOutfit(lion, strawHat, true);
    InventoryManager::EquipOutfit(zebra, strawHat, true);
    EXPECT_EQ(wears(lion), 0) << "nobody sees him, and he has lost it";
    auto onLion = Show(lion), onZebra = Show(zebra);
    TakeChanges();
    InventoryManager::EquipOutfit(lion, strawHat, true);
    // One report comes from the lion, who gets the hat, and one from the zebra, who loses it. The
    // joined names below prove that just one hat is left between the two.
    EXPECT_EQ(TakeChanges(), 2);
    EXPECT_EQ(HatOf(onLion) + HatOf(onZebra), "pfStrawHat(Clone)");
    EXPECT_EQ(wears(zebra), 0);
}

TEST_F(AnimalLooksTest, TheLionKeepsHisHatOnInMenus) {
    // The hat is equipped before the menus exist, so the figures in them must take it from the
    // player's inventory when they appear.
    InventoryManager::EquipOutfit(lion, strawHat, true);
    for (std::string name : {"QuitMenu", "WarnEventInProgressPopup", "GameLoopPopup"}) {
        auto menu = engine::Instantiate("Menus/" + name);
        engine::RunSeconds(1);
        EXPECT_TRUE(CGUtil::FindChildRecursive(menu, "pfStrawHat(Clone)")) << name;
        engine::DestroyNow(menu);
    }
}

// The monkey's tuft would pierce a hat, and his own neckerchief would cover a scarf.
TEST_F(AnimalLooksTest, WhatAHatOrAScarfWouldMeetHides) {
    auto animal = Show(monkey);
    // Hiding is read from the scale of a part and not from whether it is active: above 0.5 it
    // counts as seen.
    auto isSeen = [&](auto part) { return CGUtil::FindChildRecursive(&animal->Object(), part)->LocalScale().x > 0.5f; };
    // The things follow one another without a removal in between, so each step also checks that
    // the part hidden before comes back. After the crown has hidden the tuft, the scarf must show
    // it again and hide the neckerchief. The leaf mask hides neither, which the empty name stands
    // for.
    for (auto [thing, hidden] : {std::pair("pfCrown", "Tuft"),
                                 {"pfScarf", "Scarf"},
                                 {"pfLeafMask", ""},
                                 {"pfFlowerWreath", "Tuft"},
                                 {"pfBowTie", "Scarf"},
                                 {"pfStrawHat", "Tuft"}}) {
        animal->AddAccessory(thing + std::string(".prefab"));
        TakeChanges();
        for (std::string part : {"Tuft", "Scarf"}) EXPECT_EQ(isSeen(part), part != hidden) << thing;
    }
    animal->RemoveAccessory();
    EXPECT_TRUE(isSeen("Tuft") && isSeen("Scarf"));
}

TEST_F(AnimalLooksTest, WhoTakesHisMaskOffTalksWithoutIt) {
    auto* trickster = AnimalConfig::Find("Trickster");
    EXPECT_EQ(FacesTemplate(*trickster), "pfTricksterFaces.prefab");
    InventoryManager::EquipOutfit(trickster->ID, AnimalOutfitConfig::Find("BareFace")->ID, true);
    EXPECT_EQ(FacesTemplate(*trickster), "pfTricksterBareFaces.prefab");
    // Also once he has put on a hat.
    InventoryManager::UnlockOutfit(AnimalOutfitConfig::Find("BareFace")->ID);
    // From here on the straw hat is the current outfit, so the bare face can't depend on the
    // current outfit alone. The template for the world has to follow as well.
    InventoryManager::ChangeOutfit(trickster->ID, strawHat);
    EXPECT_EQ(FacesTemplate(*trickster), "pfTricksterBareFaces.prefab");
    EXPECT_EQ(trickster->GetPrefabName(PrefabType::LoRes), "pfTricksterBareMap.prefab");
}

// ---------------------------------------------------------------------- Talk faces

class TalkFacesTest : public AnimalLooksTest {
protected:
    TalkFacesTest() {
        // The hat's movement is measured later in units of the canvas, so the size of the face
        // must be fixed for those distances to mean anything.
        image->Object().Find<engine::UIRect>()->SetSize({300, 250});
        face->Show(image, DialogueAnimType::DEFAULT);
    }
    // What lies on the face, once all has come.
    std::string Wear(const std::string& accessory) {
        // Dress returns before the accessory is loaded, hence the wait. The answer is "" both when
        // there is no bone for hats and when nothing hangs on it.
        face->Dress(*AnimalConfig::Find(monkey), accessory);
        engine::RunSeconds(0.5f);
        auto locator = CGUtil::FindChildRecursive(&image->Object(), "hat_locator");
        return locator && locator->ChildCount() ? locator->Child(0)->Name() : "";
    }
    // The canvas must stay declared first, since the other two are built on it. Members are made
    // in the order of their declaration and before the constructor's body, which uses them.
    Ref<SceneObject> canvas = &SceneObject::Make("Canvas")->Add<engine::Canvas>()->Object();
    Ref<engine::Image> image = canvas->AddChild("Face")->Add<engine::Image>();
    Ref<DressedFace> face = canvas->Add<DressedFace>();
};

TEST_F(TalkFacesTest, AFaceChangesClothes) {
    // Mud would put a material on the image, and the test expects none until it makes the monkey
    // muddy near its end.
    PlayerState::CleanAnimal("Monkey", {}, true);
    EXPECT_EQ(Wear(""), "");
    // Kept as a yardstick. A tuft is hidden on a face by exchanging the whole picture, so
    // comparing pictures tells whether it is there.
    auto plain = image->GetPicture();
    EXPECT_EQ(Wear("pfLeafMask.prefab"), "pfLeafMask(Clone)");
    EXPECT_EQ(image->GetPicture(), plain) << "his tuft stands above the mask";
    EXPECT_EQ(Wear("pfStrawHat.prefab"), "pfStrawHat(Clone)");
    EXPECT_NE(image->GetPicture(), plain) << "it would pierce the hat";

    // It goes where the head goes, and is as bright as that.
    auto hat = CGUtil::FindChildRecursive(&image->Object(), "pfStrawHat(Clone)");
    // Remembered as a number, because the hat moves with the sad head. It must then be more than 5
    // units further left and lower.
    auto upright = hat->Position();
    image->SetTint({0.5f, 0.5f, 0.5f, 1});
    face->Show(image, DialogueAnimType::SAD);
    // Place and tint of the hat are checked after a frame has run, which gives it time to follow
    // the image.
    engine::RunFrames(1);
    EXPECT_LT(hat->Position().x, upright.x - 5);
    EXPECT_LT(hat->Position().y, upright.y - 5);
    EXPECT_EQ(hat->FindBelow<engine::Sprite>()->Tint(), image->Tint());

    EXPECT_EQ(Wear(""), "");
    face->Show(image, DialogueAnimType::DEFAULT);
    EXPECT_EQ(image->GetPicture(), plain);
    // A clean face has no shared material at all. Mud brings one, which is looked for after the
    // face has been shown again.
    EXPECT_FALSE(image->SharedMaterial());
    PlayerState::CleanAnimal("Monkey", {}, false);
    face->Show(image, DialogueAnimType::DEFAULT);
    EXPECT_TRUE(image->SharedMaterial()) << "he is muddy";
}

// A hat sits on a face as it does in the world, and whatever makes room for it there does so here.
TEST_F(TalkFacesTest, FacesHaveTheHeadsOfTheirFigures) {
    for (auto& data : AnimalConfig::instance()->AnimalList) {
        // Animals without a template for icons have no talk faces that could be compared.
        if (data.IconsPrefab.empty()) continue;
        Ref<AnimalBase> figure;
        Ref<AnimalEmotionIcons> faces;
        // Both templates may arrive in a later frame, and the callbacks write into variables of
        // this round. The round therefore waits for both, and gives up after 5 seconds.
        AssetLoader::Spawn<AssetLoader>(canvas, data.GetPrefabName(PrefabType::LoRes),
                                        [&](auto made) { figure = made->template Find<AnimalBase>(); });
        AssetLoader::Spawn<AssetLoader>(canvas, data.IconsPrefab,
                                        [&](auto made) { faces = made->template Find<AnimalEmotionIcons>(); });
        ASSERT_TRUE(engine::RunUntil([&] { return figure && faces; }, 5)) << data.Name;
        auto locator = CGUtil::FindChildRecursive(&figure->Object(), "hat_locator");
        // The faces keep their own copy of the height and size of the hat's bone. Whoever moves or
        // scales that bone in a figure has to change these numbers too.
        EXPECT_EQ(faces->HatHeight, locator->LocalPosition().y) << data.Name;
        EXPECT_EQ(faces->HatSize, locator->LocalScale().x) << data.Name;
        for (auto& joint : figure->HatMaskJoints)
            for (auto& face : {faces->DialogueSpriteDefault[0], faces->DialogueSpriteSad[0]}) {
                // A joint with the same parent as the hat's bone sits on the head and makes room
                // for hats; other joints make room for scarves. If the picture came back
                // unchanged, it would have no such part to leave out, and a hat or scarf would be
                // pierced.
                auto part = joint->Parent() == locator->Parent() ? "UnderHat" : "UnderScarf";
                EXPECT_NE(engine::WithoutPart(face, part), face) << data.Name << " " << joint->Name();
            }
        engine::DestroyNow(&figure->Object());
    }
}

TEST_F(AnimalLooksTest, TheFirstEntryOfAnAnimalDecidesHowHatsSit) {
    // A reference into the shared config: the assignment below replaces the offsets for whatever
    // asks for them afterwards.
    auto& animals = HatOffsetConfig::instance()->HatData.Animals;
    // Both names fit "pfLion.prefab", and the first one decides. The crown stands there and gets
    // the height 2. The straw hat stands only in the second entry, which is not consulted, so its
    // height remains 0.
    animals = {{"Lion", {{"pfCrown", {0, 2}, {0, 0, 30}, {2, 2, 2}}}}, {"pfLion", {{"pfStrawHat", {0, 5}}}}};
    for (auto [hat, height] : {std::pair("pfCrown.prefab", 2.f), {"pfStrawHat.prefab", 0.f}}) {
        auto object = SceneObject::Make("Hat");
        AnimalBase::SetAccessoryOffset(object, "pfLion.prefab", hat);
        EXPECT_EQ(object->LocalPosition().y, height) << hat;
    }
}

// ---------------------------------------------------------------------- Mud

TEST_F(AnimalLooksTest, MudStaysUntilItIsWashedOff) {
    auto config = AnimalConfig::instance();
    PlayerState::CleanAnimal("Lion", config, true);
    auto animal = Show(lion);
    auto face = Part(animal, "Face");
    // The material alone doesn't make an animal muddy, the keyword must be on as well. The
    // strength is the alpha of the mud's colour, from 1 for fresh mud to 0 for none.
    auto isMuddy = [&] { return face->SharedMaterial() && face->SharedMaterial()->Keyword("_CHARACTERDIRTY_ON"); };
    auto strength = [&] { return isMuddy() ? face->SharedMaterial()->ColorOf("_DirtyColor").a : 0; };
    EXPECT_FALSE(isMuddy());

    // Fifty baths leave nothing behind, and each new mud is as strong as the first. Whoever sends him somewhere meanwhile
    // ends the tweens on him.
    engine::Instantiate("Board/ParticleManager");
    std::size_t left = 0;
    for (int i = 0; i < 50; i++) {
        PlayerState::CleanAnimal("Lion", config, false);
        // News about another animal must leave the lion as he is. The check of his strength comes
        // after it for that reason.
        PlayerState::CleanAnimal("Zebra", config, true);
        ASSERT_EQ(strength(), 1) << i;
        // Parts that share one material can be drawn in one go, so the mud must not give each
        // sprite a copy of its own.
        EXPECT_EQ(Part(animal, "Mane")->SharedMaterial(), face->SharedMaterial()) << "they are drawn together";
        PlayerState::CleanAnimal("Lion", config, true, true, 0.4f);
        // Washing takes 0.4 seconds here, so half of the mud should be left after 0.2. Cancelling
        // the tweens on the animal must not stop it, or he would stay half clean.
        engine::CancelTweens(&animal->Object());
        engine::RunSeconds(0.2f);
        EXPECT_NEAR(strength(), 0.5f, 0.1f);
        engine::RunSeconds(1);
        ASSERT_EQ(face->SharedMaterial(), nullptr);
        // Counted after the second round, when whatever is made once and then kept already exists.
        // A component that each bath left behind would show as a higher number after the fiftieth.
        if (i == 1) left = engine::FindComponents<Component>(Hidden::Include).size();
    }
    EXPECT_EQ(engine::FindComponents<Component>(Hidden::Include).size(), left);

    // He falls in again while he is washed.
    PlayerState::CleanAnimal("Lion", config, false);
    PlayerState::CleanAnimal("Lion", config, true, true, 1);
    engine::RunSeconds(0.5f);
    // The new mud comes halfway through a wash of one second. If the old fading went on, it would
    // pull the strength down to 0 within the next two seconds.
    PlayerState::CleanAnimal("Lion", config, false);
    engine::RunSeconds(2);
    EXPECT_EQ(strength(), 1);
    EXPECT_TRUE(engine::FindObject("MudDrops(Clone)") && engine::FindObject("MudPrints(Clone)"));

    // This figure is made after the mud came, so no change reaches it. It has to ask for the
    // lion's state by itself.
    auto later = Show(lion);
    EXPECT_TRUE(Part(later, "Face")->SharedMaterial());
    later->DirtyController()->SetUIAnimal();
    EXPECT_FALSE(Part(later, "Face")->SharedMaterial()) << "figures in menus are clean";
}

// Whoever has played before there was mud is past the stories that tell of it.
TEST_F(AnimalLooksTest, OldPlayersFindTheirAnimalsWashed) {
    PlayerState::UnlockAnimal("Lion");
    PlayerState::UnlockAnimal("Zebra");
    PlayerState::CleanAnimal("Zebra", {}, false);
    auto machine = FSMManager::CreateFSM();
    // Nothing is stored about mud for the lion, who is unlocked, nor for TortoiseFriend, who isn't
    // unlocked here. Both have to come out clean, while the zebra's explicit entry must survive.
    machine->PushState(std::make_shared<ActionPatchProgression>());
    for (auto* animal : {"Lion", "TortoiseFriend"}) EXPECT_TRUE(PlayerState::GetAnimalClean(animal)) << animal;
    EXPECT_FALSE(PlayerState::GetAnimalClean("Zebra")) << "a story wants it so";
}

TEST_F(AnimalLooksTest, WhoLeapsForJoyRaisesDust) {
    engine::Instantiate("Board/ParticleManager");
    for (int id : {lion, zebra}) {
        auto animal = Show(id);
        animal->PlayAnim("GB_Great_React_Left_01", 0);
        // The two waits enclose the landing: no dust after 1.1 seconds, but dust after 1.25.
        engine::RunSeconds(1.1f);
        EXPECT_FALSE(engine::FindObject("Landing(Clone)")) << "it is in the air";
        engine::RunSeconds(0.15f);
        auto dust = engine::FindObject("Landing(Clone)");
        ASSERT_TRUE(dust) << id;
        EXPECT_EQ(dust->FindAbove<AnimalBase>(), animal);
        // Lets the dust vanish. Otherwise the next animal would seem to raise dust while it is
        // still in the air.
        engine::RunSeconds(2);
    }
}

// ---------------------------------------------------------------------- Touches

// Where the animal is washed and stroked, a finger hits what it sees.
TEST_F(AnimalLooksTest, AFingerHitsHeadAndBody) {
    for (auto* figure : {"Lion/pfLion", "Lion/pfLionPyjamas", "Zebra/pfZebra", "Parakeet/pfParakeet"}) {
        auto animal = engine::Instantiate(std::string("Figures/") + figure)->Find<AnimalHiRes>();
        // The loop below reads both colliders by index, so it can't go on with fewer.
        ASSERT_EQ(animal->InteractionCollider.size(), 2u) << figure;
        for (auto [height, part] : {std::pair(1.5f, 0), {0.3f, 1}, {3.f, 2}}) {
            // The rays run straight forward from z = -10, a little beside the middle. At height
            // 1.5 the head is hit, which is collider 0, and at 0.3 the body, collider 1. At 3 both
            // are missed and the count ends at 2.
            engine::Ray finger{{0.1f, height, -10}, {0, 0, 1}};
            int hit = 0;
            for (engine::RayHit found; hit < 2; hit++)
                if (animal->InteractionCollider[std::size_t(hit)]->IsHit(finger, found)) break;
            EXPECT_EQ(hit, part) << figure << " at " << height;
        }
        engine::DestroyNow(&animal->Object());
    }
}

// ---------------------------------------------------------------------- Materials

using AnimalMaterialsTest = ContentFolderTest;
TEST_F(AnimalMaterialsTest, BabyPenguinsDanceInTheirOwnWays) {
    // The dances last 9 seconds, far longer than the single frame that each penguin runs, so none
    // has ended when its state is read.
    Write("Penguin.controller", R"({"states": {"Idle": {"length": 1}, "CS_Celebration_01": {"length": 9},
        "CS_Celebration_02": {"length": 9}, "CS_Celebration_03": {"length": 9}}})");
    std::set<std::string> dances;
    std::set<float> moments;
    // Twenty penguins make chance harmless: if the three dances are equally likely, one of them is
    // missing in about one run of a thousand. More than 15 different moments show that they don't
    // dance in step.
    for (int i = 0; i < 20; i++) {
        auto penguin = SceneObject::Make("Penguin")->Add<BabyPenguin>();
        penguin->Object().Add<engine::Animator>()->SetController(
            engine::Resources->Load<engine::Controller>("Penguin"));
        engine::RunFrames(1);
        dances.insert(penguin->Anim()->State());
        moments.insert(penguin->Anim()->StatePosition());
    }
    EXPECT_EQ(dances, (std::set<std::string>{"CS_Celebration_01", "CS_Celebration_02", "CS_Celebration_03"}));
    EXPECT_GT(moments.size(), 15u);
}

TEST_F(AnimalMaterialsTest, AFigureTakesTheTwinsOfItsMaterials) {
    // The names matter, since the twins are found by them: "Fur" leads to "Fur_orth" and
    // "Fur_dialog".
    auto make = [this](const std::string& name) {
        Write(name + ".material", R"({"shader": "Sprite"})");
        return engine::Resources->Load<engine::Material>(name);
    };
    auto figure = SceneObject::Make("Figure");
    auto add = [&](const char* part, const char* material) {
        auto sprite = figure->AddChild(part)->Add<engine::Sprite>();
        sprite->SetSharedMaterial(make(material));
        return sprite;
    };
    // The shadow has the same material as the belly on purpose. That it keeps "Fur" thus can't be
    // explained by a missing twin.
    auto shadow = add("Shadow", "Fur"), fur = add("Belly", "Fur"), horn = add("Horn", "Horn");
    // Asleep while the lists are filled, so that the component doesn't start with empty ones.
    figure->SetActive(false);
    auto materials = figure->Add<MeshMaterialController>();
    // An empty entry in a list must be passed over and not end the search for "Fur_orth".
    materials->OrthographicMaterials = {nullptr, make("Fur_orth")};
    materials->DialogSceneMaterials = {make("Fur_dialog")};
    materials->TintMaterials = {make("Blue")};
    figure->SetActive(true);

    materials->AssignOrthographicMaterial();
    EXPECT_EQ(fur->SharedMaterial()->Name(), "Fur_orth (Instance)");
    EXPECT_EQ(horn->SharedMaterial()->Name(), "Horn") << "it has no twin";
    EXPECT_EQ(shadow->SharedMaterial()->Name(), "Fur") << "it is no part of the figure";

    // Puts the belly back to "Fur", so that the search for the dialog twin starts from the
    // original name.
    fur->SetSharedMaterial(shadow->SharedMaterial());
    // The light goes into the figure's own copy. Written into the listed material, it would colour
    // each figure that uses it.
    materials->AssignDialogMaterials({1, 0.5f, 0});
    EXPECT_EQ(fur->SharedMaterial()->ColorOf("_OverrideAmbientColor"), Color(1, 0.5f, 0));
    EXPECT_EQ(materials->DialogSceneMaterials[0]->ColorOf("_OverrideAmbientColor"), Color(0, 0, 0, 0))
        << "other figures have their own light";

    // Blue is the one tint in the list. For a colour without a material, as for NONE, the answer
    // is empty.
    EXPECT_TRUE(materials->getTintMaterial(BlockColors::BLUE));
    EXPECT_FALSE(materials->getTintMaterial(BlockColors::NONE) || materials->getTintMaterial(BlockColors::RED));
}
}

/*
 * Draws the animals with hats, in motion, side by side and as talk faces, and saves the pictures
 * for someone to look at. What a machine can judge is checked on the way: that one hat hangs on
 * each head, how many draw calls an animal needs and that no two sheets of faces are alike. The
 * fixture opens an offscreen window and sets up a camera before a test makes its figures.
 * Templates that are loaded through the asset loader arrive later, so those tests wait for them
 * before they take pictures.
 */
#include "animals/animal_base.h"
#include "animals/dressed_face.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "core/util/objects.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "tests/support/film_strip.h"
#include "tests/support/player_test.h"
#include "tests/support/rounds.h"

namespace {
// How the animals look with their hats, and with mud on them. The pictures lie in the folder for temporary files.
class AnimalPicturesTest : public PlayerTest {
protected:
    AnimalPicturesTest() {
        // Must come before the window is opened, as SDL picks its video driver when it starts.
        // With "offscreen" the test needs no display.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 840;
        engine::Device->ScreenHeight = 300;
        engine::Window->Open("Test");
        auto camera = SceneObject::Make("Camera")->Add<engine::Camera>();
        camera->Size = 1.9f;
        camera->Background = {0.62f, 0.82f, 0.8f, 1};
    }
    void Show(const char* figure, int id, float place) {
        auto animal = engine::Instantiate(std::string("Figures/") + figure)->Find<AnimalBase>();
        animal->Object().SetPosition({place, -1.6f, 10});
        animal->Init(AnimalConfig::Find(id));
        animals.push_back(animal);
    }
    // In the order of Show. NoHatSlips relies on it: the animal at index i has the id i + 1.
    std::vector<Ref<AnimalBase>> animals;
};

TEST_F(AnimalPicturesTest, NoHatSlips) {
    // The first addition already happens for the lion, so the three stand at -2.6, 0 and 2.6.
    float place = -5.2f;
    for (auto [figure, id] : {std::pair("Lion/pfLionMap", 1), {"Zebra/pfZebraMap", 2}, {"Parakeet/pfParakeetMap", 3}})
        Show(figure, id, place += 2.6f);
    // A row holds the outfits of lion, zebra and parakeet. No number comes twice within a row,
    // because a hat sits on one animal at a time. When 32 goes to the parakeet in the second row,
    // the lion has already changed to 36.
    constexpr int hats[][3] = {{32, 34, 35}, {36, 37, 32}};
    for (auto& worn : hats)
        for (auto* movement : {"W_Walk_01", "W_Idle_Happy_01", "CS_Wave_01"}) {
            for (int i = 0; i < 3; i++) {
                InventoryManager::ChangeOutfit(i + 1, worn[i]);
                // The comparison of addresses is true for the first row alone, so the animals are
                // clean with the first hats and muddy with the second.
                PlayerState::CleanAnimal(animals[std::size_t(i)]->Data()->Name, {}, &worn == hats);
                animals[std::size_t(i)]->PlayAnim(movement, 0);
            }
            // Time for the hats to load. One child on the bone then means that the new hat has
            // come and the old one is gone.
            engine::RunSeconds(0.2f);
            for (auto& animal : animals)
                EXPECT_EQ(CGUtil::FindChildRecursive(&animal->Object(), "hat_locator")->ChildCount(), 1) << movement;
            auto name = "hat" + std::to_string(worn[0]) + "_" + movement + ".png";
            EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + name, {0, 0, 840, 300}, 6, 0.15f, 2));
        }
}

// Each of them walks, laughs with a hat on, and cries in the mud. Who came later does something that the lion doesn't, and
// all are drawn as quickly as he is.
TEST_F(AnimalPicturesTest, EverybodyMoves) {
    // Set when the loop reaches the lion. He has to be the first in the list, since an animal
    // before him would be measured against 0.
    int drawnForTheLion = 0;
    auto owner = SceneObject::Make("Owner");
    auto lion = engine::Resources->Load<engine::Controller>("Figures/Lion/Map");
    for (auto& data : AnimalConfig::instance()->AnimalList) {
        Ref<AnimalBase> animal;
        AssetLoader::Spawn<AssetLoader>(owner, data.GetPrefabName(PrefabType::LoRes), [&](auto object) {
            // If the template can't be loaded, this stays empty, the wait below runs out after 5
            // seconds, and the assertion names the animal.
            animal = object ? object->template Find<AnimalBase>() : nullptr;
        });
        engine::RunUntil([&] { return bool(animal); }, 5);
        ASSERT_TRUE(animal) << data.Name;
        animal->Object().SetPosition({0, -1.6f, 10});
        PlayerState::CleanAnimal(data.Name, {}, true);
        animal->Init(&data);
        // Once its pictures lie side by side.
        for (int i = 0; i < 3; i++) {
            engine::RunFrames(20);
            engine::FinishWorkers();
        }
        engine::RunFrames(2);
        if (data.Name == AnimalConfig::LION) drawnForTheLion = engine::LastDraw().drawCalls;
        EXPECT_LE(engine::LastDraw().drawCalls, drawnForTheLion) << data.Name;

        // The cutout reaches from 230 to 610, so its middle is 420, that of a screen 840 wide.
        Film film({230, 0, 380, 300});
        auto shoot = [&](const std::string& movement) {
            animal->PlayAnim(movement, 0);
            film.Shoot(Rounds(8), 0.3f);
        };
        shoot("W_Walk_01");
        animal->AddAccessory("pfStrawHat.prefab");
        shoot("W_Idle_Happy_01");
        animal->RemoveAccessory();
        PlayerState::CleanAnimal(data.Name, {}, false);
        shoot("W_Idle_Sad_01");
        PlayerState::CleanAnimal(data.Name, {}, true);
        int own = 0;
        // What the lion's controller doesn't know is filmed as well. For the lion himself nothing
        // is left over here.
        for (auto& state : animal->Anim()->GetController()->Layers().front().states)
            if (lion->Layers().front().Find(state.name) < 0) {
                shoot(state.name);
                own++;
            }
        // Animals that are unlocked from chapter 4 on need at least one movement of their own;
        // earlier ones may do without.
        EXPECT_TRUE(own > 0 || data.UnlockChapter < 4) << data.Name;
        EXPECT_TRUE(film.Write(testing::TempDir() + "moves_" + data.Name + ".png", 8));
        // The next animal must be alone, both in its film and in the count of draw calls.
        engine::DestroyNow(&animal->Object());
    }
}

// In the sizes that they have in the world, told apart by their outlines.
TEST_F(AnimalPicturesTest, EverybodyStandsSideBySide) {
    engine::Screen->SetSize(1680, 300);
    engine::FindComponent<engine::Camera>()->Size = 2.5f;
    auto owner = SceneObject::Make("Owner");
    auto& all = AnimalConfig::instance()->AnimalList;
    // The row runs from -12.6 to 12.6. Since n animals have n - 1 gaps, ten of them would stand
    // 2.8 apart.
    float place = -12.6f;
    for (auto& data : all) {
        // The place is captured by value, for the callback may run when the loop has already moved
        // on. The other captures are references, which the wait below keeps alive. A failed
        // assertion in here leaves just the callback, and the wait then notices the missing
        // animal.
        AssetLoader::Spawn<AssetLoader>(owner, data.GetPrefabName(PrefabType::LoRes), [&, place](auto object) {
            auto animal = object ? object->template Find<AnimalBase>() : nullptr;
            ASSERT_TRUE(animal) << data.Name;
            animal->Object().SetPosition({place, -2, 10});
            PlayerState::CleanAnimal(data.Name, {}, true);
            animal->Init(&data);
            animals.push_back(animal);
        });
        place += 25.2f / float(all.size() - 1);
    }
    ASSERT_TRUE(engine::RunUntil([&] { return animals.size() == all.size(); }, 10));
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(engine::SaveScreenshot(testing::TempDir() + "everybody.png"));
}

// Whoever talks wears what he wears in the world. For each thing a sheet: a row for each animal, a column for each mood.
TEST_F(AnimalPicturesTest, FacesAreDressed) {
    constexpr Vector2 size{180, 150};
    constexpr int inARow = 10;
    std::vector<const AnimalData*> cast;
    for (auto& data : AnimalConfig::instance()->AnimalList)
        if (!data.IconsPrefab.empty()) cast.push_back(&data);
    // Rounded up: 7 animals with 5 moods each make 35 faces, and (35 + 9) / 10 gives 4 rows. Two
    // animals share a row of ten.
    int rows = (int(cast.size()) * 5 + inARow - 1) / inARow;
    engine::Screen->SetSize(int(size.x) * inARow, int(size.y) * rows);
    // Holds the pixels of the sheets so far. An insertion that fails means that a thing changed
    // nothing, or looks just like another one.
    std::set<std::vector<std::uint8_t>> sheets;
    for (std::string thing :
         {"", "pfStrawHat", "pfWoolHat", "pfPartyHat", "pfTopHat", "pfLeafMask", "pfScarf", "Mud"}) {
        auto canvas = SceneObject::Make("Canvas")->Add<engine::Canvas>();
        int at = 0;
        for (auto* data : cast) {
            // "Mud" is no accessory but a state of the player's animals, so it is set here, before
            // the faces are shown, and left out when they are dressed.
            PlayerState::CleanAnimal(data->Name, {}, thing != "Mud");
            auto row = canvas->Object().AddChild(data->Name);
            row->Add<engine::UIRect>();
            auto face = row->Add<DressedFace>();
            for (int mood = 0; mood < 5; mood++, at++) {
                auto image = row->AddChild("Face")->Add<engine::Image>();
                auto rect = image->Object().Find<engine::UIRect>();
                rect->SetSize(size);
                // Places count from the middle of the canvas. With 4 rows the first face is at
                // (-810, 225). The division of whole numbers moves the eleventh to the next row,
                // at (-810, 75).
                rect->SetPosition({(float(at % inARow) + 0.5f - inARow / 2.f) * size.x,
                                   (float(rows) / 2 - 0.5f - float(at / inARow)) * size.y});
                face->Show(image, DialogueAnimType(mood));
            }
            // One call dresses all five images, so it comes after each of them has been shown to
            // the component.
            face->Dress(*data, thing.empty() || thing == "Mud" ? "" : thing + ".prefab");
        }
        engine::RunSeconds(1);
        EXPECT_TRUE(sheets.insert(engine::CaptureFrame()->ReadPixels()).second) << thing;
        EXPECT_TRUE(engine::SaveScreenshot(testing::TempDir() + "faces_" + (thing.empty() ? "plain" : thing) + ".png"));
        // Clears the screen for the next sheet, which would otherwise be drawn together with this
        // one.
        engine::DestroyNow(&canvas->Object());
    }
}
}

#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "tests/support/film_strip.h"
#include "tests/support/player_test.h"

namespace {
// How the animals look with their hats, and with mud on them. The pictures lie in the folder for temporary files.
class AnimalPicturesTest : public PlayerTest {
protected:
    AnimalPicturesTest() {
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
    std::vector<Ref<AnimalBase>> animals;
};

TEST_F(AnimalPicturesTest, NoHatSlips) {
    float place = -5.2f;
    for (auto [figure, id] : {std::pair("Lion/pfLionMap", 1), {"Zebra/pfZebraMap", 2}, {"Parakeet/pfParakeetMap", 3}})
        Show(figure, id, place += 2.6f);
    constexpr int hats[][3] = {{32, 34, 35}, {36, 37, 32}};
    for (auto& worn : hats)
        for (auto* movement : {"W_Walk_01", "W_Idle_Happy_01", "CS_Wave_01"}) {
            for (int i = 0; i < 3; i++) {
                InventoryManager::ChangeOutfit(i + 1, worn[i]);
                PlayerState::CleanAnimal(animals[std::size_t(i)]->Data()->Name, {}, &worn == hats);
                animals[std::size_t(i)]->PlayAnim(movement, 0);
            }
            engine::RunSeconds(0.2f);
            auto name = "hat" + std::to_string(worn[0]) + "_" + movement + ".png";
            EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + name, {0, 0, 840, 300}, 6, 0.15f, 2));
        }
}
}

#include "app/config/animals/animal_config.h"
#include "app/store/inventory_cosmetics.h"
#include "tests/support/allocations.h"
#include "tests/support/screens_test.h"
#include "world/world_manager.h"

namespace {
using AnimalLooksInWorldTest = ScreensTest;

// All three live there with their hats on, and one is muddy.
TEST_F(AnimalLooksInWorldTest, HatsAndMudCostLittle) {
    ReachWorld();
    for (int id : {1, 2, 3}) {
        auto* data = AnimalConfig::Find(id);
        PlayerState::UnlockAnimal(data->Name);
        PlayerState::CleanAnimal(data->Name, {}, id != 1);
        InventoryManager::ChangeOutfit(id, 33 + id);
        GameManager->CurrentWorld->Animals.SpawnAnimal(data, {}, {}, true);
    }
    engine::Screen->SetSize(1280, 720);
    engine::Screen->SetShown(true);
    engine::RunSeconds(3);
    // Ten of them are the vines and the murk of the pond, which lies under fog.
    EXPECT_LT(engine::LastDraw().drawCalls, 40);
    // Somebody may begin to walk just now.
    std::int64_t least = 1000;
    for (int i = 0; i < 30; i++) {
        auto before = allocations::Count();
        engine::RunFrames(1);
        least = std::min(least, allocations::Count() - before);
    }
    EXPECT_EQ(least, 0);
}
}

/*
 * Puts three dressed animals into the world and holds the draw calls of that picture to at most
 * 35.
 */
#include "app/config/animals/animal_config.h"
#include "app/store/inventory_cosmetics.h"
#include "tests/support/game_test.h"
#include "tests/support/shown_screen.h"
#include "world/world_manager.h"

namespace {
struct AnimalLooksInWorldTest : GameTest {
    ShownScreen screen;
};

// All three live there with their hats on, and one is muddy.
TEST_F(AnimalLooksInWorldTest, HatsAndMudCostLittle) {
    ReachWorld();
    for (int id : {1, 2, 3}) {
        auto* data = AnimalConfig::Find(id);
        PlayerState::UnlockAnimal(data->Name);
        // Only animal 1 gets false here and differs from the others.
        PlayerState::CleanAnimal(data->Name, {}, id != 1);
        // Outfits 34, 35 and 36, so no two animals share one.
        InventoryManager::ChangeOutfit(id, 33 + id);
        GameManager->CurrentWorld->Animals.SpawnAnimal(data, {}, {}, true);
    }
    engine::RunSeconds(3);
    EXPECT_LE(ShownScreen::Watch("animals in the world").drawCalls, 35);
}
}

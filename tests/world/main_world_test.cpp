#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "engine/base/clock.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/scenes.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

namespace {

// The world that ships, with all its animals.
class MainWorldTest : public PlayerTest {
protected:
    void Enter() {
        GameManager->Init();
        GameManager->SetState(GameState::WORLD);
        engine::LoadScene("MainWorld");
        engine::RunFrames(2);
        GameManager->WorldRoot = engine::FindTagged("WorldRoot")[0];
        GameManager->SetWorldEntry(WorldConfig::instance()->WorldList[0]);
        GameManager->CurrentWorld = world = engine::SceneObject::Make("World")->Add<WorldManager>();
        world->Init(WorldConfig::instance()->WorldList[0].DataRef);
        world->ClearFog();
        for (auto name : {"Lion", "Zebra", "GirlParakeet"}) PlayerState::UnlockAnimal(name);
        world->Animals.SpawnAnimals();
        engine::RunSeconds(4);
    }
    engine::Ref<WorldManager> world;
};

TEST_F(MainWorldTest, AtRestItAllocatesNothing) {
    Enter();
    // One that looks for its way needs memory.
    for (auto& animal : world->Animals.GetWorldAnimals()) animal->StayAtLocation(nullptr, "", false, true);
    engine::RunSeconds(2);
    auto before = allocations::Count();
    engine::RunSeconds(10);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(MainWorldTest, NothingIsLeftOfItWhenThePlayerComesBack) {
    std::int64_t held = 0;
    for (int i = 0; i < 8; i++) {
        Enter();
        world->Shutdown();
        engine::RunFrames(3);
        if (i == 2) held = allocations::LiveBytes();
    }
    EXPECT_LT(allocations::LiveBytes() - held, 10'000);
}

TEST_F(MainWorldTest, AMendedBridgeLeadsOverTheStream) {
    Enter();
    auto isWay = [] {
        std::vector<engine::Vector2> corners;
        auto place = [](const char* name) {
            auto at = engine::Navigation->Nearest(engine::FindObject(name)->Position(), 2);
            return engine::Vector2(at->x, at->z);
        };
        return engine::Navigation->Mesh->FindWay(place("NearBank"), place("FarBank"), corners);
    };
    EXPECT_FALSE(isWay());
    engine::FindObject("Bridge")->Child("After")->SetActive(true);
    EXPECT_TRUE(isWay());
}

} // namespace

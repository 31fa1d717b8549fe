/*
 * Loads the shipped world with real animals and measures it as a whole: memory at rest and after
 * leaving, the written bounds of streamed land, ways around trees and over the bridge, and the
 * drawing order at the railing. Enter builds the same starting point for the tests, and each then
 * moves the camera or switches objects and asks the engine for the result. Several checks compare
 * two states of one world, so both must be reached under the same conditions.
 */
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "effects/standing_picture.h"
#include "engine/base/clock.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/render/camera.h"
#include "engine/scene/scenes.h"
#include "services/asset_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"
#include "ui/camera_manager.h"
#include "world/animals/base_world_walker.h"
#include "world/stream_loader.h"
#include "world/walkable_land.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

namespace {

// The world that ships, with all its animals.
class MainWorldTest : public PlayerTest {
protected:
    // The order matters: the root can be found only once the scene is loaded, WorldManager needs
    // its data before the fog is cleared, and the animals are unlocked before they are spawned.
    // The last four seconds let the world settle.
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
    for (auto& frog : engine::FindComponents<HomeWalker>()) frog->SetEnabled(false);
    // Lets what was already under way come to an end, so that the count covers ten seconds of pure
    // rest.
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
        // Taken after the third visit, when memory that is kept once for good has been claimed.
        // The five visits after it may add less than 10,000 bytes together, so even a small leak
        // per visit shows.
        if (i == 2) held = allocations::LiveBytes();
    }
    EXPECT_LT(allocations::LiveBytes() - held, 10'000);
}

// What a piece of the far land fills, from wherever it is seen.
struct Box {
    // Widens the box by the two opposite corners of each renderer, which are enough for a box
    // along the axes. A middle of 2 and a size of 4 give 0 and 4. It can be called repeatedly, and
    // the box then covers all the views.
    void Take(const engine::SceneObject& piece) {
        for (auto& drawn : piece.FindAllBelow<engine::Renderer>()) {
            auto [middle, size] = drawn->WorldBounds();
            for (float side : {-0.5f, 0.5f}) {
                auto corner = middle + size * side;
                low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
                high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
            }
        }
    }
    // Starts inside out, so the first corner replaces both ends. A piece that draws nothing stays
    // that way and fails the comparison.
    engine::Vector3 low{1e6f, 1e6f, 1e6f}, high{-1e6f, -1e6f, -1e6f};
};

TEST_F(MainWorldTest, ThePiecesOfTheLandFillTheBoundsThatAreWrittenDown) {
    Enter();
    auto loader = engine::FindComponent<StreamLoader>();
    ASSERT_GT(loader->AssetEntry.size(), 7u);
    for (auto& entry : loader->AssetEntry) {
        auto asset = ServiceManager::AssetManager().LoadAssetSync(entry.PrefabName);
        ASSERT_TRUE(asset) << entry.Name;
        auto piece = engine::Instantiate(asset, entry.Location.pos, entry.Location.rot, loader->Main);
        Box box;
        // Standing pictures turn with the camera and fill other space at each tilt. The box takes
        // in both ends of the camera's range.
        for (float height : {world->WorldData->MinHeight, world->WorldData->MaxHeight}) {
            CameraManager->GetCamera()->Object().SetRotation(CameraManager->GetCameraRotation(height));
            StandingPicture::TurnAll();
            box.Take(*piece);
        }
        // Gone at once, so that the pieces don't pile up in the scene while the loop runs.
        engine::DestroyNow(piece);
        // The limit for the straight distance between two corners, not for each axis on its own.
        constexpr float tolerance = 0.6f;
        auto low = entry.Bounds.center - entry.Bounds.size / 2, high = entry.Bounds.center + entry.Bounds.size / 2;
        EXPECT_TRUE(Distance(low, box.low) < tolerance && Distance(high, box.high) < tolerance)
            << entry.Name << " fills " << box.low.x << " " << box.low.y << " " << box.low.z << " to " << box.high.x
            << " " << box.high.y << " " << box.high.z;
        // The radius must reach the corners of the box: a size of 6, 0, 8 has the diagonal 10 and
        // needs at least 5.
        EXPECT_GE(entry.Radius, Length(entry.Bounds.size) / 2) << entry.Name;
    }
}

// Whether the wood is there or not, animals walk around its trees, and stories find their places.
TEST_F(MainWorldTest, AWoodThatIsOutOfSightIsStillInTheWay) {
    Enter();
    auto land = engine::FindComponent<WalkableLand>();
    auto wood = [] { return engine::FindObject("pfLakeWood(Clone)"); };
    auto wayWithCameraAt = [&](engine::Vector3 place, float angle) {
        auto& camera = CameraManager->GetCamera()->Object();
        camera.SetPosition(place);
        camera.SetAngles({40, angle, 0});
        // Keeps the camera where it was put while the loader gets half a second to bring or remove
        // the wood. The survey comes after that, so the way is sought on land measured in the new
        // state.
        CameraManager->Lock(true);
        engine::RunSeconds(0.5f);
        land->Survey();
        engine::RunFrames(1);
        std::vector<engine::Vector2> corners;
        engine::Navigation->Mesh->FindWay({10, -3}, {30, -26}, corners);
        return corners;
    };
    auto near = wayWithCameraAt({25, 30, 10}, 180);
    EXPECT_TRUE(wood());
    auto far = wayWithCameraAt({-25, 10, 30}, 0);
    EXPECT_FALSE(wood());
    // More than two corners mean that the way bends. Without this, two straight ways that ignore
    // the trees would be equal as well.
    EXPECT_GT(near.size(), 2u);
    EXPECT_EQ(near, far);
    EXPECT_TRUE(StreamLoader::HasLocator("villagewell", false));
    EXPECT_TRUE(StreamLoader::HasLocator("greattree", false));
}

TEST_F(MainWorldTest, AMendedBridgeLeadsOverTheStream) {
    Enter();
    auto isWay = [] {
        std::vector<engine::Vector2> corners;
        // Moves a bank's position to the nearest walkable point within 2 units and drops the
        // height, as the mesh works on x and z. The result is used unchecked, so both banks must
        // lie near walkable land.
        auto place = [](const char* name) {
            auto at = engine::Navigation->Nearest(engine::FindObject(name)->Position(), 2);
            return engine::Vector2(at->x, at->z);
        };
        return engine::Navigation->Mesh->FindWay(place("NearBank"), place("FarBank"), corners);
    };
    EXPECT_FALSE(isWay());
    engine::FindObject("Bridge")->Child("After")->SetActive(true);
    // No frame runs in between, so the mesh has to know of the bridge as soon as it is switched
    // on.
    EXPECT_TRUE(isWay());
}

TEST_F(MainWorldTest, TheRailingHidesTheFeetOfWhoCrossesAndNobodyOnTheBank) {
    Enter();
    auto bridge = engine::FindObject("Bridge")->Child("After");
    bridge->SetActive(true);
    // A point on the planks, 0.75 in front of the bridge's middle. The narrow reach of 0.1 makes
    // sure that it's the bridge that can be walked on there, not the bank.
    auto planks = engine::Navigation->Nearest(bridge->Position() - engine::Vector3(0, 0, 0.75f), 0.1f);
    ASSERT_TRUE(planks);
    for (float height : {world->WorldData->MinHeight, world->WorldData->MaxHeight}) {
        auto view = CameraManager->GetCameraRotation(height);
        CameraManager->GetCamera()->Object().SetRotation(view);
        StandingPicture::TurnAll();
        // What is further away is drawn first.
        auto away = [&](engine::Vector3 place) { return Dot(view * engine::Vector3(0, 0, 1), place); };
        float railing = away(bridge->Child("Railing")->Position());
        EXPECT_GT(away(*planks), railing) << height;
        EXPECT_LT(away(engine::FindObject("FarBank")->Position()), railing) << height;
    }
}

} // namespace

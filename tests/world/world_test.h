#pragma once
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "app/game/game_manager.h"
#include "engine/navigation/navigation_mesh.h"
#include "tests/support/player_test.h"
#include "world/world_manager.h"

// A player in a small world of hexagonal tiles in rings, each 10 units wide: ring 0 and 1 belong to chapter 1, each
// further ring to the next one. It has no land, but animals can walk everywhere.
class WorldTest : public PlayerTest {
protected:
    void BeginWorld(int rings = 2) {
        GameManager->Init();
        GameManager->SetState(GameState::WORLD);
        data = std::make_shared<WorldData>();
        data->Size = 1000;
        data->TileSize = 10;
        data->RingCount = rings;
        data->CameraStartPosition = {0, 45, 38};
        data->CameraStartRotation = {50, 180, 0};
        data->ZoomTiltAmount = 20;
        data->MinHeight = 10.4f;
        data->MaxHeight = 80;
        data->Heights.gridSize = 1;
        data->Heights.map = {0};
        data->TileList = WorldDataUtil::GenerateTiles(*data);
        for (auto& tile : data->TileList) {
            int ring = 0;
            while (tile.index > 3 * ring * (ring + 1)) ring++;
            tile.chapter = std::max(1, ring);
            tile.cost = 1;
        }
        WorldConfig::instance()->WorldList[0].DataRef = data;
        GameManager->SetWorldEntry(WorldConfig::instance()->WorldList[0]);
        engine::Navigation->Mesh = std::make_shared<engine::NavigationMesh>(
            engine::Rect{-60, -60, 120, 120}, 1, [](auto) { return engine::NavigationMesh::Spot(); });
        GameManager->WorldRoot = engine::SceneObject::Make("WorldRoot");
        GameManager->CurrentWorld = world = engine::SceneObject::Make("World")->Add<WorldManager>();
        world->Init(data);
        world->State.RevealChapter(1, true, 0);
    }
    std::shared_ptr<WorldData> data;
    engine::Ref<WorldManager> world;
};

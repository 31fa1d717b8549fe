/*
 * Checks the tiles of a world and the lookups around them: layouts made from rings, neighbours,
 * zones, fog that lifts by chapter, names of places and the plain hexagon grid. A test that needs
 * a world first fills in a WorldData, then passes it to Enter and asks the current world or its
 * state. Changes to the tile list therefore have to come before Enter. Lists of tiles are compared
 * as text of their indices, which checks their order as well.
 */
#include "app/config/game_config.h"
#include "tests/story/story_test.h"
#include "world/stream_loader.h"
#include "world/tiles/hex_grid.h"

namespace {

class WorldTilesTest : public StoryTest {
protected:
    // Three tiles in a row that belong to one zone, a locked one beside them, and others around a middle.
    static std::shared_ptr<WorldData> Rings(int count) {
        // Only the measures are set and the tile list stays empty. A test that wants to change
        // single tiles has to generate the list itself.
        auto data = std::make_shared<WorldData>();
        data->RingCount = count;
        data->TileSize = 10;
        data->Size = 100;
        return data;
    }
    WorldState& State() { return GameManager->CurrentWorld->State; }
    struct Reveals : engine::Owner {
        void Count(int) { count++; }
        int count = 0;
    };
    // Every index is followed by a space, the last one too, so expected texts end in one.
    static std::string Indices(const WorldTiles& tiles) {
        std::string text;
        for (auto& tile : tiles) text += std::to_string(tile->index) + " ";
        return text;
    }
};

TEST_F(WorldTilesTest, ALayoutWithoutTilesGetsRings) {
    // A middle tile and 6 * r more for each ring r make 1 + 3n(n + 1) tiles. Two rings give 1 + 6
    // + 12 = 19.
    for (auto [rings, tiles] : {std::pair(0, 1), {1, 7}, {2, 19}, {3, 37}})
        EXPECT_EQ(WorldDataUtil::GenerateTiles(*Rings(rings)).size(), std::size_t(tiles));
    auto data = Rings(2);
    // The second ring starts at index 7. With this size the first ring, up to tile 6, is still
    // inside and tile 7 is not.
    data->Size = 30;
    Enter({}, data);
    EXPECT_TRUE(State().GetTile(0)->IsRevealed());
    EXPECT_TRUE(State().GetTile(6)->IsActive());
    EXPECT_FALSE(State().GetTile(7)->IsActive()) << "beyond the size";
    EXPECT_EQ(Indices(State().GetConnectedTiles(*State().GetTile(0), true, false)), "1 2 3 4 5 6 ");
    EXPECT_EQ(Indices(State().GetConnectedTiles(*State().GetTile(0), false, false)), "")
        << "what costs nothing is locked";
    auto layout = State().GetTile(3)->matrix.Point({}), world = State().GetTile(3)->position();
    // Layout and world differ by half a turn about the upright axis: x and z change their signs.
    EXPECT_FLOAT_EQ(layout.x, -world.x);
    EXPECT_FLOAT_EQ(layout.z, -world.z);
}

TEST_F(WorldTilesTest, ATileCanBeTakenOutOfALayout) {
    auto data = Rings(1);
    data->TileList = WorldDataUtil::GenerateTiles(*data);
    data->TileList.erase(data->TileList.begin() + 3);
    Enter({}, data);
    // Tiles are numbered by their place in the list. With the fourth one gone, the old tile 6 is
    // now 5 and its neighbours 0, 1 and 5 are listed as 0, 1 and 4.
    EXPECT_EQ(Indices(State().GetConnectedTiles(*State().GetTile(5), true, false)), "0 1 4 ");
}

TEST_F(WorldTilesTest, AZoneIsRevealedAsAWhole) {
    auto data = Rings(1);
    data->TileList = WorldDataUtil::GenerateTiles(*data);
    // A zone is the index into this list, so the tiles that name none belong to the first entry.
    // Only the orchard is grouped.
    data->ZoneList = {{.name = "none"}, {.name = "orchard", .cost = 9, .grouped = true}, {.name = "hill"}};
    for (int index : {1, 2}) data->TileList[std::size_t(index)].zone = 1;
    data->TileList[4].zone = 2;
    // Tile 5 keeps no cost and counts as locked. Tiles 1 and 2 have none of their own either, but
    // their zone's 9 makes up for it.
    for (int index : {0, 3, 4, 6}) data->TileList[std::size_t(index)].cost = 3;
    Enter({}, data);
    auto& world = *GameManager->CurrentWorld;
    // A grouped zone has one price for all its tiles. The hill isn't grouped, so tile 4 costs its
    // own 3.
    EXPECT_EQ(world.GetCost(State().GetTile(1)), 9);
    EXPECT_EQ(world.GetCost(State().GetTile(4)), 3);
    EXPECT_EQ(Indices(State().GetZonedTiles(1, false)), "1 2 ");
    EXPECT_EQ(Indices(State().GetZonedTiles(4, true)), "4 5 ") << "with the locked tile beside it";
    EXPECT_EQ(Indices(State().GetConnectedTiles(*State().GetTile(3), false, true)), "0 2 4 ");
    EXPECT_EQ(Indices(State().GetConnectedTiles(*State().GetTile(2), false, true)), "0 1 3 ");
    // Tile 0 touches tile 1, so the orchard now has an open neighbour.
    State().GetTile(0)->SetState(TileFlags::Revealed);
    EXPECT_TRUE(world.CanUpgrade(1));
    // Revealing one tile of the orchard opens tile 2 with it.
    State().RevealTile(1, false);
    EXPECT_EQ(Indices(State().GetTiles(TileFlags::Revealed, "orchard")), "1 2 ");
    EXPECT_EQ(Indices(State().GetTiles(TileFlags::Inactive)), "");
    EXPECT_FALSE(world.CanUpgrade(1)) << "it is open";
    EXPECT_FALSE(world.CanUpgrade(-1)) << "no leaves";
    EXPECT_EQ(Indices(State().GetWalkableTiles()), "0 1 2 ");
}

TEST_F(WorldTilesTest, LockedTilesAreSeenWithTheirNeighbours) {
    auto data = Rings(1);
    data->TileList = WorldDataUtil::GenerateTiles(*data);
    data->TileList[1].cost = data->TileList[1].chapter = 1;
    data->TileList[2].flags |= TileFlags::Persistent;
    Enter({}, data);
    State().RevealChapter(1, false, 0);
    WorldTiles clear = State().GetTiles();
    // What stays has reached the last level of clearing. Tile 1 touches 0, 2 and 6. The costless 0
    // and 6 clear along with it, while the persistent 2 does not.
    std::erase_if(clear, [](auto& tile) { return tile->trans < WorldTile::TransLevels; });
    EXPECT_EQ(Indices(clear), "0 1 6 ");
}

// However far the player is, the first two chapters are clear, and nothing beyond the last one.
TEST_F(WorldTilesTest, FogLiftsWithTheChapters) {
    auto data = Rings(1);
    data->TileList = WorldDataUtil::GenerateTiles(*data);
    for (auto& tile : data->TileList) {
        // Tiles 1 to 3 get the chapter of their index, and 4 to 6 share chapter 4, which lies
        // beyond the last released one. Tile 0 has chapter 0 and is in none of the expected lists.
        tile.chapter = std::min(tile.index, 4);
        tile.cost = 1;
    }
    data->UnlockOrder = {0, 1, 2, 3, 4};
    GameConfig::instance().MaxReleaseChapter = 3;
    struct {
        int stored;
        const char* clear;
    } cases[] = {{0, "1 2 "}, {1, "1 2 "}, {3, "1 2 3 "}, {9, "1 2 3 "}};
    for (auto& [stored, clear] : cases) {
        StoryUtil::SetPlayerChapter(stored);
        Enter({}, data);
        Reveals reveals;
        GlobalEvent->TileRevealed.Register(&reveals, &Reveals::Count);
        GameManager->CurrentWorld->ClearFog();
        // The count is taken after the first clearing. A second one over the same tiles must not
        // raise the event again.
        int before = reveals.count;
        GameManager->CurrentWorld->ClearFog();
        EXPECT_EQ(Indices(State().GetTiles(TileFlags::Revealed)), clear) << stored;
        EXPECT_EQ(reveals.count, before) << "each once";
        // The same data enters again in the next round, so the old world is shut down first.
        GameManager->CurrentWorld->Shutdown();
    }
}

TEST_F(WorldTilesTest, AWorldThatIsGoneAnswersNothing) {
    Enter({}, Rings(1));
    auto& world = *GameManager->CurrentWorld;
    EXPECT_EQ(world.GetTileByNameOrID("3")->index, 3);
    State().GetTile(5)->name = "3";
    EXPECT_EQ(world.GetTileByNameOrID("3")->index, 5) << "names come first";
    EXPECT_EQ(world.GetTileByNameOrID(""), nullptr);
    // However the tile's width of 10 is measured, its nearest side is at least 5 * 0.866 = 4.33
    // from the middle, so 4.1 keeps the spot inside.
    EXPECT_LT(Distance(world.GetRandomPositionInTile(2), State().GetTile(2)->position()), 4.1f);
    world.Reset(false);
    EXPECT_TRUE(world.GetTiles().empty());
    EXPECT_EQ(world.GetTile(0), nullptr);
    EXPECT_EQ(world.GetRandomPositionInTile(0), engine::Vector3());
    EXPECT_FALSE(world.CanUpgrade(0));
    // This brings back the seven tiles that Reset took away.
    world.PrepareForReset();
    EXPECT_EQ(world.GetTiles().size(), 7u);
    world.Shutdown();
    // The event goes out after the shutdown. Whatever still listens must cope without a world and
    // log nothing.
    GlobalEvent->WorldStateChanged.Invoke();
    EXPECT_EQ(Logged(), "");
}

TEST_F(WorldTilesTest, PlacesAreKnownByTheirNames) {
    auto place = engine::SceneObject::Make("WellPlace");
    place->SetPosition({1, 2, 3});
    place->Add<StreamObject>();
    engine::SceneObject::Make("Other")->SetPosition({4, 5, 6});
    EXPECT_FALSE(StreamLoader::HasUpdated());
    // Places are gathered when a loader appears. Until then HasUpdated is false.
    auto loader = engine::SceneObject::Make("Loader")->Add<StreamLoader>();
    EXPECT_TRUE(StreamLoader::HasUpdated());
    // With false only objects that carry a StreamObject are known, whatever the case of the
    // letters. With true any object in the scene will do, but its name must match exactly.
    EXPECT_EQ(StreamLoader::GetLocator("wellPLACE", false).pos, engine::Vector3(1, 2, 3));
    EXPECT_FALSE(StreamLoader::HasLocator("Other", false));
    EXPECT_EQ(StreamLoader::GetLocator("Other", true).pos, engine::Vector3(4, 5, 6));
    EXPECT_FALSE(StreamLoader::HasLocator("other", true));
    EXPECT_FALSE(StreamLoader::HasLocator("", true));
    engine::Destroy(&loader->Object());
    // The loader is really gone only after a frame, and the places it knew go with it.
    engine::RunFrames(1);
    EXPECT_FALSE(StreamLoader::HasLocator("wellplace", false));
}

TEST_F(WorldTilesTest, AFieldOfHexagonsKnowsItsNeighbours) {
    HexGrid<int> grid;
    // Each value tells its own cell: (3, -1) holds 30 - 1 = 29 and (2, -2) holds 20 - 2 = 18. The
    // middle cell (3, -2) is left out, as it isn't needed to ask for its neighbours.
    for (auto [x, y] : {std::pair(3, -1), {3, -3}, {4, -2}, {4, -3}, {2, -1}, {2, -2}}) grid.Add(x, y, 10 * x + y);
    std::string around;
    for (auto neighbor : grid.GetNeighbors(3, -2)) around += std::to_string(neighbor.value_or(0)) + " ";
    EXPECT_EQ(around, "29 27 38 37 19 18 ");
    EXPECT_EQ(Logged(), "");
    // The text key means the same cell as the two numbers, so this Add finds it taken and logs
    // that. Set may replace a value, and removing a missing one only logs.
    grid.Add("3,-1", 5);
    grid.Set("3,-1", 6);
    EXPECT_EQ(grid.Get(3, -1), 6);
    grid.Remove(0, 0);
    EXPECT_FALSE(grid.Contains(0, 0));
    EXPECT_EQ(Logged(), "Add - value already exists at key\nRemove - value does not exist\n");
}
}

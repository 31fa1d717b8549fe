/*
 * Tries out TileModel, the cell, mostly on the middle tile of a board of three by three. Put makes
 * blocks from names and adds them in turn, and Blocks reads the layers back as text, so an
 * expected string shows at once what was hit, pushed out or refused. Other tests ask the tile
 * about its neighbours, or listen to its events while covers are added. The fixture is built anew
 * for each test, but cases within one test share the tile and clear it themselves.
 */
#include "board/level/spawner_model.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/web_builders.h"
#include "core/events/global_event.h"
#include "tests/support/board_test.h"
#include <sstream>

// What lies on a cell, and what a hit on it reaches.
class TileTest : public BoardTest {
protected:
    // Declared before the tile, which refers into it: members are initialized in this order.
    std::shared_ptr<BoardModel> board = std::make_shared<BoardModel>(3, 3);
    TileModel& tile = *board->GetTile(1, 1);

    // A name that makes no block ends this helper only; the test has failed by then but runs on.
    static void Put(TileModel& on, const std::string& names) {
        std::istringstream words(names);
        for (std::string name; words >> name;) {
            auto block = NewBlock(name);
            ASSERT_TRUE(block) << name;
            on.AddBlock(block);
        }
    }
    // What lies there, layer by layer.
    std::string Blocks() const {
        // The order is that of the layer numbers, not that of Put: "red ice_1 rocks_1" reads back
        // as "rocks_1 ice_1".
        std::string names;
        for (int layer = 0; layer < TileModel::LAYERS; layer++)
            if (auto* block = tile.GetBlockFromLayer(layer)) names += (names.empty() ? "" : " ") + block->ToString();
        return names;
    }
};

TEST_F(TileTest, EachHitReachesWhatLiesOutermost) {
    using enum BlockTypes;
    constexpr auto match = MATCH;
    struct Case {
        std::string blocks;
        // What causes all hits.
        BlockTypes source;
        // What is left after each hit.
        std::vector<std::string> left;
    };
    // In the first case the web builder takes the first hit and the cage the next two. The fourth
    // then takes the piece together with one layer each of ice and waffle, and the fifth the rest.
    // A statue shields its ice from a match and from a small bomb, while a row breaker removes it.
    // A rainbow stays when a match thins its waffle, but HIPPO takes both in one hit. CROC removes
    // all three layers of a flan at once, where a match takes them one by one.
    for (auto& [blocks, source, left] : std::vector<Case>{
             {"red web_builder cage_2 waffle_2 ice_2",
              match,
              {"red ice_2 waffle_2 cage_2", "red ice_2 waffle_2 cage_1", "red ice_2 waffle_2", "ice_1 waffle_1", "",
               ""}},
             {"rocks_2 ice_1", match, {"rocks_1 ice_1", "ice_1", ""}},
             {"statue_1 ice_1", match, {"statue_1 ice_1"}},
             {"statue_1 ice_1", SMALL_BOMB_BREAKER, {"statue_1 ice_1"}},
             {"statue_1 ice_1", ROW_BREAKER, {"ice_1", ""}},
             {"rainbow waffle_2", match, {"rainbow waffle_1", "rainbow", "rainbow"}},
             {"rainbow waffle_2", HIPPO, {"waffle_1"}},
             {"flan_3 ice_1", match, {"flan_2 ice_1", "flan_1 ice_1", "ice_1"}},
             {"flan_3 ice_1", CROC, {"ice_1", ""}},
             // A pet has to come down by itself.
             {"drop waffle_1", BOMB_BREAKER, {"drop", "drop"}},
             {"red waffle_1 gateway", match, {"gateway"}},
             {"red waffle_1 vine_1", match, {"red waffle_1", ""}},
             // The rocket waits until it is fired.
             {"any_rocket ice_1", match, {"any_rocket", "any_rocket"}},
         }) {
        tile.RemoveAllBlocks();
        Put(tile, blocks);
        // Held here for the whole loop, since a hit is given a bare pointer. A plain match has no
        // source block and passes null instead.
        auto breaker = std::make_shared<BlockModel>(BlockColors::NONE, source);
        for (auto& expected : left) {
            tile.Break(0, {.source = source == match ? nullptr : breaker.get()});
            EXPECT_EQ(Blocks(), expected) << blocks << ", hit by " << engine::NameOf(source);
        }
    }

    tile.RemoveAllBlocks();
    Put(tile, "red ice_1");
    tile.SetBlanket(true);
    // Without the blanket this hit would reach both the piece and the ice. The temporary block
    // lives until the end of the statement, so its pointer is valid during the call.
    tile.Break(0, {.source = NewBlock("any_row_breaker").get()});
    EXPECT_EQ(Blocks(), "red ice_1");
    EXPECT_FALSE(tile.IsTargetableByRocket());
}

TEST_F(TileTest, PiecesAndStationaryBlocksPushEachOtherOut) {
    Put(tile, "red ice_1 rocks_1");
    EXPECT_EQ(Blocks(), "rocks_1 ice_1");
    // With true as second argument the piece joins the rocks. The plain AddBlock in Put then
    // clears away both the blue piece and the rocks, but not the ice, which has a layer of its
    // own.
    tile.AddBlock(NewBlock("blue"), true);
    EXPECT_EQ(Blocks(), "blue rocks_1 ice_1") << "for the moment both may stay";
    Put(tile, "green");
    EXPECT_EQ(Blocks(), "green ice_1");
}

// ---------------------------------------------------------------------- Locks

TEST_F(TileTest, ALockBelongsToItsCell) {
    auto answers = [](const BlockPtr& piece) { return std::pair(piece->Matchable(), piece->Breakable()); };
    Put(tile, "drop cage_1");
    // Keep gives an owning pointer, so the piece can still be asked after its cell has let go of
    // it.
    auto drop = tile.SwappableBlock()->Keep();
    EXPECT_EQ(answers(drop), std::pair(false, false));
    tile.Break(0, {});
    EXPECT_EQ(answers(drop), std::pair(false, false)) << "it never matches, though it is red";

    // The pairs say whether a locked piece may match and break. A cage lets it match but not
    // break, a web builder or a vine forbids both, and a gateway neither.
    for (auto [lock, locked] : {std::pair("web_builder", std::pair(false, false)),
                                {"vine_1", {false, false}},
                                {"cage_1", {true, false}},
                                {"gateway", {true, true}}})
        for (bool leavesFirst : {true, false}) {
            tile.RemoveAllBlocks();
            Put(tile, std::string("red ") + lock);
            auto piece = tile.SwappableBlock()->Keep();
            EXPECT_EQ(answers(piece), locked) << lock;
            auto& next = *board->GetTile(1, 0);
            // The piece moves in both orders: out of the old cell first, or into the new one while
            // the old still holds it. A late removal must not undo what the new cell has set.
            if (leavesFirst) tile.RemoveBlock();
            next.SetSwappableBlock(piece);
            if (!leavesFirst) tile.RemoveBlock();
            EXPECT_EQ(answers(piece), std::pair(true, true)) << lock;

            // The piece comes back.
            tile.SetSwappableBlock(piece);
            // The neighbour lets go only after the piece is back, and that must not lift the lock
            // again.
            next.RemoveBlock();
            EXPECT_EQ(answers(piece), locked) << lock;
            tile.SetSwappableBlock(NewBlock("blue"));
            EXPECT_EQ(answers(piece), std::pair(true, true)) << lock << ": another one took its place";
        }
}

// ---------------------------------------------------------------------- Gold

TEST_F(TileTest, ACellWithAnEggIsClosed) {
    auto answers = [this] {
        // IsBlocked is negated so that an open cell answers true seven times.
        return std::vector{tile.IsOpenForFallIn(), !tile.IsBlocked(),      tile.CanHoldSwappableBlock(),
                           tile.IsSwappable(),     tile.IsOpenForWarpIn(), TileModel::CanShuffleTile(tile),
                           tile.CanHaveVine()};
    };
    Put(tile, "waffle_1");
    // A waffle alone closes nothing, so the seven changes below come from the egg.
    EXPECT_EQ(answers(), std::vector(7, true));
    tile.SetGold(std::make_shared<GoldModel>());
    EXPECT_EQ(answers(), std::vector(7, false));
    tile.RemoveWaffleBlock();

    auto spawner = std::make_shared<SpawnerModel>();
    spawner->ForcedQueue = std::make_shared<BlockQueue>(BlockQueue{NewBlock("rainbow")});
    tile.SetSpawner(spawner);
    EXPECT_FALSE(tile.SpawnBlockAt(0, 0));
    EXPECT_EQ(spawner->ForcedQueue->size(), 1u) << "what the cell refuses isn't lost";

    int grass = 0;
    GlobalEvent->GrassGoalCompletedEvent.Register(this, [&](Ref<TileModel>, BlockPtr, float) { grass++; });
    tile.AddGrass(0);
    EXPECT_EQ(grass, 0) << "what the cell refuses doesn't count";

    Put(tile, "red rocks_1 cocoon_1 web_builder");
    tile.SetSwappableBlock(NewBlock("blue"));
    // The red piece, the rocks and the blue piece are all refused; the cocoon and the web builder
    // are let in.
    EXPECT_EQ(Blocks(), "cocoon_1 web_builder");
    // The third argument puts a piece in despite the egg.
    tile.AddBlock(NewBlock("red"), false, true);
    EXPECT_EQ(tile.SwappableBlock()->ToString(), "red");
}

// ---------------------------------------------------------------------- Surroundings

TEST_F(TileTest, NeighboursComeInTheirOrderWithoutHoles) {
    // Writes x and y as two digits, so "21" is the cell at x 2, y 1.
    auto cells = [](const TileModel::Tiles& tiles) {
        std::string text;
        for (auto* tile : tiles) text += std::to_string(tile->X()) + std::to_string(tile->Y()) + " ";
        return text;
    };
    board->GetTile(2, 2)->SetEmpty();
    // The order is right, up, left, down, with y growing upwards. The surrounding cells come
    // column by column from the left, each from the bottom up, without the emptied corner (2, 2).
    EXPECT_EQ(cells(tile.GetAdjacentTiles()), "21 12 01 10 ");
    EXPECT_EQ(cells(tile.GetSurroundingTiles()), "00 01 02 10 12 20 21 ");
    EXPECT_EQ(cells(board->GetTile(2, 1)->GetAdjacentTiles()), "11 20 ");
    EXPECT_EQ(tile.GetAdjacentTileByDirection(Direction::UP)->ToString(), "[Tile: X={1}, Y={2}]");
    EXPECT_FALSE(tile.GetAdjacentTileByDirection(Direction::NONE));

    Put(tile, "waypoint_left");
    EXPECT_EQ(tile.GetWaypointDestination(), board->GetTile(0, 1));
    // A cell without a waypoint answers RIGHT, not NONE.
    EXPECT_EQ(board->GetTile(0, 0)->GetWayPointDirection(), Direction::RIGHT);
}

TEST_F(TileTest, ACellIsOpenForFallsWhileSomethingBelowItIsStillToFall) {
    auto& below = *board->GetTile(1, 0);
    Put(tile, "red");
    // The red piece can still fall into the free cell below, so its own cell already counts as
    // open.
    EXPECT_TRUE(tile.IsOpenForFallIn());
    Put(below, "blue");
    EXPECT_FALSE(tile.IsOpenForFallIn());
    // A caged piece isn't free.
    Put(below, "cage_1");
    EXPECT_TRUE(tile.IsOpenForFallIn());
    below.SetEmpty();
    // A hole takes no piece, so the red one stays where it is and its cell is closed.
    EXPECT_FALSE(tile.IsOpenForFallIn());
}

TEST_F(TileTest, CannonsAndCloudsCoverInLayers) {
    std::vector<float> covered;
    tile.Events->AddCoverFromCannonEvent.Register(this, [&](float delay) { covered.push_back(delay); });
    for (int i = 0; i < 5; i++) tile.AddCoverFromCannon(i);
    EXPECT_EQ(Blocks(), "ice_3");
    // Five covers raise three events: once the ice has three layers, nothing is added and nothing
    // is reported.
    EXPECT_EQ(covered.size(), 3u);

    // Despite its name, AddIceFromZoomCloud adds a cocoon here and leaves the ice at 3. This limit
    // stops it at two layers.
    board->WebBuilders.MaxObstacleLayers = 2;
    for (int i = 0; i < 5; i++) tile.AddIceFromZoomCloud(i);
    EXPECT_EQ(Blocks(), "ice_3 cocoon_2");
}

#include "board/model/dropdown_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/spawners.h"
#include "tests/support/board_test.h"

// The kinds of blocks: their names, and how each breaks.
class BlocksTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board = std::make_shared<BoardModel>(5, 5);
    TileModel& tile = *board->GetTile(2, 2);
    int reported = 0;

    BlocksTest() { board->BlockBreakEvent.Register(this, &BlocksTest::OnBreak); }
    void OnBreak(TileModel*, BlockModel*, bool, float) { reported++; }
};

TEST_F(BlocksTest, NamesOfKinds) {
    using enum BlockColors;
    using enum BlockTypes;
    struct Case {
        BlockTypes type;
        BlockColors color;
        const char *block, *prototype;
    };
    for (auto& [type, color, block, prototype] :
         std::initializer_list<Case>{{MATCH, RED, "red", "red"},
                                     {MATCH, NONE, "any", "any"},
                                     {RANDOM, NONE, "random", "random"},
                                     {ROW_BREAKER, NONE, "any_row_breaker", "any_row_breaker"},
                                     {SHOE, BLUE, "blue_shoe", "blue_shoe"},
                                     {WILDBOX, NONE, "wildbox", "any_wildbox"},
                                     {MYSTERY_BOX, NONE, "any_mystery_box", "mystery_box"},
                                     {DROP, RED, "red_drop", "drop"},
                                     {DROP, BLUE, "blue_drop", "drop_2"},
                                     {DROP, GREEN, "green_drop", "green"},
                                     {ROCK, NONE, "rock", "rocks"},
                                     {GOLD, NONE, "gold", "gold_showing"}}) {
        EXPECT_EQ(BlockModel(color, type).ToString(), block);
        EXPECT_EQ(BlockModel::TypeStrFromTypeColor(type, color), prototype);
    }
    auto row = NewBlock("any_row_breaker");
    row->ChangeColor(BLUE);
    EXPECT_EQ(row->ToString(), "any_row_breaker");
    EXPECT_EQ(BlockModel::TypeStrFromTypeColor(ROW_BREAKER, BLUE), "blue_row_breaker");
}

TEST_F(BlocksTest, HowOftenABreakIsReported) {
    struct Case {
        const char* name;
        // the block itself tells of each layer
        int hits, reports, events;
        bool stays;
    };
    for (auto& [name, hits, reports, events, stays] :
         std::initializer_list<Case>{{"red", 2, 1, 1, false},
                                     {"drop", 1, 1, 1, false},
                                     {"rocks_3", 3, 1, 3, false},
                                     {"waffle_3", 3, 1, 3, false},
                                     {"ice_2", 2, 2, 2, false},
                                     {"red_stationary_color_block_3", 3, 3, 3, false},
                                     {"block_hider", 3, 1, 3, false},
                                     // until its turn comes
                                     {"any_mini_amulet", 4, 1, 3, true},
                                     {"magic_hat", 10, 10, 10, true},
                                     // until it is charged
                                     {"generator_rocket", 5, 3, 3, true},
                                     {"colored_pie", 3, 0, 0, true},
                                     {"conveyor_blocker", 3, 0, 0, true},
                                     {"popsicle", 3, 0, 0, true},
                                     {"waypoint_up", 3, 0, 0, true},
                                     {"grass", 3, 0, 0, true}}) {
        tile.RemoveAllBlocks();
        reported = 0;
        auto block = NewBlock(name);
        ASSERT_TRUE(block) << name;
        tile.AddBlock(block);
        int raised = 0;
        block->BreakEvent.Register(this, [&](float) { raised++; });
        for (int i = 0; i < hits; i++) block->Break(0, false);
        EXPECT_EQ(reported, reports) << name;
        EXPECT_EQ(tile.IsOccupied(), stays) << name;
        EXPECT_EQ(raised, events) << name;
    }
}

TEST_F(BlocksTest, ARockSetsItsFlowerFreeOnce) {
    int flowers = 0;
    board->FlowerCollectedEvent.Register(this, [&](BlockModel*, float) { flowers++; });
    tile.SetFlower(std::make_shared<GoldModel>(true));
    for (int i = 0; i < 2; i++) {
        tile.AddBlock(NewBlock("rocks_1"));
        tile.Break(0, {});
        EXPECT_EQ(flowers, 1);
    }
}

// ---------------------------------------------------------------------- What covers pieces

TEST_F(BlocksTest, AHiderHandsItsPieceOverWithItsLastLayer) {
    auto hider = std::static_pointer_cast<BlockHiderModel>(NewBlock("block_hider"));
    hider->HiddenBlock = NewBlock("red");
    BlockModel* uncovered = nullptr;
    hider->BlockUncoveredEvent.Register(this, [&](BlockModel* block, float) { uncovered = block; });
    tile.AddBlock(hider);
    for (int i = 0; i < 2; i++) tile.Break(0, {});
    EXPECT_EQ(tile.SwappableBlock(), hider.get());
    tile.Break(0, {});
    EXPECT_EQ(tile.SwappableBlock(), hider->HiddenBlock.get());
    EXPECT_EQ(uncovered, hider->HiddenBlock.get());
}

TEST_F(BlocksTest, AWildboxOpensInTheNextPassWhateverIsInIt) {
    auto hippo = NewBlock("hippo");
    for (bool trampled : {false, true}) {
        board->Spawners.WildboxMgr = std::make_shared<DropdownManager>();
        board->Spawners.WildboxMgr->OnBoard = 1;
        reported = 0;
        auto box = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox"));
        box->HiddenBlock = NewBlock("blue");
        box->Breaks = trampled ? 3 : 1;
        tile.AddBlock(box);
        tile.Break(0, {.source = trampled ? hippo.get() : nullptr});
        EXPECT_EQ(tile.SwappableBlock(), box.get());
        EXPECT_EQ(board->ExplodeQueue, BlockQueue{box});
        board->detonateExplodeQueue(0);
        EXPECT_EQ(tile.SwappableBlock() ? tile.SwappableBlock()->ToString() : "", trampled ? "" : "blue");
        EXPECT_EQ(reported, 1);
        EXPECT_EQ(board->Spawners.WildboxMgr->OnBoard, 0);
    }
}

TEST_F(BlocksTest, APieTakesEachColourOnce) {
    auto pie = std::make_shared<ColoredPieModel>(3);
    tile.AddBlock(pie);
    using enum BlockColors;
    for (auto color : {RED, RED, BLUE}) EXPECT_FALSE(pie->BreakForColor(color, {1, 2}, 0));
    EXPECT_TRUE(pie->BreakForColor(GREEN, {1, 2}, 0));
    EXPECT_FALSE(pie->BreakForColor(PURPLE, {1, 2}, 0));
    EXPECT_EQ(board->LargeObstacles.BreakAllPieceQueue, BlockQueue{pie});
    EXPECT_EQ(reported, 1);
}

TEST_F(BlocksTest, ABlanketLiftsWhenItsGoalBrokeAnywhere) {
    auto blanket = std::make_shared<BlanketModel>(
        *board, 1, 1, 2, 2, Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::MATCH, .Value = 2});
    board->Blankets.OnBoard.push_back(blanket);
    auto breakOne = [&](const char* name) {
        board->GetTile(4, 4)->AddBlock(NewBlock(name));
        board->GetTile(4, 4)->Break(0, {});
        return tile.GetBlanket();
    };
    EXPECT_TRUE(breakOne("blue"));
    EXPECT_TRUE(breakOne("green"));
    EXPECT_FALSE(breakOne("blue"));
    EXPECT_TRUE(blanket->IsComplete());
}

// ---------------------------------------------------------------------- Large obstacles

TEST_F(BlocksTest, LargeObstaclesCoverCellsByTheirFacing) {
    using enum BlockTypes;
    struct Case {
        BlockTypes type;
        Direction facing;
        LargeObstacleModel::Cells cells;
    };
    for (auto& [type, facing, cells] :
         std::vector<Case>{{CROC, Direction::RIGHT, {{5, 3}, {5, 2}, {4, 2}, {3, 2}}},
                           {CROCMIRROR, Direction::RIGHT, {{5, 1}, {5, 2}, {4, 2}, {3, 2}}},
                           {CROC, Direction::UP, {{4, 2}, {5, 2}, {5, 1}, {5, 0}}},
                           {SSNAKE, Direction::LEFT, {{5, 2}, {6, 2}, {7, 2}}},
                           {LSNAKE, Direction::DOWN, {{5, 2}, {5, 3}, {5, 4}, {5, 5}}},
                           {HIPPO, Direction::RIGHT, {{5, 2}, {5, 3}, {4, 2}, {4, 3}}},
                           {HIPPO, Direction::UP, {{5, 2}, {5, 1}, {4, 2}, {4, 1}}},
                           {LARGE_AMULET, Direction::LEFT, {{5, 2}, {5, 3}, {6, 2}, {6, 3}}}})
        EXPECT_EQ(LargeObstacleModel::GetLocationsForPos(type, {5, 2}, facing), cells)
            << engine::NameOf(type) << " " << engine::NameOf(facing);
}

TEST_F(BlocksTest, ABubbleTakesOneHitAndTheNextComesAfterASwap) {
    auto snake = std::static_pointer_cast<LargeObstacleModel>(NewBlock("ssnake"));
    snake->BoardPos = {2, 4};
    snake->SetFacing(Direction::UP);
    board->LargeObstacles.AddLargeObstacleAt(2, 4, snake, true);
    snake->AddBubble();
    tile.Break(0, {});
    EXPECT_EQ(snake->Breaks, 3);
    EXPECT_FALSE(snake->CanAddBubble());
    board->SwapEvent.Invoke(0, 0, 1, 0);
    EXPECT_TRUE(snake->CanAddBubble());

    float gone = 0;
    board->DestroyLargeBlockEvent.Register(this, [&](LargeObstacleModel*, float delay) { gone = delay; });
    for (int i = 0; i < 3; i++) tile.Break(0.5f, {});
    EXPECT_FALSE(board->GetTile(2, 4)->IsOccupied() || tile.IsOccupied());
    EXPECT_FLOAT_EQ(gone, 1.5f);
}

TEST_F(BlocksTest, ASourceHitsAnAmuletOnceAndABasketByItsKind) {
    auto hit = [&](const char* name, std::initializer_list<const char*> sources) {
        auto obstacle = std::static_pointer_cast<LargeObstacleModel>(NewBlock(name));
        obstacle->BoardPos = {1, 1};
        obstacle->InitLocations();
        board->LargeObstacles.AddLargeObstacleAt(1, 1, obstacle, false);
        for (auto* source : sources) {
            auto breaker = NewBlock(source);
            for (auto cell : obstacle->Locations) board->GetTile(cell)->Break(0, {.source = breaker.get()});
        }
        int hits = 8 - obstacle->Breaks;
        board->LargeObstacles.RemoveLargeObstacle(*obstacle, 0);
        return hits;
    };
    EXPECT_EQ(hit("large_amulet", {"any_row_breaker", "any_bomb_breaker"}), 2);
    EXPECT_EQ(hit("fruit_basket", {"any_row_breaker", "rainbow"}), 3);
    EXPECT_EQ(hit("fruit_basket", {"any_rocket"}), 4);
}

// nobody but its cell holds it
TEST_F(BlocksTest, PiecesMayEndWithTheirOwnBreak) {
    for (auto* name : {"any_bomb_breaker", "any_rocket", "any_row_breaker", "small_x_breaker", "ice_1", "rocks_1",
                       "cage_1", "cocoon_1", "any_shoe"}) {
        tile.RemoveAllBlocks();
        auto block = NewBlock(name);
        int layer = block->TileLayer;
        tile.AddBlock(std::move(block));
        EXPECT_TRUE(tile.GetBlockFromLayer(layer)->Break(0, false)) << name;
        EXPECT_FALSE(tile.GetBlockFromLayer(layer)) << name;
    }
}

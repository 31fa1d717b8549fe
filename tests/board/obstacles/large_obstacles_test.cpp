#include "board/obstacles/large_obstacles.h"
#include "tests/support/block_test.h"

class LargeObstaclesTest : public BlockTest {};

TEST_F(LargeObstaclesTest, LargeObstaclesCoverCellsByTheirFacing) {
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

TEST_F(LargeObstaclesTest, ABubbleTakesOneHitAndTheNextComesAfterASwap) {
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

TEST_F(LargeObstaclesTest, ASourceHitsAnAmuletOnceAndABasketByItsKind) {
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

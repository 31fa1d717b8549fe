/*
 * Checks which cells large obstacles cover, how hits are counted, and when used-up amulets go off.
 * The first fixture breaks tiles directly and reads the hits that are left. The second plays on
 * drawn boards: obstacles are placed, Begin is called, and amulets are hit until they are used up.
 * They then wait until the board is started or the action on LargeObstacles is called, and
 * listeners on the board's events record what happened in which order.
 */
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "tests/support/block_test.h"
#include "tests/support/play_test.h"

class LargeObstaclesTest : public BlockTest {};

// The body trails away from the facing: a short snake at (5, 2) that faces LEFT covers x from 5 to
// 7. A crocodile has one more cell beside its position, which turns with it: (5, 3) when it faces
// RIGHT, (4, 2) when it faces UP, and (5, 1) when it is mirrored. The amulet's square runs from
// its position to one more in x and y, even when it faces LEFT.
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
    // The cells follow from position and facing, so both are set before the snake goes onto the
    // board.
    board->LargeObstacles.AddLargeObstacleAt(2, 4, snake, true);
    snake->AddBubble();
    // The bubble absorbs this hit, so the snake still has its 3 breaks.
    tile.Break(0, {});
    EXPECT_EQ(snake->Breaks, 3);
    EXPECT_FALSE(snake->CanAddBubble());
    // Raising the event is enough to allow the next bubble, as no pieces need to be swapped for
    // it.
    board->SwapEvent.Invoke(0, 0, 1, 0);
    EXPECT_TRUE(snake->CanAddBubble());

    float gone = 0;
    board->DestroyLargeBlockEvent.Register(this, [&](LargeObstacleModel*, float delay) { gone = delay; });
    // One hit for each break left. The last one frees the cells under the snake and reports a
    // delay longer than the 0.5 of a single hit.
    for (int i = 0; i < 3; i++) tile.Break(0.5f, {});
    EXPECT_FALSE(board->GetTile(2, 4)->IsOccupied() || tile.IsOccupied());
    EXPECT_FLOAT_EQ(gone, 1.5f);
}

// An amulet counts a source once, however many of its cells that source reaches: two sources on
// four cells make 2 hits, not 8. For a basket the kind of source matters, and a single rocket
// counts 4.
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
        // Both kinds start with 8 breaks, so what is missing from 8 is the number of hits that
        // counted.
        int hits = 8 - obstacle->Breaks;
        // Frees the cells, because the next call puts its obstacle at the same place.
        board->LargeObstacles.RemoveLargeObstacle(*obstacle, 0);
        return hits;
    };
    EXPECT_EQ(hit("large_amulet", {"any_row_breaker", "any_bomb_breaker"}), 2);
    EXPECT_EQ(hit("fruit_basket", {"any_row_breaker", "rainbow"}), 3);
    EXPECT_EQ(hit("fruit_basket", {"any_rocket"}), 4);
}

class AmuletTest : public PlayTest {};

TEST_F(AmuletTest, TheLastHitOnALargeAmuletBlowsUpTheBoardOnceItHasSettled) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    auto amulet = std::static_pointer_cast<LargeObstacleModel>(NewBlock("large_amulet"));
    amulet->BoardPos = {2, 1};
    amulet->InitLocations();
    board->LargeObstacles.AddLargeObstacleAt(2, 1, amulet, false);
    Begin();
    float first = 100;
    int broken = 0;
    board->BlockBreakEvent.Register(this, [&](TileModel*, BlockModel* block, bool, float delay) {
        if (block->Type() != BlockTypes::MATCH) return;
        first = std::min(first, delay);
        broken++;
    });
    // These hits use the amulet up, but it keeps its cells and breaks nothing until the board has
    // been started and has come to rest.
    for (int i = 0; i < 8; i++) At(2, 1).Break(0, {});
    EXPECT_EQ(At(3, 2).GetBlockFromLayer(TileModel::STATIONARY_LAYER), amulet.get());
    EXPECT_EQ(broken, 0);
    Watch();
    board->DestroyLargeBlockEvent.Register(this, [&](LargeObstacleModel*, float) {
        EXPECT_EQ(broken, 0);
        Tell("goes");
    });
    board->StartBoard();
    // Runs one scheduled step after the other and stops as soon as the amulet has gone, or when
    // nothing is left to run.
    while (story.empty() && engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(story, "goes 3") << "the board has settled";
    // The board has 24 pieces, of which the amulet covers 4.
    EXPECT_EQ(broken, 20);
    EXPECT_FLOAT_EQ(first, 2.2f + 1) << "the nearest piece is a cell away";
}

TEST_F(AmuletTest, SmallAmuletsOfAColourShareItsPieces) {
    board = DrawnBoard("rbrgyr .gr.b. bygrby");
    // The amulets fill the three gaps in the middle row, so they take the place of no coloured
    // piece.
    for (auto [x, name] : {std::pair(0, "red"), {3, "blue"}, {5, "red"}})
        At(x, 1).AddBlock(NewBlock(std::string(name) + "_mini_amulet"));
    Begin();
    std::string bursts;
    board->MiniAmuletActivateEvent.Register(
        this, [&](TileModel* tile, const std::vector<BoardModel::RainbowBlockBreakData>& pieces, float) {
            bursts += std::to_string(tile->X()) + ":";
            // The letters stand in the order of the values of BlockColors, so a change of that
            // enum has to be repeated here.
            for (auto& piece : pieces) bursts += "brgopy"[int(piece.blockModel->Color)];
            bursts += " ";
        });
    for (int x : {0, 3, 5})
        for (int i = 0; i < 3; i++) At(x, 1).Break(0, {});
    EXPECT_TRUE(board->LargeObstacles.MiniAmuletAction());
    // The board has five red pieces, which the two red amulets split into 3 and 2, and four blue
    // ones for the blue amulet alone. The amulet at 5 goes first although it was hit last.
    EXPECT_EQ(bursts, "5:rrr 0:rr 3:bbbb ");
    EXPECT_FALSE(At(0, 1).HasMiniAmulet());
    EXPECT_FALSE(board->LargeObstacles.MiniAmuletAction());
}

// Their pictures stay until they go off, which an animal that emerges there prevents.
TEST_F(AmuletTest, WhatWaitsToGoOffIsSeenNoLongerUnderAnAnimal) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    auto amulet = std::static_pointer_cast<MiniAmuletModel>(NewBlock("red_mini_amulet"));
    auto pie = std::static_pointer_cast<ColoredPieModel>(NewBlock("colored_pie_3"));
    At(2, 2).AddBlock(amulet);
    At(2, 1).AddBlock(pie);
    Begin();
    amulet->DestroyMiniAmuletEvent.Register(this, [&] { story += "amulet "; });
    pie->ExplodedEvent.Register(this, [&] { story += "pie "; });
    // The amulet takes three plain hits, the pie one for each of three different colours. Both are
    // then used up but still waiting, so the story is empty.
    for (int i = 0; i < 3; i++) {
        At(2, 2).Break(0, {});
        pie->BreakForColor(BlockColors(i), {}, 0);
    }
    EXPECT_EQ(story, "");
    auto hippo = std::static_pointer_cast<LargeObstacleModel>(NewBlock("hippo"));
    hippo->BoardPos = {2, 2};
    // Facing UP from (2, 2), the hippo covers (2, 1) as well, and so both the amulet and the pie.
    hippo->SetFacing(Direction::UP);
    board->LargeObstacles.AddLargeObstacleAt(2, 2, hippo, true);
    EXPECT_EQ(story, "amulet pie ");
    EXPECT_FALSE(board->LargeObstacles.MiniAmuletAction() || board->LargeObstacles.LargeAmuletActions());
}

// The board has no red piece, so the amulet has nothing to burst. It must still be gone before the
// board reports that it is at rest.
TEST_F(AmuletTest, TheTurnWaitsForASmallAmuletWithoutPieces) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    auto amulet = std::static_pointer_cast<MiniAmuletModel>(NewBlock("red_mini_amulet"));
    At(1, 1).AddBlock(amulet);
    Begin();
    std::string order;
    amulet->DestroyMiniAmuletEvent.Register(this, [&] { order += "gone "; });
    board->BalanceDoneEvent.Register(this, [&] { order += "at rest "; });
    for (int i = 0; i < 3; i++) At(1, 1).Break(0, {});
    board->StartBoard();
    Settle();
    EXPECT_EQ(order, "gone at rest ");
}

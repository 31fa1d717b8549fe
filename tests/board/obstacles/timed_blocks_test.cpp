/*
 * Checks mystery boxes: what comes out of them when they are matched or blown up, what they turn
 * into when their moves run out, and when they stop counting. Each test draws a board and gives it
 * loot pools with a single entry, so that the outcome is certain. The pools belong to the board
 * and have to be set again for each new one. Moves are then played until the board settles, or the
 * rules are called directly.
 */
#include "board/level/spawner_model.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/specials/rainbows.h"
#include "tests/support/play_test.h"

namespace {
class TimedBlocksTest : public PlayTest {
protected:
    // Boxes of one colour, of which a swap of the lowest two cells of the third column makes a match.
    void DrawBoxes(const char* reward) {
        // The last word is the row with y = 0, so the boxes fill the three gaps. Swapping (2, 0)
        // with (2, 1) lifts the third box into the row of the other two.
        board = DrawnBoard("ygypyg gpgyoy ..opgo yo.ypy");
        for (auto [x, y] : {std::pair(0, 1), {1, 1}, {2, 0}}) At(x, y).AddBlock(NewBlock("red_mystery_box"));
        board->Loot.HasLootPools = true;
        board->Loot.RewardPoolId = 0;
        board->Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock(reward), 1}})};
    }
};

// Nothing can break the rewards before the turn is over, but they match.
TEST_F(TimedBlocksTest, RewardsThatAreAlikeEndTheTurn) {
    for (int seed = 0; seed < 1000; seed++) {
        SCOPED_TRACE(seed);
        // Seeded before the board is drawn, so that a seed named in a failure gives the same run
        // again.
        engine::Random->Seed(std::uint64_t(seed));
        DrawBoxes("any");
        // Red is the only entry, so rewards that take their colour from these ratios are alike and
        // match each other.
        board->Spawners.ColorRatios =
            std::make_shared<ColorRatio>(std::initializer_list<ColorRatio::Entry>{{BlockColors::RED, 1.f}});
        Begin();
        int cascades = 0;
        board->CascadeFinishedEvent.Register(this, [&](int count) { cascades = count; });
        ASSERT_TRUE(board->Swap(2, 0, 2, 1));
        Settle();
        EXPECT_EQ(board->MyState(), BoardModel::BoardState::AWAITING_MOVE);
        EXPECT_FALSE(board->MatchExists());
        EXPECT_GT(cascades, 1) << "the rewards match, too";
        // A bound well above what is needed, which fails if the rewards keep setting off new
        // matches.
        EXPECT_LT(cascades, 30);
        // One failing seed is enough, as the others would mostly repeat its message.
        if (HasFailure()) return;
    }
}

// Two bombs go off together, and then once more.
TEST_F(TimedBlocksTest, WhatWasInABoxSurvivesTheMoveThatOpenedIt) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    board->Loot.HasLootPools = true;
    board->Loot.RewardPoolId = 0;
    board->Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock("any_x_breaker"), 1}})};
    for (int x : {2, 3}) At(x, 1).AddBlock(NewBlock("any_bomb_breaker"));
    // The box lies right above one of the bombs, so the first blast opens it and the second goes
    // off with the reward already there.
    At(2, 2).AddBlock(NewBlock("red_mystery_box"));
    Begin();
    ASSERT_TRUE(board->Swap(2, 1, 3, 1));
    Settle();
    EXPECT_EQ(board->Goals.NumSwappableTypeOnBoard(BlockTypes::MYSTERY_BOX), 0);
    EXPECT_EQ(board->Goals.NumSwappableTypeOnBoard(BlockTypes::X_BREAKER), 1);
    // Whatever kept the reward from breaking during the move must have ended with it. Each tile
    // needs a piece here, since none is checked for null.
    board->ForAllTiles([](TileModel& tile) { EXPECT_TRUE(tile.SwappableBlock()->Breakable()) << tile.ToString(); });
}

TEST_F(TimedBlocksTest, ABoxCountsTheMovesAndThenPunishes) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    board->Loot.HasLootPools = true;
    board->Loot.PenaltyPoolId = 0;
    board->Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock("rocks_2"), 1}})};
    auto box = std::static_pointer_cast<TimedBlockModel>(NewBlock("red_mystery_box"));
    // The first two moves tick, from 3 to 2 and from 2 to 1, and the third sets off the penalty
    // without a tick.
    box->StepsToTrigger = 3;
    At(0, 0).AddBlock(box);
    // A cage keeps moves away from it.
    At(0, 0).AddBlock(NewBlock("cage_3"));
    Begin();
    int ticks = 0;
    box->TimerTickEvent.Register(this, [&] { ticks++; });
    auto late = std::static_pointer_cast<TimedBlockModel>(NewBlock("red_mystery_box"));
    // This box is on no tile and is only announced as spawned. The local pointer keeps it alive
    // while the moves count it down.
    board->TimedBlocks.OnTimedBlockSpawned(late.get());
    auto uncovered = std::static_pointer_cast<TimedBlockModel>(NewBlock("red_mystery_box"));
    At(5, 0).AddBlock(uncovered);
    At(5, 0).AddBlock(NewBlock("cage_3"));
    for (int move = 0; move < 3; move++) {
        // Gives 10, 10 and 9 for the three rounds: the first move after the box came is left out,
        // the second takes one step off.
        EXPECT_EQ(late->StepsToTrigger, 10 - std::max(move - 1, 0)) << "the move that brought it doesn't count";
        EXPECT_EQ(uncovered->StepsToTrigger, late->StepsToTrigger) << "also when no spawner brought it";
        ASSERT_TRUE(Move(2));
    }
    EXPECT_EQ(ticks, 2);
    EXPECT_NE(At(0, 0).SwappableBlock(), box.get());
    EXPECT_TRUE(At(0, 0).HasRockBlock());
}

TEST_F(TimedBlocksTest, ABoxThatBecameARocketCountsNoLonger) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    At(0, 0).AddBlock(NewBlock("red_mystery_box"));
    Begin();
    ASSERT_EQ(board->TimedBlocks.OnBoard.size(), 1u);
    auto rocket = NewBlock("any_rocket"), rainbow = NewBlock("rainbow");
    // The board has no red pieces, so the box is the only one that the rainbow turns into a
    // rocket.
    rocket->ChangeColor(BlockColors::RED);
    board->Rainbows.BreakRainbow(&At(5, 3), rocket.get(), rainbow.get(), 0);
    EXPECT_EQ(At(0, 0).SwappableBlock()->Type(), BlockTypes::ROCKET);
    EXPECT_TRUE(board->TimedBlocks.OnBoard.empty());

    // What was in it stays there, though.
    board->Loot.HasLootPools = true;
    board->Loot.RewardPoolId = 0;
    board->Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock("any_x_breaker"), 1}})};
    // The same steps as before, but now there is a reward pool, and the reward takes the place of
    // the rocket.
    At(0, 0).AddBlock(NewBlock("red_mystery_box"));
    board->Rainbows.BreakRainbow(&At(5, 3), rocket.get(), rainbow.get(), 0);
    EXPECT_EQ(At(0, 0).SwappableBlock()->Type(), BlockTypes::X_BREAKER);
}
}

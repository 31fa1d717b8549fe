/*
 * Checks blocks that hide a piece, and pies that fill up by colour. A hider gives way on its last
 * hit, while a wildbox is put in the ExplodeQueue and opens when detonateExplodeQueue runs, so a
 * test can look at the tile in between. The fixture provides the board, a tile and reported, which
 * counts what has been broken. Reading Logged also empties it, so each comparison sees just the
 * messages since the last one.
 */
#include "board/model/dropdown_manager.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "tests/support/block_test.h"

class HidersTest : public BlockTest {};

TEST_F(HidersTest, AHiderHandsItsPieceOverWithItsLastLayer) {
    auto hider = std::static_pointer_cast<BlockHiderModel>(NewBlock("block_hider"));
    hider->HiddenBlock = NewBlock("red");
    BlockModel* uncovered = nullptr;
    hider->BlockUncoveredEvent.Register(this, [&](BlockModel* block, float) { uncovered = block; });
    tile.AddBlock(hider);
    // This hider has three layers. Two hits leave it in place, and the third puts the very piece
    // it held on the tile, not a copy.
    for (int i = 0; i < 2; i++) tile.Break(0, {});
    EXPECT_EQ(tile.SwappableBlock(), hider.get());
    tile.Break(0, {});
    EXPECT_EQ(tile.SwappableBlock(), hider->HiddenBlock.get());
    EXPECT_EQ(uncovered, hider->HiddenBlock.get());
}

TEST_F(HidersTest, ASpawnedHiderCoversAPieceOfItsPool) {
    // Puts a fresh hider on the tile, gives the board a single pool with one entry, so that the
    // draw is certain, and returns the type that was hidden. MATCH is also the answer when nothing
    // is hidden; the log tells the two apart.
    auto hide = [&](const char* name, int pool) {
        auto hider = std::static_pointer_cast<BlockHiderModel>(NewBlock("block_hider"));
        hider->BlockPoolId = pool;
        tile.AddBlock(hider);
        board->Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock(name), 1}})};
        hider->FinalizeSpawn(*LevelDefinition::DefaultColorRatios());
        return hider->HiddenBlock ? hider->HiddenBlock->Type() : BlockTypes::MATCH;
    };
    EXPECT_EQ(hide("any_bomb_breaker", 0), BlockTypes::BOMB_BREAKER);
    EXPECT_EQ(hide("any_bomb_breaker", -1), BlockTypes::MATCH);
    EXPECT_EQ(Logged(), "");
    // It keeps what can't match.
    EXPECT_EQ(hide("flan", 0), BlockTypes::FLAN);
    EXPECT_EQ(Logged(), "Block Hider unable to find anything to cover up!\n");
    // The one pool has index 0, so 3 names none. Unlike -1, which quietly does without a pool,
    // this is reported.
    EXPECT_EQ(hide("any_bomb_breaker", 3), BlockTypes::MATCH);
    EXPECT_EQ(Logged(), "Block Hider unable to find anything to cover up!\n");
}

TEST_F(HidersTest, AWildboxOpensInTheNextPassWhateverIsInIt) {
    auto hippo = NewBlock("hippo");
    for (bool trampled : {false, true}) {
        board->Spawners.WildboxMgr = std::make_shared<DropdownManager>();
        board->Spawners.WildboxMgr->OnBoard = 1;
        reported = 0;
        auto box = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox"));
        box->HiddenBlock = NewBlock("blue");
        // An ordinary hit needs the last layer to open the box. The animal opens it with three
        // layers left.
        box->Breaks = trampled ? 3 : 1;
        tile.AddBlock(box);
        tile.Break(0, {.source = trampled ? hippo.get() : nullptr});
        EXPECT_EQ(tile.SwappableBlock(), box.get());
        // The hit itself changes nothing on the tile. The box waits in the queue, where it must
        // stand once.
        EXPECT_EQ(board->ExplodeQueue, BlockQueue{box});
        board->detonateExplodeQueue(0);
        // An ordinary hit leaves the hidden piece on the tile, a trampling animal takes it away
        // with the box.
        EXPECT_EQ(tile.SwappableBlock() ? tile.SwappableBlock()->ToString() : "", trampled ? "" : "blue");
        EXPECT_EQ(reported, 1);
        EXPECT_EQ(board->Spawners.WildboxMgr->OnBoard, 0);
    }
}

TEST_F(HidersTest, TheHitThatOpensAChestSparesWhatWasInIt) {
    auto box = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox_1"));
    box->HiddenBlock = NewBlock("any_bomb_breaker");
    tile.AddBlock(box);
    // A line, and the bomb that it has set off.
    tile.Break(0, {});
    // The box is already waiting to open and takes this hit too. If it went through to the bomb,
    // the tile would be empty after the pass.
    tile.Break(0, {});
    board->detonateExplodeQueue(0);
    ASSERT_TRUE(tile.SwappableBlock());
    EXPECT_EQ(tile.SwappableBlock()->Type(), BlockTypes::BOMB_BREAKER);
}

TEST_F(HidersTest, InTheFeastAfterAWinAHitChestGoesInTheNextPass) {
    auto hippo = NewBlock("hippo");
    tile.AddBlock(NewBlock("red_wildbox_1"));
    tile.Break(0, {});
    // The first hit left the box on the tile to wait. This one clears it at once, without a call
    // of detonateExplodeQueue.
    tile.Break(0, {.source = hippo.get()});
    EXPECT_FALSE(tile.SwappableBlock());
}

// So that it comes down into the next area as it was.
TEST_F(HidersTest, ACopyHidesTheSame) {
    auto box = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox"));
    box->HiddenBlock = NewBlock("blue");
    auto copy = std::static_pointer_cast<WildboxModel>(box->Copy());
    ASSERT_TRUE(copy->HiddenBlock);
    EXPECT_EQ(copy->HiddenBlock->ToString(), "blue");
    // The hidden piece is copied as well. With a shared one, a change in one box would reach into
    // the other.
    EXPECT_NE(copy->HiddenBlock, box->HiddenBlock);
}

TEST_F(HidersTest, APieTakesEachColourOnce) {
    auto pie = std::make_shared<ColoredPieModel>(3);
    tile.AddBlock(pie);
    using enum BlockColors;
    // The second red finds its slice taken, so these three calls fill two slices. Green fills the
    // third, and just that call returns true. Purple comes too late and must not queue or report
    // the pie again.
    for (auto color : {RED, RED, BLUE}) EXPECT_FALSE(pie->BreakForColor(color, {1, 2}, 0));
    EXPECT_TRUE(pie->BreakForColor(GREEN, {1, 2}, 0));
    EXPECT_FALSE(pie->BreakForColor(PURPLE, {1, 2}, 0));
    EXPECT_EQ(board->LargeObstacles.BreakAllPieceQueue, BlockQueue{pie});
    EXPECT_EQ(reported, 1);
}

// Each slice has a colour, and two of these have none.
TEST_F(HidersTest, ColourlessSpecialPiecesFillNoSliceOfAPie) {
    auto pie = std::make_shared<ColoredPieModel>(3);
    tile.AddBlock(pie);
    for (int x : {2, 3}) board->GetTile(x, 1)->AddBlock(NewBlock("any_row_breaker"));
    // The swap is made as a player's move, for which the board has to be waiting.
    board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    ASSERT_TRUE(board->Swap(2, 1, 3, 1));
    board->FinishStep();
    // Shows that both pieces were used up. Otherwise a pie that nothing had touched would pass as
    // well.
    EXPECT_EQ(reported, 2) << "they have gone off";
    EXPECT_TRUE(pie->FilledColors.empty());
    EXPECT_EQ(pie->Breaks, 3);
}

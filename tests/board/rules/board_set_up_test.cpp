/*
 * Checks what a board holds when it has just been set up, before a move is made, whether it was
 * constructed directly, read from a level's JSON or made by CreateSimpleBoard. A new BoardModel
 * becomes the one that BoardUtil returns. The lists of pieces that act by themselves are read
 * after InitBoardInGame.
 */
#include "board/level/board_util.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/web_builders.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "tests/support/board_test.h"

namespace {

class BoardSetUpTest : public BoardTest {};

TEST_F(BoardSetUpTest, ANewBoardIsEmptyAndNotYetPlayable) {
    BoardModel board(7, 9);
    EXPECT_EQ(BoardUtil::BoardModel(), &board);
    EXPECT_EQ(board.MyState(), BoardModel::BoardState::REDUCING);
    EXPECT_EQ(board.TopState(), BoardModel::TopBoardState::LOADING);
    // Columns run from 0 to 6, so asking for 7 yields nothing instead of failing.
    EXPECT_FALSE(board.GetActiveTile(7, 0));
    // Row 8 is the top one of nine; the spawner sits there and not in the row below.
    EXPECT_TRUE(board.GetTile(6, 8)->HasSpawner());
    EXPECT_FALSE(board.GetTile(6, 7)->HasSpawner());

    board.AddBlockAt(5, 5, NewBlock("red"));
    board.AddBlockAt(1, 1, NewBlock("red"));
    // A blanket leaves the block in its cell but takes it out of the active ones.
    board.GetTile(1, 1)->SetBlanket(true);
    EXPECT_TRUE(board.GetSwappableBlock(1, 1) && !board.GetActiveSwappableBlock(1, 1));
    EXPECT_TRUE(board.GetActiveSwappableBlock(5, 5));
    // Row 5 is now outside. Its tile and block remain but are no longer active, and a block added
    // outside afterwards isn't taken at all.
    board.SetActiveBoardArea(0, 7, 0, 4);
    EXPECT_TRUE(board.GetTile(5, 5) && !board.GetActiveTile(5, 5) && !board.GetActiveSwappableBlock(5, 5));
    board.AddBlockAt(5, 6, NewBlock("red"));
    EXPECT_FALSE(board.GetSwappableBlock(5, 6));
}

TEST_F(BoardSetUpTest, FindsWhatActsByItself) {
    auto board = LevelDefinition::FromJson(LevelText("every_key"))->BoardModel;
    board->InitBoardInGame();
    EXPECT_EQ(board->Conveyors.ConveyorCycles.size(), 1u);
    EXPECT_EQ(board->Conveyors.ConveyorCycles.at(0)->ConveyorPieces.size(), 4u);
    EXPECT_EQ(board->TimedBlocks.OnBoard.size(), 1u);
    EXPECT_TRUE(board->TimedBlocks.OnBoard.at(0)->TimerActive);
    EXPECT_EQ(board->WebBuilders.OnBoard.size(), 1u);
    EXPECT_EQ(board->Generators.OnBoard.size(), 1u);
    EXPECT_EQ(board->CoverCannons.OnBoard.size(), 1u);
    EXPECT_EQ(board->Vines.OnBoard.size(), 1u);
    EXPECT_EQ(board->Popsicles.OnBoard.size(), 1u);
    EXPECT_EQ(board->Gateways.OnBoard.at(0)->PowerupSpawns, board->Loot.LootPools[1]);
    // Each gateway begins with a piece of its pool.
    EXPECT_TRUE(board->GetTile(6, 2)->SwappableBlock());
    EXPECT_EQ(board->Spawners.SpawnersOnBoard.size(), 8u);
}

TEST_F(BoardSetUpTest, ABoardSetUpTwiceCountsASpawnedTimerOnce) {
    BoardModel board(1, 1);
    board.InitAfterJsonParse();
    board.InitBoardInGame();
    board.RegisterForEvents();
    // The event is given a bare pointer, so this has to stay alive until the list has been read.
    auto box = std::make_shared<MysteryBoxModel>();
    board.GetTile(0, 0)->GetActiveSpawner()->TimedBlockSpawnedEvent.Invoke(box.get());
    // Two entries would mean that setting up twice had left two listeners on the spawner.
    EXPECT_EQ(board.TimedBlocks.OnBoard.size(), 1u);
}

TEST_F(BoardSetUpTest, SimpleBoardsWaitForAMoveWithoutAMatch) {
    auto board = BoardModel::CreateSimpleBoard(3);
    EXPECT_EQ(board->MyState(), BoardModel::BoardState::AWAITING_MOVE);
    EXPECT_EQ(board->GetSwappableBlock(1, 1)->Color, BlockColors::RED);
    // Cells one above the other differ in colour, in keeping with a board that has no match.
    EXPECT_EQ(board->GetSwappableBlock(1, 0)->Color, BlockColors::BLUE);
    EXPECT_EQ(board->Spawners.GetActiveSpawners().size(), 3u);
    EXPECT_FALSE(board->MatchExists());
}
}

/*
 * Checks how the static helpers of BoardUtil find the current game, board and scene root, and when
 * the steps they schedule end. The current game is shared state, so the test that sets it also
 * takes it back. Boards need no such call: building one is enough to make it current.
 */
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "tests/support/board_test.h"

class BoardUtilTest : public BoardTest {};

// Play runs at 1.5, and at 2.5 if the game is fast or the board is in GAMEOVER. Gravity grows with
// it: 0.65 * 1.5 = 0.975.
TEST_F(BoardUtilTest, TheBoardsSpeed) {
    struct Game : IBoardGame {
        bool fast = false;
        bool FastGameplay() const override { return fast; }
    };
    auto game = std::make_shared<Game>();
    IBoardGame::Set(game);
    BoardModel board(3, 3);
    EXPECT_EQ(BoardUtil::GetGameBoardSpeed(), 1.5f);
    EXPECT_FLOAT_EQ(BoardUtil::GetGravity(), 0.65f * 1.5f);
    game->fast = true;
    EXPECT_EQ(BoardUtil::GetGameBoardSpeed(), 2.5f);
    game->fast = false;
    board.SetTopState(BoardModel::TopBoardState::GAMEOVER);
    EXPECT_EQ(BoardUtil::GetGameBoardSpeed(), 2.5f);
    IBoardGame::Set(nullptr);
}

TEST_F(BoardUtilTest, TheStepsOfABoardFindTheirRoot) {
    BoardModel first(3, 3);
    auto temporary = BoardUtil::BoardRoot();
    EXPECT_EQ(temporary->Name(), "BoardRoot_Temp");
    BoardModel second(3, 3);
    // The root made for want of one is used again, until a later board finds a real BoardRoot.
    EXPECT_EQ(BoardUtil::BoardRoot(), temporary);
    auto root = SceneObject::Make("BoardRoot");
    BoardModel third(3, 3);
    EXPECT_EQ(BoardUtil::BoardRoot(), root);
    EXPECT_EQ(BoardUtil::BoardModel(), &third);
}

// The next level would meet hints of the last one.
TEST_F(BoardUtilTest, TheStepsOfABoardEndWithIt) {
    int steps = 0;
    auto gone = std::make_shared<BoardModel>(3, 3), board = std::make_shared<BoardModel>(3, 3);
    for (auto& each : {gone, board}) BoardUtil::After(*each, 1, [&] { steps++; });
    // One of the two steps goes with its board; the other must end with the scene root.
    gone = nullptr;
    EXPECT_EQ(engine::Schedule->Live(), 1);
    engine::DestroyNow(BoardUtil::BoardRoot());
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(steps, 0) << "nor does it go on without its scene";
}

TEST_F(BoardUtilTest, ALevelInPlayKeepsItsBoard) {
    auto level = LevelDefinition::EditorDefaultLevel();
    InGameModel session;
    session.InitFromBoardModel(level->BoardModel, level);
    auto copy = level->BoardModel->Copy();
    // The copy is newer, yet the board of the session counts.
    EXPECT_EQ(BoardUtil::BoardModel(), level->BoardModel.get());
    EXPECT_EQ(BoardUtil::InGameModel(), &session);
    session.InitFromNewBoard(copy);
    EXPECT_EQ(BoardUtil::BoardModel(), copy.get());
    EXPECT_EQ(BoardUtil::InGameModel(), &session);
}

TEST_F(BoardUtilTest, CellsAreWalkedRowByRowWhileTheAreaChanges) {
    BoardModel board(4, 4);
    // The ends are exclusive: x is 1 and 2, y is 1 to 3. Lowering ActiveMaxY during row 2 drops
    // row 3, so the walk must read it anew.
    board.SetActiveBoardArea(1, 3, 1, 4);
    std::string cells;
    BoardUtil::ForAllActive([&](int x, int y) {
        cells += std::to_string(x) + std::to_string(y) + " ";
        if (y == 2) board.ActiveMaxY = 3;
    });
    EXPECT_EQ(cells, "11 21 12 22 ");
}

/*
 * Puts blankets on the board by hand and breaks pieces on the cell (4, 4), away from them, to see
 * when the fixture's tile is uncovered.
 */
#include "board/obstacles/blankets.h"
#include "tests/support/block_test.h"

class BlanketsTest : public BlockTest {};

TEST_F(BlanketsTest, ABlanketLiftsWhenItsGoalBrokeAnywhere) {
    auto blanket = std::make_shared<BlanketModel>(
        *board, 1, 1, 2, 2, Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::MATCH, .Value = 2});
    board->Blankets.OnBoard.push_back(blanket);
    auto breakOne = [&](const char* name) {
        board->GetTile(4, 4)->AddBlock(NewBlock(name));
        board->GetTile(4, 4)->Break(0, {});
        return tile.GetBlanket();
    };
    // The goal asks for two blue pieces, so the first blue and the green leave the tile covered.
    EXPECT_TRUE(breakOne("blue"));
    EXPECT_TRUE(breakOne("green"));
    EXPECT_FALSE(breakOne("blue"));
    EXPECT_TRUE(blanket->IsComplete());
}

TEST_F(BlanketsTest, WhereTwoOverlapTheCellsStayCoveredUntilBothHaveLifted) {
    for (int x : {1, 2})
        board->Blankets.OnBoard.push_back(std::make_shared<BlanketModel>(
            *board, x, 1, 2, 2, Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::MATCH, .Value = 1}));
    // One blue piece serves one blanket at a time. The first lifts the blanket at x 1 and frees
    // (1, 1), while the tile stays under the other until the second blue breaks.
    for (bool isCovered : {true, false}) {
        board->GetTile(4, 4)->AddBlock(NewBlock("blue"));
        board->GetTile(4, 4)->Break(0, {});
        EXPECT_FALSE(board->GetTile(1, 1)->GetBlanket());
        EXPECT_EQ(tile.GetBlanket(), isCovered);
    }
}

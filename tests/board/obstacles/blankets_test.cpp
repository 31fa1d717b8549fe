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
    EXPECT_TRUE(breakOne("blue"));
    EXPECT_TRUE(breakOne("green"));
    EXPECT_FALSE(breakOne("blue"));
    EXPECT_TRUE(blanket->IsComplete());
}

/*
 * Fills a 32 by 32 board in the level editor and allows at most 40 draw calls for showing it.
 */
#include "tests/support/shown_screen.h"
#include "tests/tools/editors/editor_test.h"

namespace {

TEST_F(EditorTest, TheLargestBoardIsDrawnInFewCalls) {
    ShownScreen screen;
    Open();
    auto level = LevelDefinition::EditorDefaultLevel();
    level->BoardModel = std::make_shared<BoardModel>(32, 32);
    level->BoardModel->FillBoardWithAnyMatchObjects();
    Editing->NewBoard(level);
    EXPECT_LE(ShownScreen::Watch("level editor").drawCalls, 40);
}
}

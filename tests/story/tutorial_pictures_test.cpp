/*
 * Plays the opening tutorial of level mt_1 and takes a picture of each panel two seconds after it
 * opens, making the swap a panel asks for to bring up the next one.
 */
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/screens_test.h"

namespace {
class TutorialPicturesTest : public ScreensTest {};

// Nothing lies over the cells that shall be touched.
TEST_F(TutorialPicturesTest, TheFirstMovesAreSeen) {
    ReachWorld();
    LocalConfig::instance()->SkipFTUE = false;
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_1", 1, LevelLocation::MAIN);
    GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    struct {
        const char* panel;
        Vector2Int from, to;
    } steps[] = {
        {"first_lightbox_1", {4, 4}, {4, 5}}, {"first_lightbox_2", {6, 1}, {6, 2}}, {"basic_match_moves", {}, {}}};
    for (auto [panel, from, to] : steps) {
        ASSERT_TRUE(engine::RunUntil([panel] { return IsOpen(panel); }, 20));
        engine::RunSeconds(2);
        Take(panel);
        // The last entry leaves both cells at {}, so they compare equal and its picture ends the
        // run without a swap.
        if (from != to) BoardUtil::BoardModel()->Swap(from.x, from.y, to.x, to.y);
    }
}
}

/*
 * Presses Play in the menu for completed levels and checks that it leads to the next level's menu
 * when there is one.
 */
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "tests/support/screens_test.h"

namespace {

using CompleteMoreTest = ScreensTest;

TEST_F(CompleteMoreTest, OffersTheNextLevelWhileThereIsOne) {
    ReachWorld();
    engine::RunSeconds(2);
    // The case without a next level runs first, because the other one leaves the pregame menu
    // open.
    for (bool isThere : {false, true}) {
        PlayerState::SetMaxLevelCompleted(isThere ? 3 : GameConfig::MaxPlayableLevel());
        MenuManager->PushMenu(GameConst::Menu_CompleteMoreMenu, true);
        engine::RunSeconds(0.7f);
        if (isThere) Take("complete_more");
        Press(GameConst::Menu_CompleteMoreMenu, "Play");
        engine::RunSeconds(2);
        EXPECT_FALSE(IsOpen(GameConst::Menu_CompleteMoreMenu));
        EXPECT_EQ(IsOpen(GameConst::Menu_PregameMenu), isThere);
    }
}
}

#include "tests/support/screens_test.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"

namespace {

TEST_F(ScreensTest, BoostersAndTheirStore) {
    ReachWorld();
    engine::RunSeconds(1);
    PlayerState::SetMaxLevelCompleted(8);
    Press(GameConst::Menu_StatusBanner, "Play");
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Rainbow");
    Press(GameConst::Menu_PregameMenu, "Butterfly");
    engine::RunSeconds(1);
    Take("boosters");
    while (InventoryManager::GetPregameBoosters(PregameItemType::BombSpawnBooster))
        InventoryManager::ConsumePregameBooster(PregameItemType::BombSpawnBooster);
    engine::RunSeconds(2);
    Press(GameConst::Menu_PregameMenu, "Bomb");
    engine::RunSeconds(1);
    Take("store");
    MenuManager->PushMenu(GameConst::Menu_OutOfCoinsMenu);
    engine::RunSeconds(1);
    Take("no_coins");
}

TEST_F(ScreensTest, FromHomeToTheNextLevel) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    engine::RunSeconds(3);
    Take("title");
    Press(GameConst::Menu_MainMenu, "Play");
    ASSERT_TRUE(Reach(GameState::WORLD));
    engine::RunSeconds(1);
    Take("home");
    Press(GameConst::Menu_StatusBanner, "Play");
    engine::RunFrames(1);
    Film("pregame", 12, 0.05f);
    engine::RunSeconds(1);
    Take("pregame");
    Press(GameConst::Menu_PregameMenu, "Play");
    Film("leaves", 24, 0.1f);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_GoalsBanner); }, 10));
    Film("banner", 12, 0.15f);
    ASSERT_TRUE(engine::RunUntil([] { return bool(BoardUtil::InGameModel()); }, 10));
    engine::RunSeconds(4);
    Take("level");
    GameManager->PostGameInfo.MovesRemaining = 5;
    GameManager->OnGameFinished(RoundResultType::win, 1000, 5, 0, true);
    engine::RunSeconds(3);
    Take("win");
    Film("win_end", 24, 0.1f);
    engine::RunSeconds(1);
    Take("next");
}
}

#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "tests/support/film_strip.h"
#include "tests/support/game_test.h"

namespace {

// The screens around a level as players see them. The pictures lie in the folder for temporary files.
class ScreensTest : public GameTest {
protected:
    ScreensTest() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 160;
        engine::Device->ScreenHeight = 90;
        engine::Window->Open("Test");
    }
    // What nobody looks at is drawn fast.
    static void Small() { engine::Screen->SetSize(160, 90); }

    // A picture of the present screen, on both shapes of phones.
    static void Take(const std::string& name) {
        for (auto [width, height] : {std::pair(1280, 720), std::pair(2340, 1080)}) {
            engine::Screen->SetSize(width, height);
            engine::RunFrames(2);
            EXPECT_TRUE(engine::SaveScreenshot(testing::TempDir() + name + "_" + std::to_string(width) + ".png"));
        }
        Small();
    }
    static void Film(const std::string& name, int frames, float apart) {
        engine::Screen->SetSize(480, 270);
        engine::RunFrames(1);
        EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + name + ".png", {0, 0, 480, 270}, frames, apart, 6));
        Small();
    }
};

TEST_F(ScreensTest, FromHomeToTheNextLevel) {
    ReachWorld();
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

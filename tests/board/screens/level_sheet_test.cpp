/*
 * Loads the main levels one after another, photographs each board and its further areas once it
 * can be played, and writes the pictures as sheets.
 */
#include "app/config/level_config.h"
#include "app/game/current_level.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/in_game_root.h"
#include "board/view/board_startup_manager.h"
#include "tests/support/screens_test.h"

namespace {
using LevelSheetTest = ScreensTest;

// The boards of the main levels before the first move, twenty levels on a sheet, with each of their areas.
TEST_F(LevelSheetTest, EveryBoardAsItBegins) {
    engine::Time->SetStepped(true);
    constexpr int rowsOfFive = 4;
    // The first number without a file ends the whole run, so levels after a gap would not be
    // shown.
    auto exists = [](int number) {
        return engine::Files->Exists(engine::Files->Content() + "/JsonCompressed/" +
                                     LevelConfig::LevelNameFromNum(number) + ".json");
    };
    // Sheets begin at levels 1, 21, 41 and so on; the last may hold fewer.
    for (int first = 1; exists(first); first += 5 * rowsOfFive) {
        engine::Screen->SetSize(640, 360);
        // The word class is needed because the fixture's Film function hides the type of that
        // name.
        class Film sheet({170, 14, 340, 340});
        for (int number = first; number < first + 5 * rowsOfFive && exists(number); number++) {
            auto name = LevelConfig::LevelNameFromNum(number);
            // Seeding again for each level keeps its board independent of those loaded before.
            engine::Random->Seed(1);
            GameManager->CurrentLevel = std::make_shared<CurrentLevel>(name, number, LevelLocation::MAIN);
            InGameRoot::SetCurrentLevelSelection(std::make_shared<ResourceLevel>(name));
            ASSERT_TRUE(engine::LoadScene("Board"));
            // Until then the state is that of the level before.
            engine::RunFrames(2);
            ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30)) << name;
            EXPECT_TRUE(sheet.ShootAs(std::to_string(number)));
            auto level = BoardUtil::InGameModel();
            // The first area is already on the sheet, so counting begins at 2. With three areas,
            // level 7 gives "7", "7, 2" and "7, 3". The wait lets the board finish its shift
            // before the picture.
            for (int area = 2; area <= level->TotalFocalPoints; area++) {
                level->InitNextFocalPoint();
                engine::RunSeconds(InGameModel::SHIFT_BOARD_TIME);
                EXPECT_TRUE(sheet.ShootAs(std::to_string(number) + ", " + std::to_string(area)));
            }
        }
        EXPECT_TRUE(sheet.Write(testing::TempDir() + "levels_" + std::to_string(first) + ".png", 5));
    }
}
}

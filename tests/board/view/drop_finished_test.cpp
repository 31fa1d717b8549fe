/*
 * Enters a level from the world, plays hinted moves on it and checks when the panel named in the
 * fixture opens. A request made on a board that is then left must not carry over to the next one,
 * repeated requests lead to one panel, and a dismissed panel stays away. Each move waits for the
 * board to rest, which the next one relies on.
 */
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "board/view/obstacles/ftue_drop_finished.h"
#include "services/service_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/game_test.h"

namespace {
class DropFinishedTest : public GameTest {
protected:
    static constexpr auto panel = "drop_ftue_finish";
    static void EnterLevel() {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_2", 2, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        auto isReady = [] {
            // The model is tested first, since Board() dereferences it.
            return BoardUtil::BoardModel() && BoardStartupManager::GetState() == BoardStartupState::PLAY_BOARD &&
                   Board().IsAtRest();
        };
        ASSERT_TRUE(engine::RunUntil(isReady, 30));
    }
    static BoardModel& Board() { return *BoardUtil::BoardModel(); }
    static void Move() {
        // RollHint comes first because the next line dereferences the active hint.
        Board().RollHint();
        auto move = *Board().ActiveHint();
        EXPECT_TRUE(Board().Swap(move.SourceX, move.SourceY, move.DestinationX, move.DestinationY));
        EXPECT_TRUE(engine::RunUntil([] { return Board().IsAtRest(); }, 20));
        engine::RunFrames(2);
    }
};

TEST_F(DropFinishedTest, ItIsToldOnceAsSoonAsABoardRests) {
    ReachWorld();
    EnterLevel();
    LocalConfig::instance()->SkipFTUE = false;
    // The player leaves before the board rests.
    FTUEDropFinished::PlayIfReady();
    ServiceManager::LevelFlow().OnQuit();
    ASSERT_TRUE(Reach(GameState::WORLD, 20));
    // Switched on for the way into the level and off again before the move, so the panel is judged
    // with it off.
    LocalConfig::instance()->SkipFTUE = true;
    EnterLevel();
    LocalConfig::instance()->SkipFTUE = false;
    Move();
    EXPECT_FALSE(IsOpen(panel));
    FTUEDropFinished::PlayIfReady();
    FTUEDropFinished::PlayIfReady();
    Move();
    ASSERT_TRUE(IsOpen(panel));
    engine::RunSeconds(2);
    Press(panel, "ContinueButton");
    EXPECT_FALSE(IsOpen(panel));
    FTUEDropFinished::PlayIfReady();
    Move();
    EXPECT_FALSE(IsOpen(panel));
}
}

/*
 * Plays a level in the running game instead of on a bare board, to check what an idle board costs
 * in allocations and draw calls, and how the tokens for extra moves travel to the counter in the
 * menu. Both tests go through Enter(), which pushes the board state, waits until the board is
 * playable and then fills in the board field, so that field must not be used before the call.
 */
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_startup_manager.h"
#include "board/view/obstacles/cloud_views.h"
#include "effects/particle_manager.h"
#include "engine/base/work.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"

namespace {

// The level with nearly all obstacles, with the menu around its board.
class ObstacleLevelsTest : public GameTest {
protected:
    void Enter() {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(17);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("ob_18", 18, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
        board = BoardUtil::InGameModel()->MyBoardModel.get();
    }
    engine::Ref<BoardModel> board;
};

TEST_F(ObstacleLevelsTest, AtRestTheyCostLittle) {
    // SDL reads this variable when video starts, so it has to be set before the window opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Device->ScreenWidth = 160;
    engine::Device->ScreenHeight = 90;
    engine::Window->Open("Test");
    Enter();
    board->DisableHintSystem();
    engine::RunSeconds(4);
    engine::FinishWorkers();
    engine::RunFrames(40);
    EXPECT_FALSE(engine::FindComponents<CloudView>().empty());
    auto before = allocations::Count();
    engine::RunFrames(60);
    // Fewer than 10 in 60 frames is less than one in six frames; the 40 frames before the first
    // count keep late loading out of it.
    EXPECT_LT(allocations::Count() - before, 10) << "clouds circle and pets move, but nothing is made";
    // Another size needs other pictures.
    engine::Screen->SetSize(1280, 720);
    engine::RunFrames(3);
    engine::FinishWorkers();
    engine::RunFrames(3);
    EXPECT_LT(engine::LastDraw().drawCalls, 40);
}

TEST_F(ObstacleLevelsTest, MovesFlyToTheirCounter) {
    Enter();
    auto counter = InGameMenuController::instance()->GetMovesCounter();
    auto tokens = [] { return engine::FindObjects("plus2(Clone)", Hidden::Include); };
    for (bool particles : {true, false}) {
        SCOPED_TRACE(particles ? "with effects" : "without effects");
        ParticleManager::SetAllowParticles(particles);
        auto pooled = tokens().size();
        // With a delay of 0.2 s the token exists at 0.25 s, is close to the counter at 1.07 s and
        // has gone at 1.12 s.
        board->PlusMovesBreakEvent.Invoke(board->GetTile(4, 4), 0.2f, 2);
        engine::RunSeconds(0.25f);
        ASSERT_EQ(tokens().size(), pooled + 1);
        auto token = tokens().back();
        engine::RunSeconds(0.82f);
        ASSERT_TRUE(token);
        EXPECT_LT(Length(Vector3(token->Position().XY() - counter->Position().XY())), 1.5f);
        engine::RunSeconds(0.05f);
        EXPECT_FALSE(token && token->ActiveInTree());
        EXPECT_EQ(tokens().size(), pooled) << "nothing stays behind";
    }
    ParticleManager::SetAllowParticles(true);
}
}

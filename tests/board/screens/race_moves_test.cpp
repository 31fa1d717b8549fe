#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/hud/moves_view.h"
#include "engine/render/text/label.h"
#include "tests/support/screens_test.h"

namespace {

// In place of the moves a race shows the hare, and how many are left until it runs. It loses a Z with each, and is awake
// before the last.
struct RaceMovesTest : ScreensTest {
    // Its Zs, or "!" when it is awake, and the number.
    static std::string Hare() {
        auto view = engine::FindComponent<MovesView>();
        std::string shown;
        for (auto& part : view->MyRaceMovesUI->Children())
            if (part->Active()) shown += part->Name() == "Ready" ? "!" : part->Name()[0] == 'Z' ? "Z" : "";
        return shown + view->MyRaceMovesUI->Child("Count")->Find<engine::Label>()->Text();
    }
};

TEST_F(RaceMovesTest, TheHareSleepsUntilItRuns) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(14);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    engine::RunSeconds(8);
    auto& walkers = BoardUtil::BoardModel()->Walkers;
    ASSERT_TRUE(walkers.RivalModeActive);
    walkers.SetRivalMovePattern("0001");
    walkers.TurnEnded();
    for (auto expected : {"ZZZ4", "ZZ3", "Z2", "!1"}) {
        EXPECT_EQ(Hare(), expected);
        Take(std::string("Hare") + std::to_string(std::string(expected).size()));
        walkers.NotifyRivalOfSwap();
        EXPECT_EQ(Hare(), expected) << "the move hasn't ended";
        walkers.TurnEnded();
    }
}
}

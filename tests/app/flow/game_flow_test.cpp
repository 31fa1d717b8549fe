#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "tests/support/game_test.h"

namespace {

class GameFlowTest : public GameTest {
protected:
    // Plays the level that comes next, by itself, and answers whether it was won. Afterwards the player is in the world.
    bool PlayLevel() {
        Press(GameConst::Menu_StatusBanner, "Play");
        EXPECT_TRUE(Reach(GameState::BOARD, 5));
        auto hasEnded = [] { return IsOpen(GameConst::Menu_PostgameMenu) || IsOpen(GameConst::Menu_PregameMenu); };
        EXPECT_TRUE(engine::RunUntil(hasEnded, 900));
        bool isWon = IsOpen(GameConst::Menu_PostgameMenu);
        if (isWon)
            Press(GameConst::Menu_PostgameMenu, "Continue");
        else
            Press(GameConst::Menu_PregameMenu, "Close");
        EXPECT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
        return isWon;
    }
};

// Which states the game goes through.
struct States : engine::Owner {
    States() { GlobalEvent->GameStateChanged.Register(this, &States::Hear); }
    void Hear() { seen.push_back(GameManager->State()); }
    std::vector<GameState> seen;
};

TEST_F(GameFlowTest, FromTheTitleThroughLevelsToTheNextOne) {
    EXPECT_EQ(GameManager->State(), GameState::LIMBO);
    GameManager->SetState(GameState::WORLD);
    EXPECT_EQ(GameManager->State(), GameState::LIMBO);

    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    EXPECT_EQ(GameManager->State(), GameState::TITLE);
    States states;
    Press(GameConst::Menu_MainMenu, "Play");
    ASSERT_TRUE(Reach(GameState::WORLD));
    EXPECT_FALSE(engine::FindObject("TitleScreen"));
    engine::RunSeconds(1);

    // Who loses is asked to try again, and comes back to the same level.
    int rounds = 0;
    while (rounds < 20 && PlayerState::MaxLevelCompleted() < 2) {
        int before = PlayerState::MaxLevelCompleted();
        bool isWon = PlayLevel();
        EXPECT_EQ(PlayerState::MaxLevelCompleted(), before + int(isWon));
        rounds++;
    }
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 2);
    EXPECT_FALSE(engine::FindObject("BoardRoot"));
    std::vector<GameState> expected{GameState::WORLD};
    for (int round = 0; round < rounds; round++) expected.insert(expected.end(), {GameState::BOARD, GameState::WORLD});
    EXPECT_EQ(states.seen, expected);
}
}

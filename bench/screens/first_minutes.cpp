/*
 * Plays through level after level for ten minutes of game time and prints the twenty longest
 * frames with the place where each came. Until drives the engine: its step records a frame through
 * Note, presses away any dialog box and only then asks the condition. The test body strings such
 * waits together, from menu to board to postgame menu to world, and whatever it does between two
 * waits stays out of the measured time.
 */
#include "app/game/level_flow.h"
#include "app/player/player_state.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame_menu_controller.h"
#include "services/service_manager.h"
#include "tests/support/game_test.h"
#include "tests/support/shown_screen.h"
#include "ui/transition_manager.h"

namespace {

// A new player's first ten minutes, from the title through the film and from level to level: the longest frames, and where
// they came.
class FirstMinutes : public GameTest {
protected:
    struct Frame {
        double length;
        int number;
        std::string place;
    };

    // Takes the time first and starts the clock again last, so neither looking up the place nor
    // waiting for the workers counts towards a frame.
    void Note() {
        double now = ShownScreen::Clock();
        auto menu = MenuManager->TopActiveMenu();
        frames.push_back({now - _begin, int(frames.size()),
                          GameManager->GetWorldStateName() + " " + std::string(menu ? menu->Name() : "")});
        // Workers have the time of a frame, which is far shorter here.
        engine::FinishWorkers();
        _begin = ShownScreen::Clock();
    }
    // Starts the clock anew, since the time since the last wait belongs to no frame. Note comes
    // before the condition, so the frame that fulfils it is recorded too.
    bool Until(const std::function<bool()>& condition, float seconds) {
        _begin = ShownScreen::Clock();
        auto step = [&] {
            Note();
            if (auto box = ZkDialogBox::Find()) box->ContinuePressed();
            LeavesAnimals();
            return condition();
        };
        return engine::RunUntil(step, seconds);
    }
    void Wait(float seconds) {
        double end = engine::Time->GameTime() + seconds;
        // The limit lies a second past the end, so that the condition ends the wait and not the
        // limit.
        Until([=] { return engine::Time->GameTime() >= end; }, seconds + 1);
    }

    ShownScreen screen;
    std::vector<Frame> frames;

private:
    double _begin = 0;
};

TEST_F(FirstMinutes, LongestFrames) {
    Launch();
    ASSERT_TRUE(Until([] { return IsOpen(GameConst::Menu_MainMenu); }, 60));
    Wait(3);
    Press(GameConst::Menu_MainMenu, "Play");
    // The time is asked only between levels, so one begun at 599 seconds is still played to its
    // end. The count must keep step with the player's own level number, or isInLevel never comes
    // true.
    for (int level = 1; engine::Time->GameTime() < 600; level++) {
        auto isInLevel = [=] {
            return GameManager->State() == GameState::BOARD && GameManager->GetCurrentLevelNumber() == level &&
                   engine::FindComponent<InGameView>();
        };
        ASSERT_TRUE(Until(isInLevel, 90)) << level;
        Wait(20);
        // Ends the level as won without a single move, so the frames show the board at rest and
        // its start and end, not play.
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 0, -1, true);
        ASSERT_TRUE(Until([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 10));
        Wait(3);
        engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed();
        // The HUD, waiting actions and transitions must all have settled before the next level is
        // started.
        auto hasWorld = [] {
            return GameManager->HUDState() == HUDState::ALL && !GameManager->HasAction() &&
                   !TransitionManager::HasTransition();
        };
        ASSERT_TRUE(Until(hasWorld, 60)) << level;
        Wait(5);
        PlayNextLevel();
    }
    std::printf("%zu frames up to level %d\n", frames.size(), PlayerState::MaxLevelCompleted());
    // From here on the index says nothing about when a frame came; only its number does.
    std::ranges::sort(frames, std::greater(), &Frame::length);
    for (int i = 0; i < 20; i++)
        std::printf("%5.1f ms, frame %5d, %s\n", frames[std::size_t(i)].length, frames[std::size_t(i)].number,
                    frames[std::size_t(i)].place.c_str());
}
}

#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "board/level/in_game_model.h"
#include "tests/support/mouse_test.h"
#include "tests/support/rounds.h"
#include "ui/transition_manager.h"
#include <deque>

namespace {

// Players who press whatever shows, drag, skip and wait as it comes, each by a seed of its own. Now and then the phone
// ends the game. None of them gets stuck on the way from the title to the fifth level. PLAYERS says how many there are,
// FIRST_PLAYER which is the first, and MINUTES how long each plays at least, by the game's clock:
//     PLAYERS=200 MINUTES=60 build/tests/flow_tests --gtest_filter='AnyPlayerTest.*'
class AnyPlayerTest : public MouseTest {
protected:
    void Begin(int seed) {
        _chance.Seed(std::uint64_t(seed));
        _done.clear();
        StartGame();
    }
    void StartGame() {
        engine::Random->Seed(_chance.Bits());
        engine::Chance->Seed(_chance.Bits());
        Launch();
        // They meet all that new players meet.
        LocalConfig::instance()->SkipFTUE = false;
        GameConfig::instance().CalendarConfig->Enabled = true;
    }

    // Whether the player came there, and played for so long, without standing still for long.
    bool ReachLevel(int level, double seconds) {
        constexpr double patience = 300, underLeaves = 20, withoutButtons = 20, goesWell = 60;
        double progress = engine::Time->GameTime(), open = progress, led = progress;
        int won = PlayerState::MaxLevelCompleted(), moves = 0;
        while (!IsAwaitingMove() || GameManager->GetCurrentLevelNumber() < level || engine::Time->GameTime() < seconds) {
            // Whoever is stuck doesn't get out this way.
            if (_chance.Share() < 0.01f && engine::Time->GameTime() - progress < goesWell) {
                // The clock begins anew as well.
                progress -= engine::Time->GameTime();
                seconds -= engine::Time->GameTime();
                open = led = 0;
                _done = {"killed"};
                BeginAnew();
                StartGame();
            }
            Act();
            engine::RunSeconds(_chance.Share() < 0.4f ? 0.05f : _chance.Range(0.1f, 1.5f));
            double now = engine::Time->GameTime();
            // This level and later ones take their time, but a move can be made, and the world be reached.
            bool isLate = won + 1 >= level;
            auto* game = isLate ? BoardUtil::InGameModel() : nullptr;
            int made = game ? game->MyMovesModel->MovesMade() : isLate ? -1 : 0;
            if (std::exchange(won, PlayerState::MaxLevelCompleted()) != won || std::exchange(moves, made) != made)
                progress = now;
            auto* transition = TransitionManager::GetTransitionInfo();
            if (!transition || !transition->isCovered) open = now;
            if (!ServiceManager::WorldTouch().IsWorldIdle() || !ButtonsInReach().empty()) led = now;
            if (now - progress > patience || now - open > underLeaves || now - led > withoutButtons) return false;
        }
        return true;
    }

    std::string Scene() const {
        std::string text = MouseTest::Scene() + "done:";
        for (auto& step : _done) text += " " + step;
        return text + "\n";
    }

private:
    void Do(const std::string& name, const std::string& step) {
        constexpr std::size_t remembered = 25;
        _done.push_back(name + " (" + std::to_string(int(engine::Time->GameTime())) + ")");
        if (_done.size() > remembered) _done.pop_front();
        engine::Input->Play(step);
    }

    void Act() {
        float mood = _chance.Share();
        if (mood < 0.7f && ShownSwap()) return Do("as shown", DragOf(*ShownSwap()));
        if (mood < 0.7f && IsAwaitingMove()) return Move();
        auto buttons = ButtonsInReach();
        // Some lessons ask for one.
        auto coins = buttons.empty() && mood < 0.9f ? CoinsInReach() : std::vector<Vector2>();
        if (!coins.empty()) return Do("coin", "click " + Text(coins[0]));
        if (buttons.empty() || mood > 0.9f)
            return Do("anywhere",
                      "click " + std::to_string(_chance.Range(0, 1280)) + " " + std::to_string(_chance.Range(0, 720)));
        auto& button = Choose(buttons);
        Do(button.Object().Name(), "click " + Text(PlaceOf(button)));
    }

    // Most people want to go on.
    engine::Control& Choose(const std::vector<Ref<engine::Control>>& buttons) {
        constexpr std::string_view leadOn[] = {"Play",    "Next",  "ContinueButton", "Begin",
                                               "Collect", "Close", "Continue"};
        if (_chance.Share() < 0.5f)
            for (auto name : leadOn)
                for (auto& button : buttons)
                    if (button->Object().Name() == name) return *button;
        return *buttons[std::size_t(_chance.Range(0, int(buttons.size())))];
    }

    // Some moves are enough: then the goals are met, or there are no moves left.
    void Move() {
        auto& level = *BoardUtil::InGameModel();
        float luck = _chance.Share();
        if (luck < 0.12f)
            // In a level of several areas, those of the present one.
            for (auto* goals : {&level.FocalPointGoalTrackers, &level.GoalTrackers})
                for (auto& goal : *goals) goal->SetProgress(goal->MyGoal.Value, 0);
        else if (luck < 0.15f)
            level.MyMovesModel->DebugSetMovesLeft(1);
        Do("swap", DragOf(BestSwap()));
    }

    engine::RandomSource _chance;
    std::deque<std::string> _done;
};

TEST_F(AnyPlayerTest, NobodyGetsStuckBeforeTheFifthLevel) {
    int first = Setting("FIRST_PLAYER", 1), last = first + Setting("PLAYERS", Rounds(3)) - 1;
    double seconds = Setting("MINUTES", 0) * 60.0;
    for (int player = first; player <= last; player++) {
        Begin(player);
        EXPECT_TRUE(ReachLevel(5, seconds)) << "player " << player << "\n" << Scene();
        BeginAnew();
        std::filesystem::remove_all(folder + "/kept");
    }
}
}

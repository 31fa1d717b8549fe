#include "animals/care/animal_interact_controller.h"
#include "animals/collection/animal_unlock_menu.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "board/level/in_game_model.h"
#include "engine/base/text.h"
#include "progression/adventure_menu.h"
#include "tests/support/mouse_test.h"
#include "tests/support/told_chapters.h"
#include "ui/rewards_menu.h"
#include "ui/tutorials.h"
#include "world/choices/customization_widget.h"
#include "world/story_util.h"
#include <fstream>

namespace {

// Somebody plays from the film on, wins each level at once and spends each leaf as soon as there is something to mend. What
// opens between two levels is counted. LEVELS says how far, BETWEEN_LEVELS names a file for all that was seen:
//     LEVELS=25 BETWEEN_LEVELS=/tmp/between.txt build/tests/flow_tests --gtest_filter='BetweenLevelsTest.*'
class BetweenLevelsTest : public MouseTest {
protected:
    void Begin() {
        HasEvents = HasChest = true;
        engine::Random->Seed(4);
        engine::Chance->Seed(4);
        Launch();
        LocalConfig::instance()->SkipFTUE = false;
        GameConfig::instance().CalendarConfig->Enabled = true;
        MenuManager->MenuPushedEvent.Register(&listener, [this](const std::string& name) { See(name); });
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        engine::RunSeconds(1);
        Press(GameConst::Menu_MainMenu, "Play");
    }

    void See(const std::string& name) {
        // What belongs to each level, or shows nothing to read.
        constexpr std::string_view usual[] = {"StatusBanner", "LetterBoxingMenu",   "Transition",  "Fade",
                                              "SkipCutscene", "PostgameMenu",       "PregameMenu", "NextLevelPost",
                                              "GoalsBanner",  "GoalsCompleteBanner"};
        for (auto part : usual)
            if (name.find(part) != name.npos) return;
        seen.push_back(name);
        if (!isFree) unasked++;
    }

    void Tap(const std::string& step) {
        taps++;
        engine::Input->Play(step);
    }
    void TapAnywhere() { Tap("click 640 40"); }

    void Move() {
        for (auto& goal : BoardUtil::InGameModel()->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        Tap(DragOf(BestSwap()));
    }

    // One button is light: that of a booster, or one around the world. A chosen booster wants a piece, or two.
    void FollowLesson(const std::vector<Ref<engine::Control>>& buttons) {
        if (engine::FindComponent<BoardView>() && taps % 3 == 0) return Tap("click " + Text(PlaceOf(BestSwap().first)));
        if (engine::FindComponent<BoardView>() && taps % 3 == 1) return Tap(DragOf(BestSwap()));
        for (auto& button : buttons)
            if (button->Object().Name() != "Pause" && button->Object().Name() != "Panel")
                return Tap("click " + Text(PlaceOf(*button)));
        taps++;
    }

    void Act() {
        if (auto swap = ShownSwap()) return Tap(DragOf(*swap));
        if (IsAwaitingMove() && !IsOpen(GameConst::Menu_PostgameMenu)) {
            bool isCovered = false;
            for (auto& button : ButtonsInReach()) isCovered |= button->Object().Name() == "ContinueButton";
            // Some lessons let nobody move before they are followed.
            bool followsLesson = Tutorials::HasTutorials() && taps % 3 == 2;
            if (!isCovered && !followsLesson) return Move();
        }
        if (ZkDialogBox::Find() || engine::FindComponent<RewardsMenu>()) return TapAnywhere();
        if (LeavesAnimals() || CaresForBaby()) return void(taps++);
        if (auto choice = engine::FindComponent<CustomizationWidget>()) {
            taps += 2;
            choice->ChoicePressed(0);
            return choice->SubmitPressed();
        }
        bool hasTask = StoryUtil::IsTaskAffordable();
        std::vector<std::string_view> leadOn = {"ContinueButton", "Begin", "Collect", "Accept", "Okay", "Crate", "Dim"};
        if (hasTask) leadOn.insert(leadOn.end(), {"Back", "Journal"});
        leadOn.insert(leadOn.end(), {"Next", "Continue", "Close", "Play"});
        if (IsOpen(GameConst::Menu_PregameMenu)) leadOn = {"ContinueButton", "Play"};
        auto buttons = ButtonsInReach();
        for (auto name : leadOn)
            for (auto& button : buttons)
                if (button->Object().Name() == name) {
                    isFree |= name == "Journal" || name == "Play" || name == "Next";
                    return Tap("click " + Text(PlaceOf(*button)));
                }
        if (Tutorials::HasTutorials()) FollowLesson(buttons);
    }

    // What was seen since the last level was won.
    std::vector<std::string> seen;
    int taps = 0;

    // How many of them came before the player could do what he wanted: read the journal, or play on.
    int unasked = 0;
    bool isFree = false;
    engine::Owner listener;
};

TEST_F(BetweenLevelsTest, AfterAWinThePlayerSoonHasTheNextBoard) {
    auto* wanted = std::getenv("LEVELS");
    auto* path = std::getenv("BETWEEN_LEVELS");
    int last = wanted ? std::atoi(wanted) : 16;
    std::ofstream report(path ? path : "/dev/null");
    Begin();
    double start = engine::Time->GameTime();
    int level = 1, won = 0;
    bool isInLevel = false;
    while (level <= last && engine::Time->GameTime() - start < 600) {
        Act();
        engine::RunSeconds(0.7f);
        if (PlayerState::MaxLevelCompleted() > won) {
            won = PlayerState::MaxLevelCompleted();
            seen.clear();
            taps = unasked = 0;
            isFree = false;
            start = engine::Time->GameTime();
            isInLevel = false;
        }
        if (IsAwaitingMove() && GameManager->GetCurrentLevelNumber() == level && !isInLevel) {
            isInLevel = true;
            report << won << " -> " << level << ": " << seen.size() << " screens, " << unasked << " unasked, " << taps
                   << " taps, " << int(engine::Time->GameTime() - start) << " s:";
            for (auto& name : seen) report << " " << name;
            report << std::endl;
            // A full stage of the nest is the longest: thanks, a chest, and what the next stage wants. Then the story may
            // go on.
            EXPECT_LE(won ? unasked : 0, 6) << "before level " << level;
            level++;
        }
    }
    EXPECT_GT(level, last) << GameManager->TopActionName();
}
}

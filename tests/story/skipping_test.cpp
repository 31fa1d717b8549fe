/*
 * Checks that a skipped story leaves the player with the same world, view and progress as a
 * watched one, wherever the skip comes. Play takes one run from the idle world through the bridge
 * story and its journal and back, and notes an Outcome. The first test watches once to learn that
 * outcome and the number of steps, then compares it with runs skipped after more and more steps.
 * The other tests start short scripts of their own, for a talk that is left open and for a skip
 * that leads into a visit.
 */
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "hud/status_menu.h"
#include "story/skip_cutscene_button.h"
#include "story/story_script_manager.h"
#include "tests/support/game_test.h"
#include "tests/support/rounds.h"
#include "ui/camera_manager.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"
#include "world/task_state_manager.h"

namespace {

// The story of the bridge, as it ships.
class SkippingTest : public GameTest {
protected:
    // What the player finds afterwards.
    struct Outcome {
        // Where the bridge is in the picture.
        engine::Vector3 bridge;
        bool hasBridge = false, isTaskDone = false, isStoryDone = false;
    };
    // The running step is counted too, so 0 means that the story is over.
    static std::size_t StepsLeft() { return GameManager->StoryFSM->ListStackStates().size(); }

    // Skips when so many steps have been watched. Answers how many there are.
    std::size_t Play(std::size_t watched, Outcome& outcome) {
        ReachWorld();
        EXPECT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        PlayerState::AddLeaves(1);
        EXPECT_TRUE(StoryUtil::GetTask("ch1_savethornvale")->PlayNextStory());
        // Steps leave the machine as they end, so the full length can be read only now, right
        // after the start.
        std::size_t steps = StepsLeft();
        // The minimum keeps the unsigned difference from wrapping around. Of 40 steps, 10 watched
        // leave 30, and 1000 watched leave 0.
        std::size_t left = steps - std::min(watched, steps);
        // Several steps can end between two looks, so the count may drop below the wanted one
        // without ever being equal to it.
        EXPECT_TRUE(ReadUntil([=] { return StepsLeft() <= left; }, 60));
        bool isSkipped = StepsLeft() > 0;
        if (isSkipped) SkipCutsceneButton::StaticSkip();
        // It ends in the journal.
        EXPECT_TRUE(ReadUntil([] { return IsOpen(GameConst::Menu_AdventureMenu); }, isSkipped ? 6 : 12));
        // ReadUntil asks this repeatedly, so the press is sent again for as long as the journal is
        // there. After that just the idle check counts.
        auto leave = [] {
            if (auto journal = MenuManager->GetMenu(GameConst::Menu_AdventureMenu)) journal->Send("ClosePressed");
            return ServiceManager::WorldTouch().IsWorldIdle();
        };
        EXPECT_TRUE(ReadUntil(leave, 5));
        // One second more, so that a menu or a HUD that changes late is still caught by the checks
        // below.
        engine::RunSeconds(1);
        EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
        EXPECT_FALSE(IsOpen(GameConst::Menu_ZkDialogBox) || IsOpen(GameConst::Menu_LetterBoxingMenu));
        auto bridge = engine::FindObject("Bridge");
        outcome.bridge = CameraManager->GetCamera()->WorldToViewport(bridge->Position());
        outcome.hasBridge = bridge->Child("After")->Active();
        outcome.isTaskDone = TaskStateManager::GetState("ch1_savethornvale") == TaskState::COMPLETE;
        outcome.isStoryDone = !StoryUtil::GetTask("ch1_savethornvale")->GetNextStory();
        return steps;
    }
};

TEST_F(SkippingTest, ASkippedStoryEndsLikeAWatchedOne) {
    Outcome watched;
    // A count beyond the story's length means that nothing is skipped. The true length comes back
    // and bounds the loop.
    std::size_t steps = Play(1000, watched);
    EXPECT_TRUE(watched.hasBridge && watched.isStoryDone);
    EXPECT_NEAR(watched.bridge.x, 0.5f, 0.1f);
    EXPECT_NEAR(watched.bridge.y, 0.5f, 0.15f);
    for (std::size_t step = 0; step < steps; step += Stride) {
        SCOPED_TRACE("after " + std::to_string(step) + " steps");
        BeginAnew();
        // Otherwise the run would begin with what the one before it has saved, with the bridge
        // already there.
        engine::Files->Delete(folder + "/kept");
        Outcome skipped;
        Play(step, skipped);
        // The distance takes in the depth as well, so a camera that looks at the right spot from
        // too near or too far fails too.
        EXPECT_LT(engine::Distance(skipped.bridge, watched.bridge), 0.1f);
        EXPECT_EQ(skipped.hasBridge, watched.hasBridge);
        EXPECT_EQ(skipped.isTaskDone, watched.isTaskDone);
        EXPECT_EQ(skipped.isStoryDone, watched.isStoryDone);
        // What comes next isn't skipped.
        EXPECT_FALSE(GameManager->CutsceneDidSkip || GameManager->CutsceneCanSkip);
        StoryScriptManager::PlayStory("next", false, "delay 1\nshow_hud true");
        // The delay lasts one second. If the skip were still in force, it would be gone by now and
        // the machine would be empty.
        engine::RunSeconds(0.9f);
        EXPECT_GT(StepsLeft(), 0u);
    }
}

TEST_F(SkippingTest, ATalkThatTheScriptForgetsToEndEndsWithTheStory) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    // Neither end_conversation nor show_hud follows, so the end of the story itself has to close
    // the box and bring back the HUD.
    StoryScriptManager::PlayStory("talk", false, "start_conversation Lion None Zebra\nadd_conversation ch1_bridge_1");
    ASSERT_TRUE(ReadUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 20));
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->HUDState() == HUDState::ALL; }, 5));
    EXPECT_FALSE(IsOpen(GameConst::Menu_ZkDialogBox));
}

TEST_F(SkippingTest, AVisitIsBuiltBehindLeavesAllTheSame) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    StoryScriptManager::PlayStory(
        "talk", false,
        "start_conversation Lion None Zebra\nadd_conversation ch1_bridge_1\nend_conversation\n"
        "wash_animal Lion\ntransition_end\nshow_hud true");
    // The skip comes while the talk is on the screen, so the commands behind it are reached by
    // skipping.
    ASSERT_TRUE(engine::RunUntil([] { return bool(ZkDialogBox::Find()); }, 5));
    SkipCutsceneButton::StaticSkip();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_Animal_Interact); }, 5));
    auto* transition = TransitionManager::GetTransitionInfo();
    // The menu of the visit is already open here while the transition still covers the picture, so
    // nobody sees it being built.
    EXPECT_TRUE(transition && transition->isCovered);
}
}

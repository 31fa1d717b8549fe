/*
 * Plays the feast in the launched game, from the main menu into the world, and checks the candles,
 * the light and what remains afterwards. Begin must run first, as it prepares the progress and
 * waits for the cutscene. The tests then go by the cutscene's own clock, and both the watched and
 * the skipped party must pass the same checks at the end.
 */
#include "core/util/objects.h"
#include "engine/animation/timeline_player.h"
#include "hud/status_menu.h"
#include "story/cutscene_manager.h"
#include "story/skip_cutscene_button.h"
#include "story/story_script_manager.h"
#include "tests/support/screens_test.h"
#include "world/lighting_manager.h"
#include "world/story_util.h"
#include "world/task_state_manager.h"
#include "world/world_manager.h"

namespace {

// The party of the second chapter, as it ships. A film strip of it lies in the folder for temporary files.
class FeastTest : public ScreensTest {
protected:
    void Begin() {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        for (auto task : {"ch1_savethornvale", "ch1_liamheal", "ch1_liamdoor", "ch2_lionbed", "ch2_appletree"})
            TaskStateManager::SetWorldTaskState(task, TaskState::COMPLETE);
        StoryUtil::SetPlayerChapter(2);
        // Startup stories count as told before the world is entered, so they don't come in the way
        // of the feast.
        for (auto* story : engine::Resources->Load<StoryGraph>("Story/Chapter2")->GetAllStartupNodes())
            story->SetComplete();
        EnterWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        std::string guests;
        // These lines go in front of the shipped script, so both guests are spawned before its
        // first command.
        for (std::string guest : {"Zebra", "GirlParakeet"})
            guests += "clean_animal " + guest + "\nspawn_animal " + guest + " WellPath\n";
        auto story = *engine::Files->Read(SourceDir("/content/Story/FeastForTortoise.txt"));
        StoryScriptManager::PlayStory("feast", false, guests + story);
        ASSERT_TRUE(engine::RunUntil([] { return CutsceneManager::IsActive(); }, 20));
    }
    static double Time() {
        auto cutscene = CutsceneManager::instance();
        // Without a cutscene the time lies beyond every awaited moment, so a wait ends at once
        // instead of running into its limit.
        return cutscene ? cutscene->Director()->Time() : 1000;
    }
    void ExpectItsEnd() {
        ASSERT_TRUE(ReadUntil([] { return IsOpen(GameConst::Menu_AdventureMenu); }, 20));
        EXPECT_EQ(LightingManager::instance()->EnvironmentAmbientSkyColor, Day);
        auto kept = GameManager->CurrentWorld->WorldObjects.GetById("feast");
        ASSERT_TRUE(kept);
        EXPECT_TRUE(CGUtil::FindChildRecursive(kept, "Frog")) << "it has eaten the cake";
        EXPECT_FALSE(GameManager->CurrentWorld->WorldObjects.GetById("tortoise")) << "he lives in the world";
    }
    static constexpr Color Day{1, 1, 1, 1};
    static int CandlesThatBurn() {
        int burning = 0;
        for (auto& candle : engine::FindObject("Flames")->Children()) burning += candle->LocalScale().x > 0.5f;
        return burning;
    }
};

TEST_F(FeastTest, SomebodyBlowsOutAllCandlesAndTheCakeIsEaten) {
    Begin();
    engine::Screen->SetSize(480, 270);
    ::Film film({0, 0, 480, 270});
    // The clock only runs forward, so moments must be given in ascending order. A failed ASSERT
    // leaves just this lambda, and the test goes on.
    auto watch = [&](double moment) {
        ASSERT_TRUE(ReadUntil([=] { return Time() >= moment; }, 30)) << moment;
        film.Shoot();
    };
    for (double moment : {0.9, 2., 3.2}) watch(moment);
    EXPECT_GT(CandlesThatBurn(), 20);
    EXPECT_LT(LightingManager::instance()->EnvironmentAmbientSkyColor.r, Day.r);
    for (double moment : {12.9, 14., 14.6, 18., 19.5, 21., 22.5, 23.8, 24.9}) watch(moment);
    EXPECT_EQ(CandlesThatBurn(), 0);
    for (double moment : {25.8, 26.4, 27.4, 28.7}) watch(moment);
    film.Write(testing::TempDir() + "feast.png", 4);
    Small();
    ExpectItsEnd();
}

TEST_F(FeastTest, ASkippedPartyEndsLikeAWatchedOne) {
    Begin();
    // At 2.5 seconds the candles still burn, as the other test counts them after 3.2, so skipping
    // has to bring about the rest.
    ASSERT_TRUE(engine::RunUntil([] { return Time() >= 2.5; }, 10));
    SkipCutsceneButton::StaticSkip();
    ExpectItsEnd();
}
}

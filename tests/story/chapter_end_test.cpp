/*
 * Plays the story over the ends of its chapters and compares what the player then holds with sums
 * taken from the world's configuration. The fixture enters the world with the written chapters
 * open and works out the leaves and coins to expect. The tests then move the game on in simulated
 * time, reading or skipping, until the player's chapter passes the last one or a limit of rounds
 * is reached. Others set up a saved state first and look at what entering the world makes of it.
 * State has to be set between the main menu and EnterWorld, or once the world is idle.
 */
#include "app/config/friends_tab_config.h"
#include "app/player/player_tutorials.h"
#include "app/player/player_world.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "services/analytics.h"
#include "story/skip_cutscene_button.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/rounds.h"
#include "tests/support/story_player.h"
#include "ui/novelty.h"
#include "ui/rewards_menu.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"
#include "world/tree_of_life.h"
#include "world/world_manager.h"
#include <set>

namespace {

class ChapterEndTest : public StoryPlayer<GameTest> {
protected:
    // Gives the number of the last chapter that was opened, which the callers use as the end of
    // their loops. It has to return a value, so it can only use EXPECT: ASSERT needs a function
    // that returns void.
    int EnterWithAllChapters() {
        Launch();
        EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        int last = OpenWrittenChapters();
        EnterWorld();
        return last;
    }
    // Of a leaf for each level, those that no task asks for.
    static int LeavesToSpare() {
        // With 100 levels and chapters that cost 40 and 50, 10 leaves remain. A result below zero
        // means that the tasks can't all be paid.
        int leaves = GameConfig::MaxPlayableLevel();
        for (auto& graph : WorldConfig::GetWorldEntry("MainWorld").StoryGraphs)
            if (auto* chapter = graph->GetChapterNode()) leaves -= chapter->TotalCost;
        return leaves;
    }
    // What all chapters together pay at their ends.
    static int CoinsOfAllChapters() {
        // Rewards may be null and a graph may have no chapter node; both add nothing. Only rewards
        // with the Id "Coins" count, so chapters that pay 50 and 20 of them give 70, whatever else
        // they give.
        int coins = 0;
        for (auto& graph : WorldConfig::GetWorldEntry("MainWorld").StoryGraphs)
            if (auto* chapter = graph->GetChapterNode(); chapter && chapter->Rewards)
                for (auto& reward : *chapter->Rewards)
                    if (reward.Id == "Coins") coins += reward.Count;
        return coins;
    }
};

// Stands in for the analytics to learn which dialog lines were shown. As a set it keeps a line
// once, however often it is told.
struct Heard : IAnalytics {
    void TutorialStep(std::string_view step, std::string_view source) override {
        if (source == GameConst::GAME_TUTORIALSTEP_DIALOG) lines.emplace(step);
    }
    std::set<std::string> lines;
};
const engine::Register<Heard> heardLines("Heard");

// Also what players can't reach yet, read to its end and skipped.
class WholeStoryTest : public ChapterEndTest, public testing::WithParamInterface<bool> {};
// The parameter is true for the run that skips and false for the one that reads. Both have to end
// with the same chapter, leaves and coins; only the list of heard lines is left out when skipping.
TEST_P(WholeStoryTest, CanBePlayed) {
    int last = EnterWithAllChapters();
    ASSERT_GE(LeavesToSpare(), 0) << "nobody can finish the story: tasks cost more leaves than all levels bring";
    auto heard = std::make_shared<Heard>();
    ServiceManager::SetAnalytics(heard);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
    // One for each level.
    PlayerState::AddLeaves(GameConfig::MaxPlayableLevel());
    // Taken before the first chapter ends, so that the difference at the end is just what the
    // chapters paid.
    int coins = PlayerState::GetCoinCurrency();
    std::set<int> announced;
    // Declared after the set that the handler fills, so it is destroyed before that set.
    engine::Owner listener;
    GlobalEvent->ChapterRevealedEvent.Register(&listener, [&](int chapter) { announced.insert(chapter); });
    // The story is over when the player's chapter is greater than last. 4000 rounds of half a
    // second are the limit for a story that is stuck, and a failure ends the loop at once.
    for (int i = 0; i < 4000 && StoryUtil::GetPlayerChapter() <= last && !HasFailure(); i++) {
        // The button is looked up anew in each round, since it isn't there all the time. Where it
        // is missing, the skipping run goes on like the reading one.
        if (GetParam() && SkipCutsceneButton::instance())
            SkipCutsceneButton::StaticSkip();
        else
            GoOn();
        engine::RunSeconds(0.5f);
    }
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), last + 1);
    // If last is 5, chapters 2 to 5 have to be announced. Number 6, which the player reaches at
    // the end, must not be, and neither must the first.
    std::set<int> following;
    for (int chapter = 2; chapter <= last; chapter++) following.insert(chapter);
    EXPECT_EQ(announced, following) << "the first one has begun before";
    // Lines of the box: what is said in a bubble is not counted.
    for (auto line : {"ch1_bridge_5",        "ch1_well_5",
                      "ch1_gate_1",          "ch1_gate_4",
                      "ch2_party_5",         "ch2_feast_5",
                      "ch3_bell_5",          "ch4_opening_4",
                      "ch4_pump_7",          "ch4_channel_7",
                      "ch4_greenhouse_2",    "ch4_greenhouse_7",
                      "ch4_baobab_6",        "ch9_fountain_ritual_7",
                      "ch5_opening_4",       "ch5_ferry_6",
                      "ch5_oven_7",          "ch5_pot_7",
                      "ch5_bridge_6",        "ch5_gong_7",
                      "ch6_opening_4",       "ch6_crane_6",
                      "ch6_door_6",          "ch6_roof_6",
                      "ch6_lamp_7",          "ch6_catalogue_5",
                      "ch7_opening_4",       "ch7_hut_7",
                      "ch7_ramp_8",          "ch7_spring_6",
                      "ch7_chooserecords_3", "ch10_hatch_egg_22",
                      "ch7_lastleaf_4"})
        EXPECT_TRUE(GetParam() || heard->lines.contains(line)) << line;
    // One leaf for each level was added and each task was paid once, so the spare ones remain.
    // This counts on a balance of zero before they were added.
    EXPECT_EQ(PlayerState::GetLeavesBalance(), LeavesToSpare());
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + CoinsOfAllChapters());
    auto isThePlayers = [] {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
    };
    EXPECT_TRUE(engine::RunUntil(isThePlayers, 30)) << "there are still levels to play";
}
INSTANTIATE_TEST_SUITE_P(Skipped, WholeStoryTest, testing::Bool());

// What the story in the middle of which the game was closed has mended is there, and it is told again.
TEST_F(ChapterEndTest, AKillInEachStoryLosesNothing) {
    int last = 0;
    // Runs once at the beginning and again after each kill. The ASSERT leaves only this lambda, so
    // it is HasFailure in the loop's condition that stops the test.
    auto start = [&] {
        last = EnterWithAllChapters();
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
    };
    start();
    // Given once and not again after a restart: the balance at the end is right only if leaves and
    // paid tasks outlive every kill.
    PlayerState::AddLeaves(GameConfig::MaxPlayableLevel());
    int coins = PlayerState::GetCoinCurrency();
    // The GUIDs of the stories that have had their turn. Since insert fails for a known one, a
    // story that is told again after the restart isn't interrupted a second time.
    std::set<std::string> stories;
    std::string told;
    // Rounds in a row in which the same story was in progress. It must reach 4 + size * 5 % 13
    // before the story is taken: 4, 9, 14, then 6 rounds for the first four, which is 2, 4.5, 7
    // and 3 seconds.
    int inStory = 0;
    for (int i = 0; i < 6000 && StoryUtil::GetPlayerChapter() <= last && !HasFailure(); i++) {
        GoOn();
        engine::RunSeconds(0.5f);
        // Keeps the story of the last round for the comparison and empties told, so that a round
        // without a story doesn't seem to continue the old one.
        auto before = std::exchange(told, "");
        auto* graph = StoryUtil::CurrentGraph();
        // Without a current graph the loop runs over an empty list. If several stories are in
        // progress, the last one found counts.
        for (auto* story : graph ? graph->GetAllNodes<StoryNode>() : std::vector<StoryNode*>())
            if (GameManager->CurrentWorld->Story.IsStoryInProgress(story->GUID)) told = story->GUID;
        // Some follow each other at once.
        inStory = told.empty() || told != before ? 0 : inStory + 1;
        // Each at another moment.
        if (inStory < 4 + int(stories.size()) * 5 % 13 || !stories.insert(told).second) continue;
        // The size already includes this story, so with a Stride of 3 the third, sixth and ninth
        // are killed. The others are only counted.
        if (stories.size() % Stride) continue;
        BeginAnew();
        start();
        // The story was in progress when the game was closed, so it has to be in progress again
        // soon after the return, without any tap.
        auto goesOn = [&] { return GameManager->CurrentWorld->Story.IsStoryInProgress(told); };
        EXPECT_TRUE(engine::RunUntil(goesOn, 10)) << told;
    }
    // Guards against a run in which hardly any story lasted long enough to be taken, which would
    // otherwise pass without having tested much.
    EXPECT_GT(stories.size(), 40u);
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), last + 1);
    EXPECT_EQ(PlayerState::GetLeavesBalance(), LeavesToSpare());
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + CoinsOfAllChapters());
}

// When there were three chapters, the third lifted all fog, and the great tree was in full leaf at its end.
TEST_F(ChapterEndTest, WhoeverPlayedBeforeTheFourthChapterGoesOn) {
    // Each case holds the player's chapter, how far the third chapter was told, the task that must
    // then be the current one, and whether "DryGarden" must be clear in the end.
    struct {
        int chapter;
        std::size_t tasksDone;
        const char *task, *clear;
    } cases[] = {{3, 3, "ch3_pond", "no"}, {4, 100, "ch4_pump", "yes"}};
    for (auto& [chapter, tasksDone, task, clear] : cases) {
        SCOPED_TRACE(chapter);
        // The second case must not find what the first one has saved.
        BeginAnew();
        engine::Files->Delete(folder + "/kept");
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        for (int told : {1, 2}) TellChapter(told);
        TellChapter(3, tasksDone);
        StoryUtil::SetPlayerChapter(chapter);
        PlayerState::SetMaxLevelCompleted(20);
        PlayerState::SetWorldObjectProgress(TreeOfLife::Id, 2);
        int coins = PlayerState::GetCoinCurrency();
        EnterWorld();
        auto isClear = [](const char* tile) {
            auto& world = *GameManager->CurrentWorld;
            return world.Render.IsClear(world.GetTileByNameOrID(tile)->position(), 0);
        };
        EXPECT_FALSE(isClear("DryGarden")) << "its story comes first";
        // The cleared chapter is asked for as well, since the world could be idle for a moment
        // before its story has begun.
        auto isThePlayers = [&] {
            bool isTold = StoryUtil::GetClearedChapter() == chapter;
            return isTold && ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
        };
        EXPECT_TRUE(ReadUntil(isThePlayers, 90));
        EXPECT_EQ(StoryUtil::GetCurrentTask()->TaskId, task);
        // Compares the text and not the pointers, and a failure shows yes or no.
        EXPECT_STREQ(isClear("DryGarden") ? "yes" : "no", clear);
        EXPECT_FALSE(isClear("60")) << "the south has its turn later";
        // The tree was set to 2 above. Whoever is in the fourth chapter finds it set back to 1,
        // while in the third it stays as it was.
        EXPECT_EQ(PlayerState::GetWorldObjectProgress(TreeOfLife::Id), chapter == 4 ? 1 : 2);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    }
}

TEST_F(ChapterEndTest, NoStoryIsToldBeforeItsChapterIsReleased) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // The player is put into chapter 4, one past this limit, so there is a next chapter but it may
    // not begin.
    GameConfig::instance().MaxReleaseChapter = 3;
    for (int told : {1, 2, 3}) TellChapter(told);
    StoryUtil::SetPlayerChapter(4);
    EnterWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
    // The world is idle already. These seconds give a story that starts late the time to show
    // itself.
    engine::RunSeconds(3);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL);
    EXPECT_EQ(StoryUtil::GetClearedChapter(), 3);
}

// The reward is shown and given, the next chapter opens, and the world is the player's again.
TEST_F(ChapterEndTest, TheNextChapterFollows) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
    // Completes the whole chapter without playing it. The inner loop ends only because SetComplete
    // makes GetNextStory go on to the following story.
    for (auto* task : StoryUtil::CurrentGraph()->GetAllTasks()) {
        task->SetComplete();
        while (auto* story = task->GetNextStory()) story->SetComplete();
    }
    int coins = PlayerState::GetCoinCurrency();
    // Read while the first chapter is still the current one; later CurrentGraph would give the
    // next. The first reward has to be the coins, as it is added to them below.
    int gift = StoryUtil::CurrentGraph()->GetChapterNode()->Rewards->at(0).Count;
    // The tasks were completed behind the story's back, so it needs this event to look at them
    // again.
    GameManager->CurrentWorld->Story.PushIdleEvent(NodeEventType::EVENT_RESUME);
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<RewardsMenu>()); }, 5));
    // The chapter changes only after the reward has been taken.
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 1);
    auto menu = engine::FindComponent<RewardsMenu>();
    for (int taps = 0; taps < 20 && menu; taps++) {
        menu->Tap();
        engine::RunSeconds(1);
    }
    EXPECT_FALSE(menu || engine::FindComponent<RewardsMenu>()) << "the reward is shown once";
    bool isAnnounced = false;
    engine::Owner listener;
    GlobalEvent->ChapterRevealedEvent.Register(&listener, [&](int) { isAnnounced = true; });
    auto isThePlayers = [] {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
    };
    // This condition also acts: each time it is asked, it presses on in an open dialog box, so the
    // waiting itself reads the opening story.
    auto readOn = [&] {
        if (auto box = ZkDialogBox::Find()) box->ContinuePressed();
        return isAnnounced && isThePlayers();
    };
    ASSERT_TRUE(engine::RunUntil(readOn, 60)) << "after the opening story of the new chapter";
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + gift);
    EXPECT_EQ(StoryUtil::GetCurrentTask()->TaskId, "ch2_lionbed");
    EXPECT_FALSE(TransitionManager::HasTransition());

    // That was enough for one return to the world.
    FriendsTabConfig::instance()->ShowAfterChapterNum = 1;
    LocalConfig::instance()->SkipFTUE = false;
    auto isPageTold = [] { return PlayerState::IsTutorialCompleted("FriendsFTUE-1"); };
    // The page could be told by now, as the player is in chapter 2, but the new chapter was
    // already the news of this return. Only BeginReturn makes room for the next.
    EXPECT_FALSE(engine::RunUntil(isPageTold, 2));
    Novelty::BeginReturn();
    EXPECT_TRUE(engine::RunUntil(isPageTold, 2)) << "the journal has a new page";
}
}

/*
 * Checks the chest first as plain data, with levels and steps made up for each case, and then on
 * the screen, from the win of a level to the button, the rewards and the tutorial. A chest goes
 * from started to completed to collected, and that saved progress decides what the button shows
 * and what a press does. The screen tests poll with small functions that also tap, so one wait can
 * lead through several menus. Their order matters, as each part goes on from the world that the
 * last one left.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/rewards/spirit_chest.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/screens/in_game_view.h"
#include "core/events/global_event.h"
#include "events/spirit_chest_button.h"
#include "hud/status_menu.h"
#include "services/service_manager.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"
#include "ui/novelty.h"
#include "ui/tutorials.h"

namespace {

using enum SpiritChestConfig::SpiritChestProgress;

struct SpiritChestTest : PlayerTest {
    // Replaces the whole configuration of the chest, so a case depends on nothing but its own
    // levels and step.
    static void Configure(std::vector<int> levels, int step) {
        auto config = std::make_shared<SpiritChestConfig>();
        config->Enabled = true;
        config->DefaultLevelIncrement = step;
        for (int level : levels) config->Milestones.push_back({.Level = level});
        GameConfig::instance().SpiritChest.SetContent(config);
    }
};

TEST_F(SpiritChestTest, TheNextLevelIsAConfiguredOneOrAStepAhead) {
    struct {
        std::vector<int> levels;
        int step, current, next;
    } cases[] = {{{10, 20, 50}, 15, 5, 10},
                 {{10, 20, 50}, 15, 10, 20},
                 {{10, 20, 50}, 15, 25, 35},
                 {{10, 20, 50}, 15, 44, 50},
                 {{10, 20, 50}, 15, 60, 65},
                 {{10, 20, 50}, 15, 65, 80},
                 {{}, 4, 3, 4},
                 {{8}, 0, 8, 9}};
    // Steps are counted from the last configured level and not from the player's: after 20 with a
    // step of 15 come 35 and 50, so 25 leads to 35, and 44 leads to 50. With no configured level
    // they begin at 0, and a step of 0 still leads one level ahead.
    for (auto& [levels, step, current, next] : cases) {
        Configure(levels, step);
        EXPECT_EQ(SpiritChestConfig::GetNextMilestone(current), next) << current << " by " << step;
    }
}

TEST_F(SpiritChestTest, ProgressNeitherSkipsNorGoesBack) {
    // A chest that was never started can't be completed. In the loop below, the second Started and
    // the last Completed would be steps back and change nothing, so the chest ends as collected.
    SpiritChestConfig::SetProgress(8, Completed);
    EXPECT_EQ(SpiritChestConfig::GetProgress(8), None);
    for (auto progress : {Started, Completed, Started, Collected, Completed})
        SpiritChestConfig::SetProgress(8, progress);
    EXPECT_EQ(SpiritChestConfig::GetMilestones(Collected), (std::vector{8}));
}

TEST_F(SpiritChestTest, AFullOneStaysAfterTheLastLevel) {
    int last = GameConfig::MaxPlayableLevel();
    Configure({last}, 1);
    for (auto progress : {Started, Completed}) SpiritChestConfig::SetProgress(last, progress);
    PlayerState::SetMaxLevelCompleted(last);
    EXPECT_TRUE(SpiritChestConfig::IsShowable());
    SpiritChestConfig::SetProgress(last, Collected);
    EXPECT_FALSE(SpiritChestConfig::IsShowable());

    // No level that exists would fill it again.
    Configure({4, last - 1}, 4);
    // A chest is full when the player comes to its level, not when that level is won. On coming to
    // last - 3, the one at last - 1 is still ahead; on coming to last - 1, the next would be at
    // last + 3.
    for (int level : {last - 3, last - 1}) {
        PlayerState::SetMaxLevelCompleted(level - 1);
        EXPECT_EQ(SpiritChestConfig::IsShowable(), level < last - 1) << level;
    }
}

struct SpiritChestScreensTest : ScreensTest {
    SpiritChestScreensTest() { HasChest = true; }
    // Tells the level flow of the win instead of playing the board to its end. A failed ASSERT
    // leaves only this helper, and the test that called it still goes on.
    void WinNextLevel() {
        PlayNextLevel();
        ASSERT_TRUE(Reach(GameState::BOARD, 10));
        engine::RunSeconds(6);
        engine::Destroy(engine::FindComponent<InGameView>());
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    }
};

// The way of a player who comes to level 9: the chest explains itself, pays once, and then names level 12.
TEST_F(SpiritChestScreensTest, TheFirstFullChestExplainsItselfAndPaysOnce) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(7);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    // The button exists from the start but is hidden at seven won levels, so the search has to
    // include hidden objects.
    auto chest = engine::FindComponent<SpiritChestButton>(engine::Hidden::Include);
    ASSERT_TRUE(chest);
    EXPECT_FALSE(chest->Object().Active());
    WinNextLevel();
    auto isTold = [] {
        if (IsOpen(GameConst::Menu_PostgameMenu))
            if (auto menu = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)) menu->Send("ContinuePressed");
        return Tutorials::IsPlayingTutorial();
    };
    ASSERT_TRUE(engine::RunUntil(isTold, 40));
    engine::RunSeconds(2);
    Take("ChestFull");
    EXPECT_EQ(chest->MilestoneText->Text(), "Open it");
    EXPECT_EQ(SpiritChestConfig::GetMilestones(Completed), (std::vector{9}));
    int coins = PlayerState::GetCoinCurrency();
    // Both presses come before the rewards are on the screen. The coins are booked at once, and
    // the second press must not add another 50.
    chest->Pressed();
    chest->Pressed();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
    engine::RunSeconds(3);
    EXPECT_FALSE(Tutorials::IsPlayingTutorial()) << "it comes after the rewards, also when the chest was pressed twice";
    Take("ChestRewards");
    while (IsOpen("RewardsMenu")) {
        if (auto rewards = MenuManager->GetMenu("RewardsMenu")) rewards->Send("Tap");
        engine::RunSeconds(1);
    }
    ASSERT_TRUE(engine::RunUntil(&Tutorials::IsPlayingTutorial, 5));
    engine::RunSeconds(2);
    Take("ChestNext");
    Press("SpiritChestFTUE-3", "ContinueButton");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    EXPECT_FALSE(chest->Notice->Active());
    EXPECT_EQ(chest->MilestoneText->Text(), "Level 12");
    // With nothing to collect, the same button opens the menu of the chest instead of the rewards.
    chest->Pressed();
    engine::RunSeconds(1);
    Take("ChestMenu");
    Press("SpiritChestMenu", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(chest->Object().Active());

    // Who lets it wait gets all in one screen.
    for (int level : {11, 15}) {
        // The win of level 11 fills the chest of level 12, and that of level 15 the chest of level
        // 16. Neither is opened in between.
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("", level, LevelLocation::MAIN);
        PlayerState::SetMaxLevelCompleted(level);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    }
    // The world was not left for these wins, so the button is hidden and shown by hand before the
    // press.
    for (bool shows : {false, true}) chest->SetVisible(shows);
    chest->Pressed();
    EXPECT_EQ(SpiritChestConfig::GetMilestones(Collected), (std::vector{9, 12, 16}));
    int screens = 0;
    Ref<SceneObject> last;
    auto isPaid = [&] {
        if (auto rewards = MenuManager->GetMenu("RewardsMenu")) {
            // The exchange gives back the menu of the previous poll. A menu that is still the same
            // adds 0, and a new one adds 1, so the sum is the number of screens and not of taps.
            screens += std::exchange(last, rewards) != rewards;
            rewards->Send("Tap");
        }
        return ServiceManager::WorldTouch().IsWorldIdle();
    };
    EXPECT_TRUE(engine::RunUntil(isPaid, 30));
    EXPECT_EQ(screens, 1);
}

// The harvest has begun with the same win, and waits until the player comes back once more.
TEST_F(SpiritChestScreensTest, AFullChestIsEnoughForOneReturn) {
    HasEvents = true;
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(7);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    WinNextLevel();
    engine::RunSeconds(4);
    MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Send("ContinuePressed");
    ASSERT_TRUE(engine::RunUntil(&Tutorials::IsPlayingTutorial, 20));
    engine::RunSeconds(1);
    // While the chest explains itself, no menu of an event may lie over it.
    EXPECT_FALSE(MenuManager->HasModal());
    engine::FindComponent<SpiritChestButton>()->Pressed();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
    auto isTold = [] {
        if (auto rewards = MenuManager->GetMenu("RewardsMenu")) rewards->Send("Tap");
        return IsOpen("SpiritChestFTUE-3");
    };
    ASSERT_TRUE(engine::RunUntil(isTold, 20));
    Tutorials::EndCurrentTutorial();
    auto isAnnounced = [] { return IsOpen("ProgressionEventMenu"); };
    // Both waits last three seconds, so it is the new return, and not the time that has passed,
    // that lets the menu come.
    EXPECT_FALSE(engine::RunUntil(isAnnounced, 3));
    Novelty::BeginReturn();
    EXPECT_TRUE(engine::RunUntil(isAnnounced, 3));
}
}

/*
 * Checks an event in which collected toys lower the price of a golden lion until he is free. Offer
 * writes one event into the shared GameConfig and has the events manager load it, and Find plays a
 * level through that manager and returns the progress. Tests that change the config afterwards
 * call LoadData again to see the effect. The last test takes the same path through the menus and
 * the board.
 */
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/player/player_animals.h"
#include "app/store/player_currency.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "engine/render/text/label.h"
#include "events/gold_guise_event.h"
#include "events/social_events_manager.h"
#include "services/service_manager.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"
#include "ui/resources_hud.h"
#include "world/world_manager.h"

namespace {

// 100 toys make the lion golden. He costs 10 when half of them are found.
void Offer() {
    GoldGuiseEventConfig config{.Animal = "LionGold", .Cost = 10, .GoldGoal = 100, .Levels = {"gg_1"}};
    // Start and duration are in seconds, so the event ends at 4'000'000'001. SetWallTime takes
    // milliseconds: 4'000'000'100'000 is 99 seconds after that end.
    config._startTime = 1;
    config._duration = 4'000'000'000;
    GameConfig::instance().Events->GoldGuise.Events = {config};
    GameConfig::instance().Events->Collection.Events.clear();
    ServiceManager::SocialEventsManager().LoadData();
}

class GoldGuiseEventTest : public PlayerTest {
protected:
    GoldGuiseEventTest() { Offer(); }
    // Each toy is one PopsicleCollected between StartLevel and CompleteLevel. The result is the
    // sum of the won levels so far, not the finds of this call: after 51 toys a call with 24
    // answers 75.
    static int Find(int toys, bool won = true) {
        auto& events = ServiceManager::SocialEventsManager();
        CurrentLevel level("gg_1", 1, LevelLocation::GOLDGUISE);
        events.StartLevel(level);
        for (int i = 0; i < toys; i++) GlobalEvent->PopsicleCollected.Invoke({});
        events.CompleteLevel(won, level);
        return GoldGuiseEvent::Get()->GoldProgress();
    }
};

TEST_F(GoldGuiseEventTest, ToysOfWonLevelsLowerThePriceUntilHeIsFree) {
    EXPECT_EQ(Find(50, false), 0);
    // The price falls in a line from 10 at half of the goal to 0 at the goal. With 51 toys 10 * 49
    // / 50 is 9.8 and shows as 10, with 75 it is 5, and with 90 it is 2.
    for (auto [toys, gold, price] : {std::tuple(51, 51, 10), {24, 75, 5}, {15, 90, 2}}) {
        EXPECT_EQ(Find(toys), gold);
        EXPECT_EQ(GoldGuiseEvent::Get()->Price(), price) << gold;
    }
    GoldGuiseEvent::Get()->Collect();
    EXPECT_FALSE(PlayerState::IsAnimalUnlocked("LionGold"));
    // 90 and 50 would be 140, but the progress stops at the goal.
    EXPECT_EQ(Find(50), 100);
    GoldGuiseEvent::Get()->Collect();
    Restart();
    // The same event is offered again, so its absence below comes from what the player has stored
    // and not from a missing config.
    Offer();
    EXPECT_EQ(PlayerState::GetFavoriteAnimal(), "LionGold");
    EXPECT_TRUE(PlayerState::IsAnimalUnlocked("LionGold"));
    EXPECT_FALSE(GoldGuiseEvent::Get()) << "once for each player";
}

TEST_F(GoldGuiseEventTest, AKillDuringTheFeastOrAfterItLosesAndDoublesNoToy) {
    CurrentLevel level("gg_1", 1, LevelLocation::GOLDGUISE);
    for (auto [isFeastOver, gold] : {std::pair(false, 10), {true, 20}}) {
        auto& events = ServiceManager::SocialEventsManager();
        events.StartLevel(level);
        for (int i = 0; i < 10; i++) GlobalEvent->PopsicleCollected.Invoke({});
        events.WinLevel(level);
        // The first pass is killed between WinLevel and CompleteLevel, the second after both. Each
        // adds ten toys: a loss would show as 0 or 10, a double count as 20 or 30.
        if (isFeastOver) events.CompleteLevel(true, level);
        engine::RunSeconds(1);
        Kill();
        Offer();
        EXPECT_EQ(GoldGuiseEvent::Get()->GoldProgress(), gold);
    }
}

TEST_F(GoldGuiseEventTest, NobodyPaysForALionThatThisVersionOfTheGameDoesNotKnow) {
    Find(60);
    GameConfig::instance().Events->GoldGuise.Events[0].Animal = "LionOfTomorrow";
    ServiceManager::SocialEventsManager().LoadData();
    // With 60 toys the price is at most 10, so a lack of coins can't be the reason for the
    // refusal.
    PlayerState::AddCoinCurrency(100, false);
    ASSERT_TRUE(GoldGuiseEvent::Get());
    EXPECT_FALSE(GoldGuiseEvent::Get()->Purchase());
    // These calls have to bring the missing forty toys. A known animal would now wait to be
    // collected, but this event disappears.
    for (int i = 0; i < 4; i++) GoldGuiseEvent::Get()->Debug_Collect();
    EXPECT_FALSE(GoldGuiseEvent::Get()) << "he waits for the version that knows him";
}

TEST_F(GoldGuiseEventTest, WithoutAGoalHeIsNoPresent) {
    // Zero of zero toys must not count as a goal that is reached, or the lion would be free at
    // once.
    GameConfig::instance().Events->GoldGuise.Events[0].GoldGoal = 0;
    ServiceManager::SocialEventsManager().LoadData();
    EXPECT_FALSE(GoldGuiseEvent::Get());
}

TEST_F(GoldGuiseEventTest, WhoHasFoundAllTheGoldGetsHimAfterTheLastDay) {
    Find(100);
    Restart();
    // The clock moves before Offer, so LoadData meets an event that is over and has to keep it for
    // the lion that is still owed.
    engine::Time->SetWallTime(4'000'000'100'000);
    Offer();
    auto event = GoldGuiseEvent::Get();
    ASSERT_TRUE(event);
    event->Collect();
    EXPECT_TRUE(PlayerState::IsAnimalUnlocked("LionGold"));
    EXPECT_FALSE(GoldGuiseEvent::Get());
}

TEST_F(GoldGuiseEventTest, ALevelThatBeganInTimeCountsAlsoAfterTheLastDay) {
    auto next = GameConfig::instance().Events->GoldGuise.Events[0];
    // The second event begins 49 seconds after the first has ended, and has run for 50 when the
    // clock jumps below.
    next._startTime = 4'000'000'050;
    GameConfig::instance().Events->GoldGuise.Events.push_back(next);
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    Find(90);
    CurrentLevel level("gg_1", 1, LevelLocation::GOLDGUISE);
    events.StartLevel(level);
    // The phone was put away.
    engine::Time->SetWallTime(4'000'000'100'000);
    // The first event is over by now, yet these ten raise it from 90 to 100, and the next one gets
    // none of them.
    for (int i = 0; i < 10; i++) GlobalEvent->PopsicleCollected.Invoke({});
    events.CompleteLevel(true, level);
    ASSERT_TRUE(GoldGuiseEvent::Get());
    EXPECT_TRUE(GoldGuiseEvent::Get()->CanShowRewards());
    GoldGuiseEvent::Get()->Collect();
    ASSERT_TRUE(GoldGuiseEvent::Get());
    EXPECT_EQ(GoldGuiseEvent::Get()->GoldProgress(), 0) << "the next one";
}

// From the menu into a level, and back to the menu with what was found.
struct GoldScreensTest : ScreensTest {};
TEST_F(GoldScreensTest, ALevelOfTheEventLeadsBackToItsMenu) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(12);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    Offer();
    auto event = GoldGuiseEvent::Get();
    ASSERT_TRUE(event);
    for (int i = 0; i < 6; i++) event->Debug_Collect();
    event->ShowEventInfo();
    engine::RunSeconds(1);
    Take("GoldMenu");
    Press("GoldGuiseMenu", "Touch");
    engine::RunSeconds(1);
    Take("GoldPage");
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(0.5f);
    auto isInWorld = [] { return bool(GameManager->CurrentWorld->Animals.GetWorldAnimal("LionGold")); };
    EXPECT_FALSE(isInWorld());
    // The first level falls short of the goal and the second reaches it. Each pass must end with
    // GoldGuiseMenu open, because the next pass, and Collect after the loop, press a button there.
    for (int toys : {4, 36}) {
        Press("GoldGuiseMenu", "Play");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
        engine::RunSeconds(1);
        Take("GoldPregame");
        EXPECT_EQ(engine::FindComponent<PregameMenuController>()->LevelLabel->Text(), "The golden lion");
        EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would peek out behind the title";
        Press(GameConst::Menu_PregameMenu, "Play");
        ASSERT_TRUE(Reach(GameState::BOARD, 10));
        engine::RunSeconds(7);
        Take("GoldLevel");
        for (int i = 0; i < toys; i++) GlobalEvent->PopsicleCollected.Invoke({});
        // The win is reported directly instead of being played, so the toys have to be sent before
        // it.
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen("GoldGuiseMenu"); }, 20));
        engine::RunSeconds(1);
    }
    EXPECT_EQ(event->GoldProgress(), 100);
    Press("GoldGuiseMenu", "Collect");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalUnlockMenu); }, 5));
    engine::RunSeconds(3);
    Take("GoldLionIsMet");
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would lie over \"A new friend!\"";
    Press(GameConst::Menu_AnimalUnlockMenu, "Continue");
    ASSERT_TRUE(engine::RunUntil([&] { return ServiceManager::WorldTouch().IsWorldIdle() && isInWorld(); }, 5));
    engine::RunSeconds(3);
    Take("GoldLionInWorld");
    EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u);
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    engine::RunSeconds(7);
    EXPECT_EQ(PlayerState::GetCurrentAnimal(), "LionGold");
    Take("GoldLionPlays");
}
}

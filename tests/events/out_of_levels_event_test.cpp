/*
 * Checks a daily hunt for players who have no main levels left: ten levels bring ten keys, and the
 * keys open three chests. OutOfLevelsEventTest plays without menus, by setting the clock with
 * ComeIn and sending the events of a won level with Win. Its tests cover the rest until midnight,
 * damaged values, a clock that was ahead and the arrival of new main levels. KeyHuntTest then
 * follows the popup, the menu, the level and the way back on the screen.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/level_flow.h"
#include "app/store/coin_currency.h"
#include "app/store/player_currency.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_view.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/events/global_event.h"
#include "engine/platform/device.h"
#include "events/out_of_levels_event.h"
#include "hud/status_menu.h"
#include "services/service_manager.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"
#include "ui/rewards_menu.h"
#include <set>

namespace {

// Players who have won all levels and have no network, with chests at 3, 6 and 10 keys that pay as many coins.
class OutOfLevelsEventTest : public PlayerTest {
protected:
    OutOfLevelsEventTest() {
        engine::Time->SetZone("UTC");
        engine::Device->Reachability = engine::Reachability::None;
        ComeIn(0, 10);
    }

    // Into the world, at that hour of a day.
    void ComeIn(int day, int hour) {
        // Seconds at a midnight in UTC, so day and hour can be added directly. The sum is turned
        // into milliseconds for SetWallTime.
        constexpr std::int64_t midnight = 1736640000;
        engine::Time->SetWallTime((midnight + day * 86400 + hour * 3600) * 1000);
        auto& config = GameConfig::instance();
        config.ProgressionEvents.SetContent(nullptr);
        for (int i = 0; i < 3; i++)
            config.OutOfLevelsEvent->Milestones[i].Rewards = {{"Coins", config.OutOfLevelsEvent->Milestones[i].Wins}};
        // Has to come before InitScheduledEvents, because the event opens for players who have
        // finished the last playable level.
        PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        events.InitScheduledEvents();
        event = OutOfLevelsEvent::instance();
    }

    // Plays the next level, and answers its name.
    std::string Win(LevelLocation location = LevelLocation::OUT_OF_LEVELS) {
        auto name = event->GetLevel();
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(name, 1, location);
        GlobalEvent->StartLevel.Invoke(location);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        return name;
    }
    // The set keeps each name once, so its size tells how many different levels ten wins have led
    // to.
    std::set<std::string> WinAll() {
        std::set<std::string> names;
        for (int i = 0; i < 10; i++) names.insert(Win());
        return names;
    }
    // Ends when no opened chest is left, which relies on CollectReward marking one as paid each
    // time. All three together bring 3 + 6 + 10 = 19 coins.
    void Pay() {
        while (event->CanCollectReward()) event->CollectReward();
    }
    engine::Ref<OutOfLevelsEvent> event;
};

TEST_F(OutOfLevelsEventTest, TenLevelsOpenThreeChestsAndMidnightBringsOthers) {
    auto first = event->GetLevel();
    Win(LevelLocation::MAIN);
    EXPECT_EQ(event->GetPlayerWins(), 0);
    EXPECT_EQ(WinAll().size(), 10u);
    // The first level was also started as a MAIN level above, and that attempt is not counted
    // here.
    EXPECT_EQ(event->GetAttempts(first), 1);
    EXPECT_EQ(event->GetLevel(), "");
    EXPECT_TRUE(event->IsOnCooldown());
    Pay();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 19);

    // Another look at the world puts nothing off.
    ComeIn(0, 23);
    // From eleven at night it is one hour until midnight. Coming in again must not start a new
    // wait of a whole day.
    EXPECT_EQ(event->TimeLeft(), 3600);
    EXPECT_TRUE(event->IsOnCooldown());
    engine::Time->SetWallTime(engine::Time->WallTime() + 3600'000);
    GlobalEvent->Tick.Invoke();
    EXPECT_EQ(event->GetPlayerWins(), 0);
    EXPECT_NE(event->GetLevel(), "");
}

// What was won on the day before is still paid.
TEST_F(OutOfLevelsEventTest, WhoWasAwayAtMidnightFindsNewLevels) {
    WinAll();
    // A damaged count of the chests that were paid.
    PlayerState::SetValue("out_of_levels_event.r", -2'000'000'000);
    Restart();
    ComeIn(1, 0);
    // Nobody has called Pay: the chests of the day before are paid on coming in, before the new
    // hunt replaces them.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 19);
    EXPECT_FALSE(event->CanCollectReward());
    EXPECT_EQ(event->GetPlayerWins(), 0);
    EXPECT_EQ(WinAll().size(), 10u);
}

TEST_F(OutOfLevelsEventTest, AnUnfinishedHuntGoesOnAfterMidnight) {
    for (int i = 0; i < 4; i++) Win();
    auto next = event->GetLevel();
    // Damaged: whether it has begun.
    PlayerState::SetValue("out_of_levels_event.start", 5);
    Restart();
    ComeIn(3, 0);
    EXPECT_EQ(event->GetPlayerWins(), 4);
    EXPECT_EQ(event->GetLevel(), next);
    // Three midnights have passed, but an unfinished hunt doesn't wait for one, so there is no
    // time to show.
    EXPECT_EQ(event->TimeLeft(), 0);
    for (int i = 0; i < 6; i++) Win();
    EXPECT_TRUE(event->IsOnCooldown());
    // The last win falls exactly on a midnight, so the rest lasts a whole day, not zero seconds.
    EXPECT_EQ(event->TimeLeft(), 86400) << "until the midnight that follows";
}

TEST_F(OutOfLevelsEventTest, AClockThatWasAheadPutsNothingOff) {
    ComeIn(30, 10);
    WinAll();
    Pay();
    // The hunt was finished on day 30. Back on day 0 the rest must end at the next midnight, 14
    // hours after ten o'clock, and not 30 days later. That holds with a new start and without one.
    for (bool isNewStart : {true, false}) {
        if (isNewStart) Restart();
        ComeIn(0, 10);
        GlobalEvent->Tick.Invoke();
        EXPECT_TRUE(event->IsOnCooldown());
        EXPECT_EQ(event->TimeLeft(), 14 * 3600);
    }
    ComeIn(1, 0);
    EXPECT_NE(event->GetLevel(), "");
}

TEST_F(OutOfLevelsEventTest, CoinsBuyNewLevelsAtOnce) {
    WinAll();
    Pay();
    // The 19 coins of the chests are less than the reset costs. The next line but one adds just
    // the difference, so the second try leaves exactly 0.
    EXPECT_FALSE(event->PurchaseReset());
    EXPECT_TRUE(event->IsOnCooldown());
    PlayerState::AddCoinCurrency(event->Config().ResetCost - 19, false);
    EXPECT_TRUE(event->PurchaseReset());
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
    EXPECT_EQ(event->GetPlayerWins(), 0);
    EXPECT_NE(event->GetLevel(), "");
}

// New main levels have come. What was begun can be finished today.
TEST_F(OutOfLevelsEventTest, NewMainLevelsLeaveOneMoreDay) {
    for (int i = 0; i < 9; i++) Win();
    // Nine keys open the chests at 3 and 6, which pay 9 coins. The last one follows after midnight
    // with 10 more.
    Pay();
    GameConfig::instance().MaxResidentLevel = 10;
    PlayerState::SetMaxLevelCompleted(10);
    // Makes level 10 the end of the game that the event remembers. Raising the limit to 20
    // afterwards then looks like an update with ten new levels.
    PlayerState::SetValue("out_of_levels_event.max_lvl", 10);
    GameConfig::instance().MaxResidentLevel = 20;
    auto& events = ServiceManager::SocialEventsManager();
    events.InitScheduledEvents();
    ASSERT_TRUE(event->IsActive());
    EXPECT_TRUE(event->GetEventExtended());
    // Midnight comes in the middle of the last level.
    engine::Time->SetWallTime(engine::Time->WallTime() + 86400'000);
    GlobalEvent->Tick.Invoke();
    Win();
    Pay();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 19);
    // The tenth key is won and paid, so the extra day is used up. Neither a tick nor another look
    // at the schedule may open the hunt again.
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(event->IsActive());
    events.InitScheduledEvents();
    EXPECT_FALSE(event->IsActive());
}

TEST_F(OutOfLevelsEventTest, SwitchedOffOrWithoutLevelsThereIsNothing) {
    auto& config = *GameConfig::instance().OutOfLevelsEvent;
    auto pools = std::exchange(config.LevelPools, {});
    ComeIn(1, 10);
    EXPECT_FALSE(event->IsActive());
    // One pool with the levels 1 to 4. Ten keys are still needed, so the four have to be repeated.
    config.LevelPools = {{"ob_", 1, 4}};
    ComeIn(1, 10);
    EXPECT_EQ(WinAll().size(), 4u) << "too few come again";
    config.Enabled = false;
    ComeIn(2, 10);
    EXPECT_FALSE(event->IsActive());
    EXPECT_EQ(event->GetLevel(), "");
}

// Play leads to a level with a key, and on to the menu.
struct KeyHuntTest : ScreensTest {};
TEST_F(KeyHuntTest, PlayLeadsToALevelAndItsWinToAKey) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    // As these are constexpr, the lambdas below can use them without a capture.
    constexpr auto popup = "OutofLevelsEventPopup", menu = "OutOfLevelsEventMenu";
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(popup); }, 5));
    engine::RunSeconds(1);
    Take("KeysPopup");
    Press(popup, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    engine::RunSeconds(1);
    Take("KeysWorld");
    auto isGrey = [] { return StatusMenu::instance()->PlayButtonDisabled->Active(); };
    // There are levels to play, so the button is not grey. It turns grey when the tenth key is
    // found.
    EXPECT_FALSE(isGrey());
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(popup); }, 5));
    Press(popup, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(menu); }, 5));
    engine::RunSeconds(1);
    Take("KeysMenu");
    Press(menu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    auto animal = PregameMenuController::instance()->AnimalIconParent;
    // Opens the menu of the hunt on top of the pregame menu, whose own animal has to hide for as
    // long as that menu is on the stack.
    OutOfLevelsEvent::instance()->Tapped();
    engine::RunSeconds(1);
    Take("KeysBeforeLevel");
    EXPECT_FALSE(animal->Active()) << "the menu has an animal of its own";
    MenuManager->PushMenu(GameConst::Menu_WaitingMenu);
    EXPECT_FALSE(animal->Active()) << "it is still there, below another one";
    // The upper menu is taken away again, so that Play below reaches the menu of the hunt.
    MenuManager->PopNow(GameConst::Menu_WaitingMenu);
    Press(menu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(menu); }, 5));
    EXPECT_TRUE(animal->Active());
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    engine::RunSeconds(6);
    // The view is removed before the win is reported, so the board doesn't go on while the level
    // is being closed.
    engine::Destroy(engine::FindComponent<InGameView>());
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    engine::RunSeconds(3);
    Take("KeysWon", "Continue");
    // Midnight has passed meanwhile.
    GameConfig::instance().CalendarConfig->Enabled = true;
    // RunUntil calls this again and again, so each call may do something: it presses Continue for
    // as long as the postgame menu is there, and ends when the calendar has opened.
    auto goOn = [] {
        if (auto won = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)) won->Send("ContinuePressed");
        return IsOpen(GameConst::Menu_CalendarMenu);
    };
    ASSERT_TRUE(engine::RunUntil(goOn, 40));
    engine::RunSeconds(1);
    Press(GameConst::Menu_CalendarMenu, "Today");
    // The calendar came in between, and the menu of the hunt still has to follow it.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(menu); }, 10));
    auto event = OutOfLevelsEvent::instance();
    EXPECT_EQ(event->GetPlayerWins(), 1);
    // 4 keys are past the first chest and 7 past the second, so both steps of the menu are seen.
    for (int keys : {4, 7}) {
        event->SetPlayerWins(keys);
        GlobalEvent->OutOfLevelsEventChanged.Invoke();
        engine::RunSeconds(1);
        Take("Keys" + std::to_string(keys));
    }
    event->SetPlayerWins(10);
    event->SetComplete(true);
    GlobalEvent->OutOfLevelsEventChanged.Invoke();
    engine::RunSeconds(1);
    Take("KeysRest");
    Press(menu, "Close");
    engine::RunSeconds(3);
    // The chests were not paid yet, so the presents may already be on the screen.
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle() || IsOpen("RewardsMenu"));
    EXPECT_TRUE(isGrey()) << "no level is left for today";
    // Taps the presents away one after the other until the world is idle. Between two of them
    // there may be no RewardsMenu, which is why it is looked up on each call.
    auto takePresents = [] {
        if (auto presents = engine::FindComponent<RewardsMenu>()) presents->Tap();
        return ServiceManager::WorldTouch().IsWorldIdle();
    };
    ASSERT_TRUE(engine::RunUntil(takePresents, 30));
    Press(GameConst::Menu_StatusBanner, "Play");
    // The grey button still answers, but leads to the menu and not to a level.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(menu); }, 5)) << "it tells until when";
    engine::Time->SetWallTime(engine::Time->WallTime() + 86400'000);
    ASSERT_TRUE(engine::RunUntil([&] { return !event->GetLevel().empty(); }, 3));
    Press(menu, "Close");
    // Waits the full five seconds, because the popup must not come at all.
    EXPECT_FALSE(engine::RunUntil([] { return IsOpen(popup); }, 5)) << "the new levels were seen already";
}

// New main levels have come, and one of them waits below the menu.
TEST_F(KeyHuntTest, TheKeysCanBeReachedFromAMainLevel) {
    ReachWorld();
    GameConfig::instance().MaxResidentLevel = 10;
    PlayerState::SetMaxLevelCompleted(10);
    auto& events = ServiceManager::SocialEventsManager();
    events.InitScheduledEvents();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("OutofLevelsEventPopup"); }, 5));
    Press("OutofLevelsEventPopup", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    // From here on main levels are left again, so Play leads to one of them and the hunt is
    // reached by its own button.
    GameConfig::instance().MaxResidentLevel = 20;
    events.InitScheduledEvents();
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    OutOfLevelsEvent::instance()->Tapped();
    engine::RunSeconds(1);
    Press("OutOfLevelsEventMenu", "Play");
    engine::RunSeconds(1);
    Take("KeysInsteadOfMainLevel");
    // The same pregame menu is expected, but now for the level of the hunt. The location at the
    // end proves that the main level was replaced.
    ASSERT_TRUE(IsOpen(GameConst::Menu_PregameMenu));
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    EXPECT_TRUE(CurrentLevel::IsLocation(LevelLocation::OUT_OF_LEVELS));
}

TEST_F(KeyHuntTest, MidnightInALevelTellsOfNewOnesAfterwards) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    constexpr auto popup = "OutofLevelsEventPopup";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(popup); }, 5));
    Press(popup, "Close");
    auto event = OutOfLevelsEvent::instance();
    event->SetPlayerWins(10);
    // Counts the three chests as paid, so that no presents stand between the level and the popup.
    PlayerState::SetValue(event->EventKey() + OutOfLevelsEvent::REWARDS, 3);
    event->SetComplete(true);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));

    // A level of another event, so the hunt gets its new levels while something else is being
    // played.
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_5", 5, LevelLocation::GOLDGUISE);
    GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 10));
    engine::Time->SetWallTime(engine::Time->WallTime() + 86400'000);
    engine::RunSeconds(3);
    EXPECT_NE(event->GetLevel(), "");
    // The new levels are ready during the level, but the news has to wait until the player is back
    // in the world.
    EXPECT_FALSE(IsOpen(popup));
    engine::Destroy(engine::FindComponent<InGameView>());
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::quit, 0, 3, -1, true);
    auto goOn = [] {
        // A level of this location leads back to GoldGuiseMenu, which would keep the popup from
        // opening. It is removed on each call, since it is not known when it comes.
        MenuManager->PopNow("GoldGuiseMenu");
        return IsOpen(popup);
    };
    EXPECT_TRUE(engine::RunUntil(goOn, 10));
}
}

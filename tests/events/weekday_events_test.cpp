/*
 * Builds small event configurations that are open all day and drives them with nothing but the
 * beginning, the win and the loss of levels. The tests then read the counters, medals, gifts and
 * possible losses of each event. Several events settle the bad outcome when a level starts and put
 * it right on a win, so many checks stand between the start and the end of a level. The clock
 * matters only in the tests about midnight and weekdays.
 */
#include "app/config/events/event_configs.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "events/out_of_levels_event.h"
#include "events/progression/first_win_event.h"
#include "events/progression/lost_lore_event.h"
#include "events/streaks/slow_and_steady_event.h"
#include "services/service_manager.h"
#include "tests/support/days.h"
#include "tests/support/player_test.h"

namespace {

// Events that run each day, and levels whose beginning and end is all that they hear.
class WeekdayEventsTest : public PlayerTest {
protected:
    WeekdayEventsTest() { PlayerState::SetMaxLevelCompleted(1); }

    // An event with stages at so many wins. Each brings its number in rockets.
    template <class List> static void Run(Section<List>& section, std::vector<int> stages) {
        auto config = std::make_shared<List>();
        config->Enabled = true;
        WeekdayEventConfig event;
        event._scheduleConfig.Days.resize(7, {.Enabled = true, .StartTime = "00:00", .EndTime = "24:00"});
        for (int wins : stages) event.Milestones.push_back({.Wins = wins, .Rewards = {{"ROCKET", wins}}});
        // The second one of a kind counts nothing.
        config->Events = {event, event};
        section.SetContent(config);
        ServiceManager::SocialEventsManager().Init();
        ServiceManager::SocialEventsManager().InitScheduledEvents();
    }
    static void Start(int level, LevelLocation location = LevelLocation::MAIN) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_" + std::to_string(level), level, location);
        GlobalEvent->StartLevel.Invoke(location);
    }
    // To the events, the count of the moves that are left is the news of a win; no board has to be
    // played.
    static void Win() { GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3); }
    static void Lose() { GlobalEvent->LevelLost.Invoke(); }
    // The number of things that the player would be warned about before giving up the present
    // level.
    static int Losses() { return int(ServiceManager::SocialEventsManager().GetPrefailData().size()); }

    // What the streak brings into the present level.
    static int Rockets(const engine::Ref<IStreakEvent>& streak) {
        // A missing streak and a streak without gifts both count as 0. As a stage gives as many
        // rockets as it needs wins, the amount also tells which stage was reached.
        auto gifts = streak ? streak->GetInLevelBonuses() : std::vector<std::shared_ptr<RedeemableItem>>();
        return gifts.empty() ? 0 : gifts.front()->Amount();
    }
};

TEST_F(WeekdayEventsTest, OnlyTheFirstTryOfALevelWinsAMedal) {
    Run(GameConfig::instance().FirstWinEvents, {1, 2, 3});
    auto event = FirstWinEvent::instance();
    EXPECT_EQ(event->GetMedalForLevel(), Medal::GOLD) << "before the first try";
    std::vector<Medal> medals;
    for (int i = 0; i < 4; i++) {
        Start(5);
        medals.push_back(event->GetMedalForLevel());
        // Only the first try has a medal to lose. From the second one on, the warning has nothing
        // to show.
        EXPECT_EQ(Losses(), i == 0 ? 1 : 0);
        Lose();
    }
    EXPECT_EQ(medals, (std::vector{Medal::GOLD, Medal::SILVER, Medal::BRONZE, Medal::GENERIC}));
    // Four tries were lost before this win, so it brings no medal and nothing to animate.
    Win();
    EXPECT_EQ(event->GetPlayerWins(), 0);
    EXPECT_FALSE(event->GetAnimatePostGameWin());
    Start(6);
    Win();
    EXPECT_EQ(event->GetPlayerWins(), 1);
    EXPECT_TRUE(event->GetAnimatePostGameWin());
    // No screen has shown that medal.
    Start(5);
    Win();
    EXPECT_FALSE(event->GetAnimatePostGameWin());
}

// With all main levels won, the same few key levels are dealt again and again.
TEST_F(WeekdayEventsTest, AKeyLevelCanBeWonAtTheFirstTryEachTimeItIsDealt) {
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    Run(GameConfig::instance().FirstWinEvents, {1, 2, 3});
    auto event = FirstWinEvent::instance();
    auto keys = OutOfLevelsEvent::instance();
    auto play = [&] {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("ob_1", 1, LevelLocation::OUT_OF_LEVELS);
        GlobalEvent->StartLevel.Invoke(LevelLocation::OUT_OF_LEVELS);
        Win();
    };
    // The first win of this key level brings a medal. The second one belongs to the same deal and
    // brings none, until the purchase below deals the keys anew.
    play();
    EXPECT_EQ(event->GetPlayerWins(), 1);
    play();
    EXPECT_EQ(event->GetPlayerWins(), 1);
    PlayerState::AddCoinCurrency(keys->Config().ResetCost, false);
    ASSERT_TRUE(keys->PurchaseReset());
    play();
    EXPECT_EQ(event->GetPlayerWins(), 2);
}

// The golden lion draws from three levels.
TEST_F(WeekdayEventsTest, AGoldenLevelCanBeWonAtTheFirstTryAgainAndAgain) {
    Run(GameConfig::instance().FirstWinEvents, {1, 2, 3});
    auto event = FirstWinEvent::instance();
    // A won level is forgotten when it is completed, so the second win is a first try again and
    // makes 2. A lost one is remembered: the last win is the second try, and the count stays at 2.
    for (auto [isWon, medals] : {std::pair(true, 1), {true, 2}, {false, 2}, {true, 2}}) {
        Start(5, LevelLocation::GOLDGUISE);
        isWon ? Win() : Lose();
        ServiceManager::SocialEventsManager().CompleteLevel(isWon, *GameManager->CurrentLevel);
        EXPECT_EQ(event->GetPlayerWins(), medals);
    }
}

TEST_F(WeekdayEventsTest, AnEventThatHasBegunAnnouncesTheNextDay) {
    engine::Time->SetZone("UTC");
    constexpr std::int64_t midnight = 1'736'899'200'000, hour = 3'600'000;
    engine::Time->SetWallTime(midnight + 10 * hour);
    Run(GameConfig::instance().FirstWinEvents, {1, 2, 3});
    auto notices =
        FirstWinEvent::instance()->SetupNotifications({.Category = NotificationCategory::FirstWinEvent_Start});
    ASSERT_EQ(notices.size(), 1u);
    // From 10 o'clock, 23 hours lead to 9 o'clock on the next morning, while the event itself
    // opens after 14.
    EXPECT_EQ(notices[0].DelayInSeconds, 23 * 3600) << "it opens at midnight, when nobody is called";
}

// The next day has its medals, too, but a new run waits for the world.
TEST_F(WeekdayEventsTest, AMedalThatIsPromisedBeforeMidnightIsGivenAfterIt) {
    engine::Time->SetZone("UTC");
    constexpr std::int64_t midnight = 1'736'899'200'000;
    engine::Time->SetWallTime(midnight - 1000);
    Run(GameConfig::instance().FirstWinEvents, {1, 2, 3});
    Start(5);
    Win();
    FirstWinEvent::instance()->CollectReward();
    Start(6);
    // The day changes while level 6 is being played. The tick lets the event notice it, and the
    // win that follows must still find an event to count it.
    engine::Time->SetWallTime(midnight + 1000);
    GlobalEvent->Tick.Invoke();
    Win();
    ASSERT_TRUE(FirstWinEvent::instance());
    EXPECT_EQ(FirstWinEvent::instance()->GetPlayerWins(), 2) << "with that of the day before";
    EXPECT_TRUE(FirstWinEvent::instance()->CanCollectReward());
}

// The weekend has stages of its own. The game stays open for a week, and then begins anew each day.
TEST_F(WeekdayEventsTest, EntriesOfOneKindTakeTurns) {
    auto& section = GameConfig::instance().FirstWinEvents;
    Run(section, {1, 2, 3});
    // Entry 0 loses the first and the last day of the week, and entry 1 the five between them, so
    // exactly one of the two is open on each day.
    for (std::size_t day = 0; day < 7; day++)
        section->Events[day % 6 ? 1 : 0]._scheduleConfig.Days[day].Enabled = false;
    // The weekend then needs 2, 3 and 4 medals. The single medal of a Saturday is too few for its
    // own first stage, but would be enough for that of Monday if it were carried over.
    for (auto& stage : section->Events[1].Milestones) stage.Wins++;
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    for (int day = 0; day < 15; day++) {
        GoToDay(day);
        if (day > 7) events.LoadData();
        EXPECT_FALSE(events.IsPendingPostGameRewards()) << "a medal of the weekend is worth nothing on Monday";
        events.InitScheduledEvents();
        GlobalEvent->Tick.Invoke();
        EXPECT_TRUE(FirstWinEvent::instance()) << day;
        // Only days 6 and 13 are played. The day is also the number of the level, so both wins are
        // first tries.
        if (day % 7 != 6) continue;
        Start(day);
        Win();
    }
}

TEST_F(WeekdayEventsTest, FewerTriesBringMoreBooks) {
    Run(GameConfig::instance().LostLoreEvents, {6, 15, 30});
    auto event = LostLoreEvent::instance();
    // One book short of the first stage. A first try brings three, so 5 becomes 8, which passes 6
    // and leaves 15 as the next stage.
    event->SetPlayerWins(5);
    Start(5);
    Win();
    EXPECT_EQ(event->GetPlayerWins(), 8);
    EXPECT_EQ(event->BooksEarnedInRound(), 3);
    EXPECT_EQ(event->GetLastMilestoneWins(), 6);
    EXPECT_EQ(event->GetLastWinsTowardsMilestone(), 5);
    EXPECT_EQ(event->Milestone()->Wins, 15);
    EXPECT_TRUE(event->CanCollectReward());
    // Further tries at the same level bring 2, 1 and 1 books: the gain shrinks with each try but
    // doesn't fall below one.
    for (int books : {10, 11, 12}) {
        Start(5);
        Win();
        EXPECT_EQ(event->GetPlayerWins(), books);
    }
}

TEST_F(WeekdayEventsTest, AStreakBringsItsGiftsUntilALevelIsNotWon) {
    Run(GameConfig::instance().WinStreakEvents, {1, 2, 3});
    auto event = WinStreakEvent::instance();
    for (int wins : {0, 1, 2, 3, 4}) {
        Start(5);
        EXPECT_EQ(Rockets(StreakEvents->WinStreak), std::min(wins, 3));
        EXPECT_EQ(Losses(), wins > 0);
        // The flag is cleared by hand, so that the check after the win sees only what this win has
        // done. Wins one to three reach a stage, and the later ones find none left.
        event->newMilestoneReached = false;
        Win();
        EXPECT_EQ(event->newMilestoneReached, wins < 3) << wins;
    }
    EXPECT_FALSE(event->CanCollectReward());
    // The app is killed in a level.
    Start(5);
    // The count falls to 0 as soon as the level begins, and a win brings it back with one more. A
    // game that ends in between has therefore already paid for it.
    EXPECT_EQ(event->GetPlayerWins(), 0);
    Lose();
    Start(5);
    EXPECT_EQ(Rockets(StreakEvents->WinStreak), 0);
    Lose();
    EXPECT_TRUE(event->streakLost) << "nobody has told the player yet";
}

TEST_F(WeekdayEventsTest, ARunOnTheEndlessPathPromisesAndCostsNothing) {
    Run(GameConfig::instance().LostLoreEvents, {6});
    Run(GameConfig::instance().WinStreakEvents, {1, 2, 3});
    Start(5);
    Win();
    Start(6);
    // One comes from each event: the books of a first try and the streak of one win.
    EXPECT_EQ(Losses(), 2);
    EXPECT_TRUE(ServiceManager::SocialEventsManager().GetLevelMedal());
    Win();
    Start(0, LevelLocation::ENDOFCONTENT);
    EXPECT_EQ(Losses(), 0);
    EXPECT_FALSE(ServiceManager::SocialEventsManager().GetLevelMedal());
    // An ordinary level would have laid the streak down at its start. On the endless path both
    // wins are still there.
    EXPECT_EQ(WinStreakEvent::instance()->GetPlayerWins(), 2);
}

TEST_F(WeekdayEventsTest, WhoIsSlowAndSteadyFallsBackByOneStage) {
    Run(GameConfig::instance().SlowAndSteadyEvents, {1, 3, 5, 8, 9});
    auto event = SlowAndSteadyEvent::instance();
    // The fall goes to the stage before the last one reached. With 6 steps the stage at 5 is
    // reached, so 3 remain; with 12 it is the one at 9, so 8 remain. Below the second stage
    // nothing remains.
    for (auto [steps, afterLoss] : {std::pair(0, 0), {1, 0}, {2, 0}, {3, 1}, {6, 3}, {9, 8}, {12, 8}}) {
        event->SetPlayerWins(steps);
        Start(5);
        EXPECT_EQ(event->GetPlayerWins(), afterLoss) << "in the level, at " << steps;
        Lose();
        EXPECT_EQ(event->GetPlayerWins(), afterLoss);
        // The loss has lowered the count, so it is set again before the same level is tried with a
        // win.
        event->SetPlayerWins(steps);
        Start(5);
        Win();
        EXPECT_EQ(event->GetPlayerWins(), steps + 1);
    }
    EXPECT_EQ(Losses(), 0);
    // The last win made 13 steps, far beyond the last stage, which goes on giving its nine
    // rockets.
    EXPECT_EQ(Rockets(StreakEvents->SlowAndSteady), 9);
}
}

/*
 * Tests the endless path for players who have won every level: which board comes next, when a run
 * may begin or go on, which result is kept and how tickets return. EndOfContentEventTest does this
 * locally, with a config from Offer() and a clock moved by GoTo(). PathOnServerTest plays against
 * a backend instead, where commands make requests fail, and checks that scores and rewards still
 * arrive once. Both take the event from EndOfContentEvent::Get() after the data is loaded.
 */
#include "app/config/config_sections.h"
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/device/device_state.h"
#include "app/player/player_events.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "core/events/global_event.h"
#include "events/end_of_content_event.h"
#include "events/endless/ticket_manager.h"
#include "events/race_group.h"
#include "events/social_events_manager.h"
#include "gs/data/json.h"
#include "services/time_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"
#include "tests/support/source_dir.h"

namespace {

constexpr std::int64_t start = 1'700'000'000;

// A path of ten minutes, which has just begun.
EndOfContentEventConfig Path() {
    // The ordinary boards have names of one letter, so a test can tell them from the special ones
    // by length.
    EndOfContentEventConfig path;
    path._startTime = start;
    path._duration = 600;
    path.StartLevels = {"first"};
    path.SecondLevels = {"second"};
    path.Levels = {"a", "b", "c"};
    path.HardLevels = {"hard"};
    path.DesperationLevels = {"last"};
    path.LowMoves = 3;
    path.MovesTrigger = 12;
    return path;
}
// Tickets get the same limits with and without the EOC suffix, so it doesn't matter which pair
// applies. LoadData() comes last, as the event is built from the config.
void Offer(EndOfContentEventConfig path = Path()) {
    auto& config = GameConfig::instance();
    config.MatchMarathon.SetContent(std::make_shared<MatchMarathonConfig>());
    config.MatchMarathon->Enabled = config.MatchMarathon->TicketsEnabled = true;
    config.MatchMarathon->MaxTickets = config.MatchMarathon->MaxTicketsEOC = 3;
    config.MatchMarathon->TicketTimerSeconds = config.MatchMarathon->TicketTimerSecondsEOC = 600;
    config.Events->BalloonPlatform.Events = {std::move(path)};
    ServiceManager::SocialEventsManager().LoadData();
}
void GoTo(std::int64_t second) { engine::Time->SetWallTime((start + second) * 1000); }

class EndOfContentEventTest : public PlayerTest {
protected:
    // The order matters: time and level decide whether the event is open to the player, so both
    // are set before it is loaded.
    EndOfContentEventTest() {
        GoTo(0);
        PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
        Offer();
        path = EndOfContentEvent::Get();
    }
    engine::Ref<EndOfContentEvent> path;
};

TEST_F(EndOfContentEventTest, TheFirstBoardComesFirstAndThatForTheLastMovesOnceInARun) {
    ASSERT_TRUE(path);
    for (int run = 0; run < 2; run++) {
        EXPECT_EQ(path->GetLevelName(), "first") << run;
        auto definition = std::make_shared<LevelDefinition>();
        definition->InfinitePath = true;
        InGameModel level;
        level.InitFromBoardModel(std::make_shared<BoardModel>(3, 3), definition);
        // Pretends that so many boards are cleared and so many moves left, then asks for the next
        // board.
        auto next = [&](int cleared, int moves) {
            level.MyInfinitePathTracker->StepsTaken = 9 * (cleared + 1);
            level.MyInfinitePathTracker->BoardsCleared = cleared;
            level.MyMovesModel->DebugSetMovesLeft(moves);
            return path->GetLevelName();
        };
        EXPECT_EQ(next(0, 8), "second");
        auto before = next(1, 20);
        EXPECT_EQ(before.size(), 1u) << "hard ones come later";
        // exchange() returns the old name and stores the new one in before, which is compared by
        // reference. So two neighbours are compared twenty times, and no board may follow itself.
        for (int i = 0; i < 20; i++) EXPECT_NE(std::exchange(before, next(2, 11)), before);
        // Both limits include their own value: 12 moves bring a hard board, 3 the last one. With 1
        // move left it doesn't come again in this run.
        EXPECT_EQ(next(3, 12), "hard");
        EXPECT_EQ(next(4, 3), "last");
        EXPECT_NE(next(5, 1), "last");
        // The next round has to begin without a level, or its first board wouldn't be "first".
        BoardUtil::ClearRefs();
    }
}

TEST_F(EndOfContentEventTest, NoRunBeginsInTheLastMinuteAndNoneGoesOnInTheLastHalf) {
    // Starting ends 60 seconds before the 600 are over, playing 30 before: at 539 that leaves 1
    // and 31. Neither falls below 0, and the event itself stays active until 600.
    for (auto [second, runs, toStart, toPlay] : {std::tuple(0, true, 540, 570),
                                                 {539, true, 1, 31},
                                                 {540, true, 0, 30},
                                                 {570, true, 0, 0},
                                                 {600, false, 0, 0}}) {
        GoTo(second);
        EXPECT_EQ(path->IsActive(), runs) << second;
        EXPECT_EQ(path->StartTimeLeft(), toStart) << second;
        EXPECT_EQ(path->PlayTimeLeft(), toPlay) << second;
        EXPECT_EQ(path->IsStartTimeOver(), toStart == 0) << second;
        EXPECT_EQ(path->IsPlayTimeOver(), toPlay == 0) << second;
    }
    GoTo(0);
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel() - 1);
    EXPECT_FALSE(path->IsActive()) << "a level is still to be won";
    GoTo(-100);
    EXPECT_EQ(path->TimeToStart(), 0) << "nobody announces it then";
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    EXPECT_EQ(path->TimeToStart(), 100);
}

// An update brings more levels.
TEST_F(EndOfContentEventTest, NewLevelsTakeNobodyOffThePath) {
    auto& config = GameConfig::instance();
    // The player is now 15 levels short of the end, which would normally close the path.
    config.MaxResidentLevel = config.MaxReleaseLevel = PlayerState::MaxLevelCompleted() + 15;
    for (int steps : {0, 12}) {
        // Steps saved under this run's start keep the path open; a score of 0 doesn't. They have
        // to be there before Offer() loads the event.
        PlayerState::SetEventScore("EndOfContentEvent_" + std::to_string(start), steps);
        Offer();
        auto present = EndOfContentEvent::Get();
        EXPECT_EQ(present && present->IsActive(), steps > 0) << steps;
    }
}

TEST_F(EndOfContentEventTest, OnlyABetterRunIsKept) {
    auto& info = GameManager->PostGameInfo;
    InfinitePathTracker run;
    // Reaching the same 7 again is no record. The old score checked after the loop is the one that
    // 9 has beaten.
    for (auto [steps, isNew, best] : {std::tuple(7, true, 7), {7, false, 7}, {5, false, 7}, {9, true, 9}}) {
        run.StepsTaken = steps;
        path->CompleteLevel(&run);
        EXPECT_EQ(info.newHighScore, isNew) << steps;
        EXPECT_EQ(path->BestScore(), best) << steps;
    }
    EXPECT_EQ(info.oldHighScore, 7);
}

TEST_F(EndOfContentEventTest, AnEntryOfTheServerIsReadAsAWhole) {
    // The start comes in milliseconds, the other times in seconds. The buffer of 20 replaces the
    // usual 30, hence 880. The entry names no first board, and "first" from Path() must not
    // survive.
    path->InitFromJson("EndOfContentEvent_7", gs::data::JSON::Parse<gs::data::Dictionary>(R"({
        "startTime": 1700000000000, "duration": 900, "levels": ["x"], "moves": 8, "end_buffer": 20, "pvp_rewards": [
            {"rewards": [{"type": "Coins", "amount": 30}, {"type": "Coins"}]}, {}, {"rewards": [{"type": "Coins", "amount": 10}]},
            {"rewards": []}]})"));
    EXPECT_EQ(path->TimeLeft(), 900);
    EXPECT_EQ(path->PlayTimeLeft(), 880);
    EXPECT_EQ(path->GetLevelName(), "x");
    EXPECT_TRUE(PlayerState::HasEventScore("EndOfContentEvent_7"));
    // The second lacks its list, and is no rank.
    for (auto [rank, coins] : {std::pair(1, 30), {2, 10}, {3, 0}, {4, 0}, {0, 0}, {-1, 0}}) {
        auto rewards = path->GetRewardsForRank(rank);
        EXPECT_EQ(rewards.empty() ? 0 : rewards[0].Count, coins) << rank;
    }
}

// ---------------------------------------------------------------------- Tickets

TEST_F(EndOfContentEventTest, TicketsComeAsTimeGoesBy) {
    TicketManager tickets;
    tickets.Init();
    EXPECT_EQ(TicketManager::GetTickets(), 3);
    // The tickets are brought up to date by the tick, so the clock has to be moved before it and
    // the result read after it.
    auto tick = [](std::int64_t second) {
        GoTo(second);
        GlobalEvent->Tick.Invoke();
        return std::pair(TicketManager::GetTickets(), TicketManager::TimeLeft());
    };
    using State = std::pair<int, std::int64_t>;
    TicketManager::SetTickets(0);
    EXPECT_EQ(tick(100), State(0, 600));
    EXPECT_EQ(tick(700), State(0, 0)) << "it comes with the next second";
    // 1500 seconds since the timer began at 100 make two tickets and half of a third.
    EXPECT_EQ(tick(1600), State(2, 300)) << "300 of the next 600 seconds have passed";
    EXPECT_EQ(tick(50), State(2, 0)) << "the clock was set back";
    EXPECT_EQ(tick(51), State(2, 600));
    // The timer began at 51 with two tickets, below the ceiling of 3. All three intervals are paid
    // out, which makes five.
    EXPECT_EQ(tick(51 + 3 * 600), State(5, 0)) << "whoever was away has more than the ceiling";
    // An interval of zero stops the supply: more than a day later there is still one ticket.
    GameConfig::instance().MatchMarathon->TicketTimerSecondsEOC = 0;
    TicketManager::SetTickets(1);
    EXPECT_EQ(tick(90'000), State(1, 0));
}

// ---------------------------------------------------------------------- With the server

class PathOnServerTest : public QuboClientTest {
protected:
    // The backend gets its own copies before Begin() is called. copy_file() fails if the target
    // exists, so the folder must be fresh.
    PathOnServerTest() {
        for (const char* file : {"/events.json", "/configuration.json"})
            std::filesystem::copy_file(SourceDir(std::string("/backend") + file), folder + "/backend" + file);
    }
    // Can be called again to load what a command has changed. The time must be synced before the
    // events are loaded, since it decides which of them run. path is null if none does.
    void Enter() {
        Begin();
        PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
        ASSERT_TRUE(engine::RunUntil([] { return TimeManager::IsSyncedNow(); }, 10));
        GameConfig::CreateInstance();
        ServiceManager::SocialEventsManager().LoadData();
        engine::RunSeconds(2);
        path = EndOfContentEvent::Get();
    }
    // Waits for the answer, then gives the scores in the order of the cached list, so a test can
    // check the places too.
    std::vector<std::int64_t> Scores() {
        bool hasCome = false;
        path->FetchGroup([&](auto&) { hasCome = true; });
        EXPECT_TRUE(engine::RunUntil([&] { return hasCome; }, 10));
        std::vector<std::int64_t> scores;
        for (auto& row : path->CachedLeaderboard) scores.push_back(row.Score);
        return scores;
    }
    engine::Ref<EndOfContentEvent> path;
};

TEST_F(PathOnServerTest, ARunWithoutANetworkCountsAtOnceAndIsSentWithTheNextLook) {
    Enter();
    world->Command("path 10");
    Enter();
    ASSERT_TRUE(path);
    EXPECT_EQ(Scores().back(), 0);
    // Looks the row up on every call, because a fetch may replace the list.
    auto own = [&] { return FindLocalPlayer(path->CachedLeaderboard)->Score; };
    world->Command("status 503 pvp.updateScore");
    InfinitePathTracker run;
    run.StepsTaken = 11;
    path->CompleteLevel(&run);
    EXPECT_TRUE(engine::RunUntil([&] { return own() == 11; }, 5));
    world->Command("mend");
    // The first look still brings the server's 0, but also sends the 11 that had failed. Two
    // seconds later the second look finds it there.
    for (int known : {0, 11}) {
        Scores();
        EXPECT_EQ(own(), known);
        engine::RunSeconds(2);
    }
}

// The best run reaches the server, and is paid by its place, once, also when the answer to the claim was lost.
TEST_F(PathOnServerTest, TheSecondPlaceIsPaidOnce) {
    Enter();
    EXPECT_FALSE(path) << "it isn't Saturday";
    world->Command("path 10");
    Enter();
    ASSERT_TRUE(path);
    auto begun = path->GetStartTime();
    EXPECT_EQ(Scores().size(), 5u);
    InfinitePathTracker run;
    run.StepsTaken = 15;
    path->CompleteLevel(&run);
    engine::RunSeconds(2);
    EXPECT_EQ(std::ranges::count_if(path->CachedLeaderboard, &BasicLeaderboardModel::IsNewScore), 1);
    // One second before the end of the ten minutes: the places are settled, but nothing may be
    // claimed yet.
    engine::Time->SetWallTime((begun + 599) * 1000);
    EXPECT_EQ(Scores(), (std::vector<std::int64_t>{19, 15, 11, 7, 3}));
    EXPECT_FALSE(path->CanShowRewards());
    world->Command("status 503 pvp.claimReward");
    world->Command("lose pvp.ackReward");
    engine::Time->SetWallTime(now = (begun + 601) * 1000);
    int coins = PlayerState::GetCoinCurrency();
    ASSERT_TRUE(path->CanShowRewards());
    // From here on just the requests of the claim are counted.
    bodies.clear();
    // In the first round the claim fails, so nothing is acknowledged. The second gets as far as
    // the acknowledgement, whose answer is lost.
    for (int returns = 0; returns < 2; returns++) {
        path->ShowRewards();
        engine::RunSeconds(30);
        EXPECT_EQ(Count(bodies, "pvp.ackReward"), returns) << "what has failed is tried again";
    }
    // The first new start has to bring the 120 coins in spite of the lost answer, and the second
    // must not add them again.
    for (int i = 0; i < 2; i++) {
        Quit();
        Enter();
        ServiceManager::SocialEventsManager().ChainEventDialogs();
        engine::RunSeconds(10);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 120);
    }
}
}

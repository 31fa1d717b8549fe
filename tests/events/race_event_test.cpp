#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "events/race/razirevizez_event.h"
#include "events/social_events_manager.h"
#include "services/time_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/source_dir.h"

namespace {

// The races that the server offers, as players meet them.
class RaceEventTest : public QuboClientTest {
protected:
    RaceEventTest() {
        std::filesystem::copy_file(SourceDir("/backend/events.json"), folder + "/backend/events.json");
    }

    // Starts the game and comes into the world.
    void Enter() {
        Begin();
        if (PlayerState::MaxLevelCompleted() < 12) PlayerState::SetMaxLevelCompleted(12);
        ASSERT_TRUE(engine::RunUntil([] { return TimeManager::IsSyncedNow(); }, 10));
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        engine::RunSeconds(2);
        events.InitScheduledEvents();
        race = RazirevizezEvent::instance();
    }
    void Win(int tries) {
        level++;
        GameManager->CurrentLevel =
            std::make_shared<CurrentLevel>("mt_" + std::to_string(level), level, LevelLocation::MAIN);
        for (int i = 0; i < tries; i++) GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        engine::RunSeconds(2);
    }

    // The scores of the others, the best first.
    std::vector<std::int64_t> Rivals() {
        bool hasCome = false;
        race->FetchGroup([&](auto&) { hasCome = true; });
        EXPECT_TRUE(engine::RunUntil([&] { return hasCome; }, 10));
        std::vector<std::int64_t> scores;
        for (auto& row : race->CachedLeaderboard)
            if (&row != race->GetLocalPlayerFromLeaderboard()) scores.push_back(row.Score);
        return scores;
    }
    void GoTo(std::int64_t minute) { engine::Time->SetWallTime(now = start + minute * 60'000); }
    engine::Ref<RazirevizezEvent> race;
    std::int64_t start = 0;
    int level = 0;
};

TEST_F(RaceEventTest, FewerTriesBringMorePointsAndTheRivalsStayTheSame) {
    Enter();
    EXPECT_FALSE(race) << "it isn't Sunday";
    world->Command("race 10");
    start = engine::Time->WallTime();
    Enter();
    ASSERT_TRUE(race);
    for (auto [tries, points] : {std::pair(1, 100), {2, 160}, {3, 190}, {7, 220}}) {
        Win(tries);
        EXPECT_EQ(race->GetPoints(), points) << tries;
    }
    EXPECT_EQ(race->GetPlayerWins(), 1) << "medals are for first tries";
    for (int i = 0; i < 2; i++) {
        now = start + 5 * 60'000 - 100'000;
        Enter();
        ASSERT_TRUE(race);
        GoTo(5);
        EXPECT_EQ(Rivals(), (std::vector<std::int64_t>{300, 220, 150, 70}));
        EXPECT_EQ(race->GetPoints(), 220);
        world = nullptr;
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }});
    }
}

// The answer to the claim is lost, and the game is left.
TEST_F(RaceEventTest, ThirdPlacePaysExactlyOnceAndNotBeforeTheEnd) {
    Begin();
    world->Command("race 10");
    start = engine::Time->WallTime();
    Enter();
    ASSERT_TRUE(race);
    for (int i = 0; i < 4; i++) Win(1);
    while (race->CanCollectReward()) race->CollectReward();
    int coins = PlayerState::GetCoinCurrency();
    EXPECT_EQ(race->GetPoints(), 400);
    EXPECT_FALSE(race->CanCollectLeaderboardRewards());
    world->Command("lose pvp.ackReward");
    GoTo(11);
    ASSERT_TRUE(race->CanCollectLeaderboardRewards());
    race->CalculatePVPReward();
    engine::RunSeconds(30);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    for (int i = 0; i < 2; i++) {
        Quit();
        Enter();
        auto owed = SocialEventsManager::instance()->GetScheduledEvent<RazirevizezEvent>();
        ASSERT_TRUE(owed);
        if (owed->CanCollectLeaderboardRewards()) owed->CalculatePVPReward();
        engine::RunSeconds(10);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 60);
    }
}

TEST_F(RaceEventTest, WithoutAServerThereIsNone) {
    Begin(false);
    PlayerState::SetMaxLevelCompleted(15);
    ServiceManager::SocialEventsManager().LoadData();
    for (int day = 0; day < 7; day++) {
        engine::Time->SetWallTime(engine::Time->WallTime() + 86'400'000);
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        EXPECT_FALSE(RazirevizezEvent::instance());
    }
}
}

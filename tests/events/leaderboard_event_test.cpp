/*
 * Checks races against other players: how scores turn into ranks, and how ranks turn into coins
 * and a rating. Race is a LeaderboardEvent with small fixed rewards. Join starts a race on the
 * test server, finds its id and calls Enter, which builds the event on the client. The id and
 * start stay in the fixture, so that a test can quit, begin again and enter the same race.
 */
#include "app/store/player_currency.h"
#include "events/leaderboard_event.h"
#include "events/race_group.h"
#include "gs/data/data.h"
#include "services/time_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/source_dir.h"

namespace {

using gs::data::Data, gs::data::Dictionary;

// A race of ten minutes. The first three ranks pay 30, 20 and 10 coins, the fourth 2 and all others 1.
class Race : public LeaderboardEvent {
public:
    Race(std::string id, std::int64_t start) : _id(std::move(id)) {
        auto window = std::make_shared<TimedScheduleConfig>();
        window->StartTime = start;
        window->Duration = 600;
        SetStages(window, {});
        SetEnabled(true, 0);
        // The position in the list is the rank less one: the first entry, 30 coins, belongs to
        // rank 1.
        for (int coins : {30, 20, 10}) LeaderboardRewards.push_back({{"Coins", coins}});
        LoserRewards = {{"Coins", 2}};
        LoserRewardsMaxRank = 4;
        ParticipationRewards = {{"Coins", 1}};
        // The tests show what these bounds do: rank 3 and better raise the rating by one, rank 9
        // lowers it, and rank 5 or an unknown rank of -1 leaves it alone.
        RatingData = {3, 8};
    }
    std::string EventId() const override { return _id; }
    // The key takes what follows the first underscore: \"RazirevizezEvent_1\" gives
    // \"RazirevizezEvent.1\". Without an underscore npos + 1 wraps to 0, and the whole id is used.
    std::string EventKey() const override { return "RazirevizezEvent." + _id.substr(_id.find('_') + 1); }
    OzmEvent<>& EventStatusChanged() const override { return _changed; }
    std::shared_ptr<engine::Picture> GetIcon() const override { return nullptr; }
    void Tapped() override {}
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData&) override {
        return {};
    }

protected:
    void StartEvent() override {}
    void registerForNotifications() override {}

private:
    std::string _id;
    mutable OzmEvent<> _changed;
};

const engine::Register<Race> registered("RaceOfTests");

class LeaderboardEventTest : public QuboClientTest {
protected:
    LeaderboardEventTest() {
        // Without options copy_file throws if the target exists, so this has to be the first copy
        // into the folder.
        std::filesystem::copy_file(SourceDir("/backend/events.json"), folder + "/backend/events.json");
    }

    // Begins a race, and meets the others.
    void Join() {
        Begin();
        world->Command("race 10");
        start = engine::Time->WallTime() / 1000;
        // The answer comes later, so the id is stored in the fixture and the wait below ends when
        // it is there. After an error it stays empty and the wait fails after its limit.
        client->GetPVPEvents(
            engine::Nobody,
            [this](const Dictionary& answer) {
                for (auto [id, event] : Data::Get<Dictionary>(answer, "events"))
                    if (id.find("_r") != id.npos) race = id;
            },
            [](auto&) {});
        ASSERT_TRUE(engine::RunUntil([this] { return !race.empty(); }, 10));
        Enter();
    }
    void Enter() {
        // The race is bound to a time window, so the event is built after the clock has been
        // synchronized.
        ASSERT_TRUE(engine::RunUntil([] { return TimeManager::IsSyncedNow(); }, 10));
        event = std::make_unique<Race>(race, start);
        event->Init();
    }
    void Fetch() {
        bool hasCome = false;
        event->FetchGroup([&](auto&) { hasCome = true; });
        ASSERT_TRUE(engine::RunUntil([&] { return hasCome; }, 10));
    }

    std::string race;
    std::int64_t start = 0;
    std::unique_ptr<Race> event;
};

TEST_F(LeaderboardEventTest, WhoGainsAPlaceIsFirstSeenAtTheOldOne) {
    Join();
    Fetch();
    ASSERT_EQ(event->CachedLeaderboard.size(), 5u);
    EXPECT_TRUE(event->RankUpdated) << "the first rank";
    // Pretends that the player was last seen at rank 5, so that the jump to rank 1 has an old
    // place to start from.
    event->SetLeaderboardRank(5);
    event->SetPoints(1000);
    event->UpdateScore();
    ASSERT_TRUE(
        engine::RunUntil([&] { return event->RankUpdated && event->GetLocalPlayerFromLeaderboard()->NewScore; }, 10));
    // The new values stand beside the old ones, which stay until the change has been shown.
    auto* own = event->GetLocalPlayerFromLeaderboard();
    EXPECT_EQ(own->NewRank, 1);
    EXPECT_EQ(own->NewScore, 1000);
    EXPECT_EQ(own->Score, 0);
    EXPECT_EQ(event->GetLeaderboardRank(), 5);
    // The entry under the player's own id must be readable. For others a bad score is tolerated,
    // as the last test shows.
    auto users = Data::Obj(client->ClientId(), Data::Obj("currentVal", "many"));
    EXPECT_THROW(ReadRaceGroup(Data::Obj("group", Data::Obj("users", users))), gs::Error)
        << "a wrong rank would be paid";
}

// The server has noted the claim, but its answer never came.
TEST_F(LeaderboardEventTest, TheFinalRankIsPaidOnceAlsoWhenAnAnswerIsLost) {
    Join();
    event->SetPoints(1000);
    event->UpdateScore();
    engine::RunSeconds(3);
    EXPECT_FALSE(event->CanCollectLeaderboardRewards());
    world->Command("lose pvp.ackReward");
    // 700 seconds are more than the 600 of the race, so it is over.
    now += 700'000;
    engine::Time->SetWallTime(now);
    ASSERT_TRUE(event->CanCollectLeaderboardRewards());
    // The claim closes at once, before any answer, so a second tap can't claim again. As the
    // answer is lost, no coins have come after 30 seconds.
    event->CalculatePVPReward();
    EXPECT_FALSE(event->CanCollectLeaderboardRewards());
    engine::RunSeconds(30);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
    // The first new start has to recover the 30 coins of rank 1 and the step in rating, and the
    // second must add nothing to either.
    for (int i = 0; i < 2; i++) {
        event = nullptr;
        Quit();
        Begin();
        Enter();
        if (event->CanCollectLeaderboardRewards()) event->CalculatePVPReward();
        engine::RunSeconds(10);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), 30);
        EXPECT_EQ(LeaderboardEvent::GetPVPRating(), 1);
    }
}

TEST_F(LeaderboardEventTest, RanksPayAndMoveLeagues) {
    Begin(false);
    Race event("RazirevizezEvent_1", 0);
    auto coins = [&](int rank) {
        auto rewards = event.GetRewardsForRank(rank);
        return rewards.empty() ? 0 : rewards[0].Count;
    };
    EXPECT_EQ(coins(1), 0) << "without points";
    event.SetPoints(1);
    // Ranks -1 and 0 stand for no known place and still pay the single coin for taking part, once
    // there are points.
    for (auto [rank, expected] : {std::pair(-1, 1), {0, 1}, {1, 30}, {3, 10}, {4, 2}, {5, 1}})
        EXPECT_EQ(coins(rank), expected) << rank;
    for (auto [rank, rating] : {std::pair(8, 0), {2, 1}, {5, 1}, {-1, 1}, {3, 2}, {9, 1}}) {
        event.AdjustPVPRating(rank);
        EXPECT_EQ(LeaderboardEvent::GetPVPRating(), rating) << rank;
    }
    std::vector<BasicLeaderboardModel> rows(3);
    rows[0].Score = 20;
    rows[1].Score = rows[2].Score = 50;
    BasicLeaderboard::SortAndRank(rows);
    // Equal scores share a rank and the next score follows without a gap: 50, 50 and 20 become 1,
    // 1 and 2, not 1, 1 and 3.
    EXPECT_EQ(std::tuple(rows[0].Rank, rows[1].Rank, rows[2].Rank), std::tuple(1, 1, 2));
}

TEST_F(LeaderboardEventTest, AWrongEntryOfTheServerCostsOnlyItself) {
    // The second user has text where a number and an object belong. The row stays in the group,
    // and the score of the first is still read.
    auto users = Data::Obj("a", Data::Obj("currentVal", 5), "b", Data::Obj("currentVal", "many", "display", "none"));
    auto group = ReadRaceGroup(Data::Obj("group", Data::Obj("users", users)));
    ASSERT_TRUE(group);
    EXPECT_EQ(group->size(), 2u);
    EXPECT_EQ(group->front().Score, 5);
    auto coins = Data::Obj("Id", "Coins", "Count", 3), unreadable = Data::Obj("Id", "Coins", "Count", "many");
    // Two of the three rewards are dropped, one for not being an object and one for its count, and
    // the good one after them is still read.
    auto rewards = LeaderboardEvent::ParseRewardList(Data::Obj("Rewards", Data::Arr("none", unreadable, coins)));
    EXPECT_EQ(rewards.size(), 1u);
}
}

/*
 * Lets a client with a clan play matches against the test's server and follows them from the list
 * of challenges to the prize. Levels go through the social events manager, the server keeps the
 * score, and the prize arrives as coins once the match is over and the event dialogs are run.
 * Server news comes only with the answers to requests, so tests call Hear after a server command.
 * Several tests call Enter again as a restart or use persist and recover to change what the device
 * remembers.
 */
#include "app/game/current_level.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "engine/platform/device.h"
#include "events/social_events_manager.h"
#include "events/team_collection_event.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "social/challenges/async_op_challenge_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/source_dir.h"
#include <fstream>

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::Value;

// In milliseconds, like the wall clock it is added to.
constexpr std::int64_t Minute = 60'000;

// A player with a clan, and a server with challenges.
class ChallengesTest : public QuboClientTest {
protected:
    ChallengesTest() { std::filesystem::copy(SourceDir("/backend/events.json"), folder + "/backend/events.json"); }
    // Called a second time within a test it acts as a restart of the game. Level 7, which Play
    // uses, is the next one after the six completed.
    void Enter() {
        Begin();
        PlayerState::SetMaxLevelCompleted(6);
        engine::RunSeconds(3);
    }
    void Found(const char* name) {
        ServiceManager::ClanService().Create(ClanModel("", name), [](auto&) {});
        engine::RunSeconds(2);
        // A failed ASSERT leaves only this helper, and the calling test goes on.
        ASSERT_TRUE(ServiceManager::ClanService().MyClan());
    }
    // Any request brings what the server has to tell.
    static void Hear() {
        for (int i = 0; i < 3; i++) {
            ServiceManager::ClanService().Search({"x"}, [](auto&) {});
            engine::RunSeconds(1);
        }
    }
    static AsyncOpChallengeManager& Manager() {
        // The cast to a reference throws if the client has another kind of manager.
        return dynamic_cast<AsyncOpChallengeManager&>(*ServiceManager::QuboClient().ChallengeManager());
    }
    static std::vector<std::shared_ptr<TeamCollectionEvent>> Events() {
        return SocialEventsManager::instance()->GetTeamEvents();
    }
    // The network may go before the feast is over.
    static void Play(int pieces, bool won, bool staysOnline = true) {
        auto& events = ServiceManager::SocialEventsManager();
        CurrentLevel level("mt_7", 7, LevelLocation::MAIN);
        events.StartLevel(level);
        for (int i = 0; i < pieces; i++) events.Collect("blue");
        events.Collect("red");
        events.CollectFeedback();
        if (won) events.WinLevel(level);
        if (!staysOnline) engine::Device->Reachability = engine::Reachability::None;
        events.CompleteLevel(won, level);
        engine::Device->Reachability = engine::Reachability::LocalNetwork;
        engine::RunSeconds(1);
    }
    // The coins that a match of ten minutes brings when it is over.
    int PrizeAtTheEnd() {
        // Twelve minutes are past the end of a match of ten. The result is the difference in
        // coins, so what the player owned before does not matter.
        engine::Time->SetWallTime(now += 12 * Minute);
        engine::RunSeconds(1);
        int coins = PlayerState::GetCoinCurrency();
        ServiceManager::SocialEventsManager().ChainEventDialogs();
        engine::RunSeconds(5);
        return PlayerState::GetCoinCurrency() - coins;
    }
    // What the server says, such as "me 12, b 0".
    static std::string Standing(const std::string& challengeId) {
        // "nothing" remains if no answer comes within the second. Otherwise each row is written as
        // rank and score, such as "1:12 ".
        std::string told = "nothing";
        ServiceManager::ChallengeService().GetMatchLeaderboard(challengeId, [&](bool success, auto& rows) {
            told = success ? "" : "failure";
            for (auto& row : rows) told += std::to_string(row.Rank) + ":" + std::to_string(row.Score) + " ";
        });
        engine::RunSeconds(1);
        return told;
    }
};

// The number in "a" is the timestamp of the list the client has. It first asks with 0 and then
// keeps quiet until an answer comes.
TEST_F(ChallengesTest, TheListIsAskedForOnceAndThenOnlyConfirmed) {
    Enter();
    auto& manager = Manager();
    auto next = [&] { return JSON::Stringify(manager.oobBuildRequest()); };
    auto hear = [&](const char* part) { manager.oobProcessResponse(JSON::Parse(part)); };
    gs::GS::GetAPI({})->ClanManager().OnConnect.Invoke({});
    EXPECT_EQ(next(), R"({"cmd":"fcc","a":0})");
    EXPECT_EQ(next(), "null");
    // Of these four entries only the second is kept. An empty name or a plain number must not cost
    // the rest of the list.
    hear(R"({"ts": 7, "c": [{"c": "x", "startdate": 1, "enddate": 2}, {"c": "x", "cid": "later"}, {"c": ""}, 5]})");
    EXPECT_EQ(next(), R"({"a":7})");
    ASSERT_EQ(manager.UpcomingChallenges().size(), 1);
    EXPECT_EQ(manager.UpcomingChallenges()[0]->ConfigId, "later");
    // The same timestamp again is confirmed again, but its empty list does not replace the one
    // already held.
    hear(R"({"ts": 7, "c": []})");
    EXPECT_EQ(next(), R"({"a":7})");
    EXPECT_EQ(manager.UpcomingChallenges().size(), 1);
    // A newer timestamp without a list makes the client ask, still naming 7 as what it has. An
    // older one, 5, leads to no request.
    hear(R"({"ts": 9})");
    EXPECT_EQ(next(), R"({"cmd":"fcc","a":7})");
    hear(R"({"ts": 5})");
    EXPECT_EQ(next(), "null");
}

// Rank 0 serves the ranks without rewards of their own. Rank 3 has no entry and gets its 1 coin,
// as do 4 and 7, although there is a record for 4. Rank 2 has an entry that names no item, so it
// gets nothing. The start of 5000 ms is told as 5 seconds.
TEST_F(ChallengesTest, RewardsAreReadByTheirRanks) {
    auto record = JSON::Parse(R"({"c": "x", "startdate": 5000, "enddate": "soon", "clanRewards": [
        {"rank": 1, "id": "Coins", "amount": 10}, {"rank": 0, "id": "Coins", "amount": 1}, {"id": "Coins"},
        {"rank": 1, "id": "ROCKET", "amount": 2}, {"rank": 4, "id": "BOMB", "amount": 1}, {"rank": 2}]})");
    auto challenge = std::make_shared<Challenge>(record.AsDictionary());
    EXPECT_EQ(JSON::Stringify(Challenge(challenge->ToObject()).ToObject()), JSON::Stringify(challenge->ToObject()));
    TeamCollectionEvent event({}, challenge);
    std::string amounts;
    for (int rank : {1, 2, 3, 4, 7}) {
        for (auto& reward : event.GetClanRewards(rank)) amounts += reward->ToString() + " ";
        amounts += "| ";
    }
    EXPECT_EQ(amounts, "Coins 10 ROCKET 2 | | Coins 1 | Coins 1 | Coins 1 | ");
    EXPECT_TRUE(event.GetPlayerRewards(5).empty());
    EXPECT_EQ(event.GetClanPlacements().size(), 4);
    EXPECT_EQ(event.GetStartTime(), 5);
}

TEST_F(ChallengesTest, OnlyWonLevelsCountAndThePrizeIsPaidOnce) {
    Enter();
    Found("Hedgehogs");
    world->Command("challenge 10");
    Hear();
    auto events = Events();
    ASSERT_EQ(events.size(), 2) << "that of the week runs, too";
    auto event = events[1];
    EXPECT_TRUE(event->IsActive());
    // Shared, because the callback can be called more than once for one request and may come late.
    auto scores = std::make_shared<std::string>();
    auto askForClans = [&] {
        ServiceManager::ChallengeService().GetClansWithMatchLeaderboard(event->EventId(), [scores](auto& clans) {
            for (auto& clan : clans) *scores += std::to_string(clan.Score);
            *scores += ". ";
        });
        engine::RunSeconds(2);
    };
    askForClans();
    // The first win is completed without a network and must still arrive later: 8 + 4 = 12, while
    // the 5 of the lost level do not count.
    Play(8, true, false);
    Play(4, true);
    Play(5, false);
    askForClans();
    // The first request hears only 0. The second hears the known 0 first and then the fresh 12.
    EXPECT_EQ(*scores, "0. 0. 12. ") << "what is known, and then what is new";
    EXPECT_EQ(Standing(event->EventId()), "1:12 ");

    // A second one, and a restart.
    engine::Time->SetWallTime(now += Minute);
    world->Command("challenge 20");
    Hear();
    EXPECT_EQ(Events().size(), 3);
    Enter();
    ASSERT_EQ(Events().size(), 3);
    event = Events()[1];
    EXPECT_EQ(Standing(event->EventId()), "1:12 ");
    EXPECT_FALSE(event->CanShowRewards());

    // Thirteen minutes after the start the match of ten is over, while the one of twenty, begun a
    // minute later, still runs.
    engine::Time->SetWallTime(now += 12 * Minute);
    engine::RunSeconds(1);
    int coins = PlayerState::GetCoinCurrency();
    // The first attempt to collect is meant to fail, so the prize has to come from the second one,
    // 40 seconds later.
    world->Command("lose challenge.collect");
    auto ask = [] { ServiceManager::SocialEventsManager().ChainEventDialogs(); };
    ask();
    engine::RunSeconds(40);
    ask();
    ASSERT_TRUE(engine::RunUntil([=] { return PlayerState::GetCoinCurrency() > coins; }, 10));
    engine::RunFrames(2);

    // Killed right after it was paid, the game still knows of the match.
    Enter();
    EXPECT_EQ(Events().size(), 3);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 120);
    // Asking again after the restart pays nothing more, but it removes the finished match, which
    // leaves two of the three events.
    for (int i = 0; i < 2; i++) {
        ask();
        engine::RunSeconds(5);
    }
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 120);
    EXPECT_EQ(Events().size(), 2);
}

TEST_F(ChallengesTest, AWrongValueCostsNeitherTheRanksNorThePrize) {
    Enter();
    Found("Hedgehogs");
    world->Command("challenge 10");
    Hear();
    auto id = Events()[1]->EventId();
    Play(4, true);
    // Changes the first rank and the first "pr" in each answer from one digit to a word, so that
    // "rank":1 becomes "rank":"first". The rank is then read as 0, while the score of 4 and the
    // prize stay.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) {
        for (std::string key : {"\"rank\":", "\"pr\":"})
            if (auto at = answer.body.find(key); at != std::string::npos)
                answer.body.replace(at + key.size(), 1, "\"first\"");
    };
    EXPECT_EQ(Standing(id), "0:4 ");
    EXPECT_EQ(PrizeAtTheEnd(), 120);
}

TEST_F(ChallengesTest, ThePrizeIsPaidAlsoWhereNothingWasCollected) {
    Enter();
    Found("Hedgehogs");
    world->Command("challenge 10");
    Hear();
    Play(4, true);
    // Another device of the player, which has seen none of that.
    Manager().recover("", 1, Dictionary::New());
    gs::GS::GetAPI({})->ClanManager().OnConnect.Invoke({});
    Hear();
    ASSERT_EQ(Events().size(), 2);
    EXPECT_EQ(PrizeAtTheEnd(), 120);
}

// The device learns of the new clan at once, and never that the old one is gone.
TEST_F(ChallengesTest, MatchesOfAFormerClanAreForgotten) {
    Enter();
    Found("Hedgehogs");
    Hear();
    auto& manager = Manager();
    // The first round restores the record as it was, and the match stays. The second puts another
    // clan into it, and the match is gone on connecting, before any time has passed for the server
    // to answer.
    for (const char* clan : {"", "former"}) {
        ASSERT_EQ(manager.CurrentMatches().size(), 1);
        auto record = manager.persist("");
        if (*clan) record.Set("clan", clan);
        manager.recover("", 1, record);
        gs::GS::GetAPI({})->ClanManager().OnConnect.Invoke({});
        EXPECT_EQ(manager.CurrentMatches().empty(), *clan != 0);
    }
    Hear();
    EXPECT_EQ(manager.CurrentMatches().size(), 1);
}

TEST_F(ChallengesTest, AMatchThatIsNoLongerPaidIsForgotten) {
    Enter();
    Found("Hedgehogs");
    world->Command("challenge 10");
    Hear();
    auto id = Events()[1]->EventId();
    Play(1, true);
    // The days add up: after 13 the match is still known, after 15 it is gone. The comparison
    // counts as 1 or 0, the number of matches expected.
    for (int days : {13, 2}) {
        now += days * 1440 * Minute;
        Enter();
        Hear();
        EXPECT_EQ(std::ranges::count(Events(), id, &TeamCollectionEvent::EventId), days == 13);
    }
}
}

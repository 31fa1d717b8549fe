/*
 * Drives the smaller clients of the SDK, from inbox and friends to trading and the store, against
 * the test backend and checks what their callbacks tell. Many calls go through Ask, which runs the
 * engine until a success or failure has left its text in heard. Commands to world lose or delay
 * answers, Disturb replaces the body of an answer, and Asked tells which requests went out, so an
 * empty text from it proves that a client answered by itself. Become switches to another player
 * with fresh files, while the server keeps what the former one did.
 */
#include "gs/clients/clan/clan_error.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/clients/friends/friend_manager.h"
#include "gs/clients/inbox/inbox.h"
#include "gs/clients/leaderboard/leaderboard_manager.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/clients/rating/rating.h"
#include "gs/clients/reward/reward_manager.h"
#include "gs/clients/skirmish/skirmish_manager.h"
#include "gs/clients/trading/trading.h"
#include "gs/core/rating_vote.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/clients/clients_test.h"
#include "tests/gs/core/errors.h"

using namespace gs;

namespace {

class OtherClientsTest : public ClientsTest {
protected:
    // Turns the callback's bool into a text, so that an empty result means that no callback came
    // within 20 seconds.
    std::string SendLetter(const data::Value& target) {
        std::string told;
        Api().inbox().Send(target, "gift", "An apple", nullptr, this,
                           [&](bool success) { told = success ? "yes" : "no"; });
        engine::RunUntil([&] { return !told.empty(); }, 20);
        return told;
    }
};

TEST_F(OtherClientsTest, ALetterSentTwiceIsThereOnce) {
    std::string tom = Become("tom");
    Become("mia");
    // The first sending is reported as failed and the second as done, yet tom must find a single
    // letter. That is what lets a game simply send again after a failure.
    world->Command("lose _sm");
    EXPECT_EQ(SendLetter(tom), "no");
    EXPECT_EQ(SendLetter(tom), "yes");
    Become("tom");
    // Asks the server directly and not through the inbox client, so the count shows what is stored
    // there before and after List.
    EXPECT_EQ(Data::Get<data::List>(Call("RetrieveInboxMessagesOp"), "r.messages").Count(), 1u);
    data::List letters;
    Api().inbox().List(
        this, [&](const data::List& given) { letters = given; }, false, 0, 0);
    engine::RunSeconds(1);
    ASSERT_TRUE(letters && letters.Count() == 1);
    EXPECT_EQ(Data::Get<std::string>(letters[0], "subject"), "An apple");
    EXPECT_EQ(Data::Get<data::List>(Call("RetrieveInboxMessagesOp"), "r.messages").Count(), 1u) << "it stays there";

    std::string told;
    Api().inbox().Del(Data::Get<std::string>(letters[0], "id"), this,
                      [&](bool success) { told = success ? "yes" : "no"; });
    engine::RunSeconds(1);
    EXPECT_EQ(told, "yes");
    // The count is taken after the backend has started anew, so the deletion has to outlast that.
    StartBackend();
    EXPECT_EQ(Data::Get<data::List>(Call("RetrieveInboxMessagesOp"), "r.messages").Count(), 0u);

    // Letters that are taken out stay until they are here. None brings more than players give each other.
    Become("mia");
    // Asks for 1,000,000 coins, of which 100 arrive below. Nobody listens for the outcome, so the
    // engine runs for three seconds before Become changes the player.
    Api().inbox().Send(tom, "Gift", "", Data::Obj("type", "Coins", "num", 1'000'000), this, {});
    engine::RunSeconds(3);
    Become("tom");
    // Lists with true, which also removes the letters from the server, and answers their number,
    // or -1 for a null list. A null list is a real answer here, so isTold and not letters has to
    // end the waiting.
    auto takeOut = [&] {
        bool isTold = false;
        Api().inbox().List(
            this,
            [&](const data::List& given) {
                letters = given;
                isTold = true;
            },
            true, 0, 0);
        engine::RunUntil([&] { return isTold; }, 20);
        engine::RunSeconds(1);
        return letters ? int(letters.Count()) : -1;
    };
    world->Command("lose _rm");
    // When the removal fails the player gets no letters at all, rather than letters that are still
    // on the server. The next try brings the one letter and the third none, so its coins can't be
    // taken twice.
    EXPECT_EQ(takeOut(), -1);
    EXPECT_EQ(takeOut(), 1);
    EXPECT_EQ(Data::Get<int>(letters[0], "data.num"), 100);
    EXPECT_EQ(takeOut(), 0);
    Disturb = [](const std::string&, backend::HttpAnswer& answer) {
        answer.body = R"({"s":true,"r":{"r":{"messages":["odd",{"id":{}}]}}})";
    };
    // Neither a plain string nor an object as id makes the client fail: both entries are handed
    // on.
    EXPECT_EQ(takeOut(), 2);

    // A refusal stands in the result.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) {
        answer.body = R"({"s":true,"r":{"status":false,"r":{"error":1}}})";
    };
    EXPECT_EQ(SendLetter(tom), "no");
    // An empty list counts as true, as the 0 from takeOut shows, so the check below holds only if
    // the callback really came with a null list.
    letters = data::List::New();
    Api().inbox().List(
        this, [&](const data::List& given) { letters = given; }, false, 0, 0);
    engine::RunSeconds(1);
    EXPECT_FALSE(letters);

    for (auto& [target, error] : {std::pair(data::Value(5), "List must be either a string or an List of Strings"),
                                  {Data::Arr("a", 5), "All elements in passed list must be Strings"}})
        try {
            // A wrong target is thrown at the caller during the call itself, so the empty callback
            // is never needed.
            Api().inbox().Del(target, this, {});
            ADD_FAILURE();
        } catch (const Error& refusal) {
            EXPECT_EQ(refusal.Message(), error);
        }
}

TEST_F(OtherClientsTest, FriendsAreFetchedOnceAndThenFollowed) {
    Start();
    auto& friends = Api().FriendManager();
    // Lets a call to the friend manager be written once as a function of its two callbacks; the
    // text comes back and the result stays in heard.
    auto Do = [&](auto call) {
        return Ask([&](auto success, auto failure) { call(std::move(success), std::move(failure)); });
    };
    auto GetFriends = [&] {
        Do([&](auto success, auto failure) { friends.getPlayers(this, std::move(success), std::move(failure)); });
        return JSON::Stringify(heard.result);
    };
    auto Block = [&](auto success, auto failure) {
        friends.block(Data::Obj("a.b", 1), this, std::move(success), std::move(failure));
    };
    // Changes need the fetched list, so block fails until getPlayers has run once, even if that
    // brings no friends.
    EXPECT_EQ(Do(Block), "Players have not been fetched yet");
    EXPECT_EQ(GetFriends(), R"({"friends":{}})");
    Do([&](auto success, auto failure) {
        // The id a.b has a dot, which separates the steps of a path elsewhere. It must be taken as
        // one key: blocking it and removing c leaves only d.
        friends.update(Data::Obj("a.b", 1, "c", 2, "d", 3), this, std::move(success), std::move(failure));
    });
    EXPECT_EQ(Do(Block), "done");
    Do([&](auto success, auto failure) { friends.remove({"c"}, this, std::move(success), std::move(failure)); });
    // Forgets the requests so far, so that the empty text below speaks for GetFriends alone.
    Asked();
    EXPECT_EQ(GetFriends(), R"({"friends":{"d":3}})");
    EXPECT_EQ(Asked(), "");

    // Another player has other friends, also if an answer about the former ones is still on its way.
    world->Command("trickle 5 friend.fetch");
    Api().SetSocialId("ov7");
    engine::RunSeconds(5);
    // Ask would wait for the answer, but here the player has to change back while the slow fetch
    // is under way. The 30 seconds then let the late answer arrive; had it been reported too,
    // heard.text would hold a second text.
    heard = {};
    friends.getPlayers(this, heard.Success(), heard.Failure());
    engine::RunSeconds(0.5f);
    Api().SetSocialId({});
    engine::RunSeconds(30);
    EXPECT_EQ(heard.text, "Another player has logged in");
    EXPECT_EQ(GetFriends(), R"({"friends":{"d":3}})");

    world->Command("status 500");
    int failures = 0;
    friends.remove({"d"}, this, {}, [&](const APIError& error) {
        failures++;
        throw error;
    });
    engine::RunSeconds(20);
    EXPECT_EQ(failures, 1) << "a callback that fails isn't called again";
}

TEST_F(OtherClientsTest, BoardsTakeTheScoreOfTheirFormula) {
    Start();
    auto& boards = Api().leaderboard();
    // Answers the score in the last request, so the checks see what the client worked out and not
    // what the server made of it.
    auto Update = [&] {
        Ask([&](auto success, auto failure) {
            boards.updateUser("wins", this, std::move(success), std::move(failure));
        });
        return JSON::Stringify(Data::Get<data::Value>(lastBody, "p.score"));
    };
    auto Get = [&] {
        return Ask(
            [&](auto success, auto failure) { boards.getLeaderboards(this, std::move(success), std::move(failure)); });
    };
    EXPECT_EQ(Get(), "done");
    Asked();
    EXPECT_EQ(Get(), "done");
    EXPECT_EQ(Asked(), "");
    // Halves go to the even neighbour: 41.5 becomes 42, and 42.5 becomes 42 as well, where
    // rounding up would give 43.
    Set("stats", Data::Obj("global", Data::Obj("wins", 41.5)));
    EXPECT_EQ(Update(), "42");
    Set("stats", Data::Obj("global", Data::Obj("wins", 42.5)));
    EXPECT_EQ(Update(), "42");
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  boards.fetchTopUsers("wins", 10, 0, this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(Found<int>("users[0].score"), 42);
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  boards.getReward("nothing", this, std::move(success), std::move(failure));
              }),
              "Invalid Leaderboard");
}

TEST_F(OtherClientsTest, NobodyGetsOntoABoardByARefusal) {
    Start();
    auto& boards = Api().leaderboard();
    EXPECT_NE(Ask([&](auto success, auto failure) {
                  boards.ackReward("wins", this, std::move(success), std::move(failure));
              }),
              "done");
    // The fetch itself must succeed, because Found also gives an empty list when there is no
    // result at all.
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  boards.fetchTopUsers("wins", 10, 0, this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(Found<data::List>("users").Count(), 0u);
}

TEST_F(OtherClientsTest, TradesComeWithTheirCounters) {
    Become("tom");
    auto Claim = [&] {
        return Ask([&](auto success, auto failure) {
            Api().Trading().ClaimItem("123456789012", this, std::move(success), std::move(failure));
        });
    };
    // An id of 11 characters is refused by an exception before any callback, while the one of 12
    // used elsewhere goes to the server.
    EXPECT_THROW(Api().Trading().PutItem("12345678901", "pear", this, {}, {}), ArgumentError);
    EXPECT_EQ(Claim(), "Error with code.");
    EXPECT_EQ(heard.code, int(trading::error::TradingError::ITEM_ID_NOT_FOUND));
    EXPECT_EQ(Api().Trading().Counters().MaxDailyClaims, 0) << "refusals leave the counters alone";
    // The words come from m or else from r.error. The third answer claims success but its counters
    // are empty; it must fail too, and with null for the words any text but "done" will do.
    for (auto [refusal, words] : {std::pair(R"({"status":false,"m":"The market is closed"})", "The market is closed"),
                                  {R"({"status":false,"r":{"error":"MarketClosed"}})", "MarketClosed"},
                                  {R"({"status":true,"r":{"success":true},"postCount":{}})", nullptr}}) {
        // Holds refusal by reference, which lasts for one round only, so Disturb is set anew in
        // each round and cleared after the loop.
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            answer.body = std::string(R"({"s":true,"r":)") + refusal + "}";
        };
        std::string told = Claim();
        EXPECT_FALSE(told.empty() || told == "done") << refusal;
        EXPECT_EQ(told, words ? words : told);
    }
    Disturb = nullptr;
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  Api().Trading().PutItem("123456789012", "pear", this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(Api().Trading().Counters().PostCount, 1);
    Become("mia");
    // The same player may claim the item again and hears "done" both times, while ann, who comes
    // later, is told that it isn't found.
    EXPECT_EQ(Claim(), "done");
    EXPECT_EQ(Claim(), "done") << "an answer may have been lost";
    EXPECT_EQ(Api().Trading().Counters().ClaimableItems, 9);
    Become("ann");
    EXPECT_EQ(Claim(), "Error with code.") << "it is gone";
}

TEST_F(OtherClientsTest, SmallClientsTellTheServersCodes) {
    Start();
    auto getReward = [&] {
        return Ask([&](auto success, auto failure) {
            Api().reward().getReward("welcome", this, std::move(success), std::move(failure));
        });
    };
    // A repeat soon after the lost call still brings the reward, but 90 seconds later the same
    // request is refused.
    world->Command("lose reward.getReward");
    EXPECT_NE(getReward(), "done");
    EXPECT_EQ(getReward(), "done");
    engine::RunSeconds(90);
    EXPECT_NE(getReward(), "done") << "each reward comes once";
    Ask([&](auto success, auto failure) {
        Api().reward().getReward("nothing", this, std::move(success), std::move(failure));
    });
    // RewardError and SkirmishError each have an enum called SkirmishErrorCode, so the class in
    // front decides which codes are meant.
    EXPECT_EQ(heard.code, int(reward::RewardError::SkirmishErrorCode::BAD_REWARD));
    Ask([&](auto success, auto failure) {
        Api().skirmish().getChallenger("mt_1", "score", 0.5f, this, std::move(success), std::move(failure));
    });
    EXPECT_EQ(heard.code, int(skirmish::SkirmishError::SkirmishErrorCode::NO_CHALLENGER));
    EXPECT_EQ(Data::Opt<std::string>(Call("challenge.match", Data::Obj("id", "mt_1")), "m"),
              "There is no such challenge")
        << "those of clans are something else";

    // Successes and failures write into the same text, so an unexpected failure would show up in
    // the comparison. The exchange below empties it for the last vote.
    std::string told;
    auto fail = [&](const std::string& message) { told += message; };
    Api().Rating().Vote(
        LikeRatingVote("story"), this, [&] { told += "voted "; }, fail);
    engine::RunSeconds(1);
    Api().Rating().GetVotes(
        {"story"}, this, [&](const data::List& stories) { told += JSON::Stringify(stories); }, fail);
    engine::RunSeconds(1);
    EXPECT_EQ(std::exchange(told, {}), R"(voted [{"sid":"story","likes":1,"score":0.0}])");
    EXPECT_EQ(ErrorOf([&] { Api().Rating().GetVotes({}, this, {}, {}); }), "storyIds is empty");
    // The outer s is true and only the inner status is false, so the client has to look at the
    // inner one to call fail with its message.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) {
        answer.body = R"({"s":true,"r":{"status":false,"m":"No more votes"}})";
    };
    Api().Rating().Vote(
        LikeRatingVote("story"), this, [&] { told += "voted "; }, fail);
    engine::RunSeconds(1);
    EXPECT_EQ(told, "No more votes");
}

TEST_F(OtherClientsTest, WhatIsSwitchedOffSaysSoAtOnce) {
    Start();
    Asked();
    auto& clans = Api().ClanManager();
    // The engine doesn't run between these calls and the check, so both failures must be told
    // before the calls return.
    clans.create("", this, heard.Success(), heard.Failure());
    clans.search(nullptr, nullptr, 10, 0, this, heard.Success(), heard.Failure());
    EXPECT_EQ(heard.text, "NullClanManager does not support create NullClanManager does not support search");
    // What is written into the dictionary from bans() must not turn up in the next one, so no
    // caller can leave entries behind for others.
    clans.bans().Set("a", 1);
    EXPECT_EQ(clans.bans().Count(), 0u);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(clan::ClanError::create(12)->Message(), "This clan has already reached max users");
    // Codes without an error of their own, here 0 and 16, give null instead of a general error.
    EXPECT_FALSE(clan::ClanError::create(0) || clan::ClanError::create(16));

    mtx::NullStorekitHandler store;
    int failures = 0;
    // Declared ahead of Register because the callback uses it to take itself off the event while
    // that is being raised. The second purchase then finds no listener, and the count stays at 1.
    engine::Handler handler;
    handler = store.OnPurchaseFail.Register(this, [&] {
        failures++;
        store.OnPurchaseFail.UnRegister(handler);
    });
    store.Purchase("coins");
    store.Purchase("coins");
    EXPECT_EQ(failures, 1);
}
}

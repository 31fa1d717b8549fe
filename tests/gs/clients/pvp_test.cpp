/*
 * Drives the client's race manager against a backend that runs inside the test and obeys text
 * commands such as "race 10". The fixture wraps the manager's calls in Ask, which gives "done" or
 * the text of the error, while the answer itself is left in heard for the test to look into.
 * BeginRace has to come before the helpers that need an event, since it fills race and points.
 * Time moves by hand: the wall clock is set for the client's own waiting periods, and the engine
 * is run for the backend's.
 */
#include "gs/clients/pvp/pvp_error.h"
#include "gs/clients/pvp/pvp_event_manager.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/clients/clients_test.h"
#include "tests/gs/core/errors.h"

using namespace gs;

namespace {

class RaceTest : public ClientsTest {
protected:
    static constexpr std::int64_t Minute = 60'000;
    pvp::PVPEventManager& Races() { return Api().pvp(); }
    std::string GetEvents() {
        return Ask(
            [&](auto success, auto failure) { Races().getEvents(this, std::move(success), std::move(failure)); });
    }
    std::string GetGroup() {
        return Ask(
            [&](auto success, auto failure) { Races().getGroup(race, this, std::move(success), std::move(failure)); });
    }
    // updateScore answers twice: it returns the client's own view at once, which is kept in
    // atOnce, and hands the server's view to the success callback.
    std::string UpdateScore() {
        return Ask([&](auto success, auto failure) {
            atOnce = Races().updateScore(race, this, std::move(success), std::move(failure));
        });
    }
    std::string Calculate() {
        return Ask([&](auto success, auto failure) {
            Races().calculateReward(race, this, std::move(success), std::move(failure));
        });
    }
    std::string Acknowledge() {
        return Ask(
            [&](auto success, auto failure) { Races().ackReward(race, this, std::move(success), std::move(failure)); });
    }

    // Begins a race of ten minutes, which the client then knows.
    void BeginRace() {
        world->Command("race 10");
        ASSERT_EQ(GetEvents(), "done");
        // There is also the one of the next Sunday.
        for (auto [id, event] : Found<data::Dictionary>("events"))
            if (id.find("_r") != id.npos) race = id;
        // The points lie under the part of the id behind its first underscore, so an id like a_r7
        // gives RazirevizezEvent.r7.points.
        points = "RazirevizezEvent." + race.substr(race.find('_') + 1) + ".points";
    }

    // The player's score in a group.
    static int ScoreIn(const data::Dictionary& info, const std::string& player) {
        auto users = Data::Get<data::Dictionary>(info, "group.users");
        // The id is looked up as a plain key, because one such as ov7.x[2] holds a dot and
        // brackets that a path would take apart. A player who isn't in the group gives -1, which
        // differs from a score of 0.
        const data::Value* user = users.Find(player);
        return user ? Data::Get<int>(*user, "currentVal") : -1;
    }
    std::string Me() { return *Races().UserId(); }

    std::string race, points;
    data::Dictionary atOnce;
};

TEST_F(RaceTest, TheListIsAskedForEveryTenMinutes) {
    Start();
    ASSERT_EQ(GetEvents(), "done");
    Asked();
    std::int64_t start = engine::Time->WallTime();
    // The clock is set relative to start and not to the step before. Reading Asked empties it, so
    // each call sees just its own request.
    auto Sent = [&](std::int64_t milliseconds) {
        engine::Time->SetWallTime(start + milliseconds);
        EXPECT_EQ(GetEvents(), "done");
        return !Asked().empty();
    };
    EXPECT_FALSE(Sent(599'999));
    EXPECT_TRUE(Sent(600'000));
    // A day back, the last request lies in the future. The client asks again instead of waiting
    // for the clock to catch up, and counts from the new time, so one second later nothing is
    // sent.
    EXPECT_TRUE(Sent(600'000 - 86'400'000)) << "the clock was set back";
    EXPECT_FALSE(Sent(601'000 - 86'400'000));
    Start();
    Asked();
    EXPECT_EQ(GetEvents(), "done");
    EXPECT_EQ(Asked(), "aOp ") << "always first after a restart";

    // The list was asked for just now, so of the sixty steps those at minute 10, 20, 30, 40, 50
    // and 60 send a request.
    int requests = 0;
    for (int minute = 0; minute < 60; minute++) {
        engine::Time->SetWallTime(engine::Time->WallTime() + Minute);
        GetEvents();
        requests += !Asked().empty();
    }
    EXPECT_EQ(requests, 6);
}

TEST_F(RaceTest, AServerThatStartsOnASundayHasTheRaceOfThatDay) {
    // The nineteenth of November 2023.
    constexpr std::int64_t noon = 1'700'395'200'000;
    // The old backend has to go first, or the new one would open the folder while the old one
    // still holds its database.
    world = nullptr;
    world = std::make_unique<backend::Backend>(backend::Backend::Options{folder + "/backend", [] { return noon; }});
    Start();
    ASSERT_EQ(GetEvents(), "done");
    int running = 0;
    for (auto [id, event] : Found<data::Dictionary>("events"))
        running +=
            Data::Get<std::int64_t>(event, "startTime") <= noon && Data::Get<std::int64_t>(event, "endTime") > noon;
    EXPECT_EQ(running, 1);
}

TEST_F(RaceTest, TheScoreFollowsTheStateOnBothSides) {
    Start();
    Api().SetSocialId("ov7.x[2]");
    engine::RunSeconds(3);
    BeginRace();
    ASSERT_EQ(GetGroup(), "done");
    EXPECT_EQ(Found<data::Dictionary>("group.users").Count(), 5u) << "four rivals and the player";

    Set(points.c_str(), 120);
    EXPECT_EQ(UpdateScore(), "done");
    EXPECT_EQ(ScoreIn(atOnce, "ov7.x[2]"), 120);
    EXPECT_EQ(ScoreIn(heard.result, "ov7.x[2]"), 120);

    Set(points.c_str(), 150);
    // The command spoils a single request. The client keeps the 150 it worked out, and the next
    // update brings it to the server.
    world->Command("lose pvp.updateScore");
    EXPECT_NE(UpdateScore(), "done");
    EXPECT_EQ(ScoreIn(Races().getCachedInfo(race), "ov7.x[2]"), 150);
    EXPECT_EQ(UpdateScore(), "done");
    EXPECT_EQ(ScoreIn(heard.result, "ov7.x[2]"), 150);

    // A formula that fails leaves all as it is.
    LogLines log;
    Set(points.c_str(), Data::Obj("not", "a number"));
    EXPECT_EQ(UpdateScore(), "done");
    EXPECT_FALSE(Data::Has(lastBody, "p.clientScore"));
    EXPECT_EQ(ScoreIn(atOnce, "ov7.x[2]"), 150);
    EXPECT_EQ(ScoreIn(heard.result, "ov7.x[2]"), 150);
    EXPECT_NE(log.Take().front().find("Error calculating clientScore for event " + race), std::string::npos);
}

TEST_F(RaceTest, TheEndIsPaidOnce) {
    Start();
    BeginRace();
    std::int64_t end = Data::Get<std::int64_t>(Data::Get<data::Value>(heard.result, {"events", race}), "endTime");
    GetGroup();
    Set(points.c_str(), 500);
    UpdateScore();
    // Turns a moment into seconds since Noon and runs what is left of them: for 600 seconds past
    // Noon at a run time of 15, that is 585.
    auto WaitUntil = [&](std::int64_t moment) {
        // The backend goes by the run time.
        engine::RunSeconds(float(moment - Noon) / 1000 - float(engine::Time->RealTime()));
    };
    WaitUntil(end - 1000);
    EXPECT_EQ(Calculate(), "Event is not over");
    // The end itself no longer belongs to the race, so from this very moment the score is refused
    // and the reward can be calculated.
    WaitUntil(end);
    EXPECT_EQ(UpdateScore(), "Event is over");
    EXPECT_EQ(Acknowledge(), "Final reward has not been calculated");
    ASSERT_EQ(Calculate(), "done");
    auto me = Data::Get<data::Dictionary>(heard.result, "group.users").Find(Me())->AsDictionary();
    EXPECT_EQ(Data::Get<int>(me, "rank"), 2) << "600, 500, 450, 300, 150";

    // Only the answer is lost. The server has noted the acknowledgement, so the second try hears
    // that it came already.
    world->Command("lose pvp.ackReward");
    EXPECT_NE(Acknowledge(), "done");
    EXPECT_EQ(Acknowledge(), "Final reward has already been acked");
    EXPECT_EQ(Calculate(), "done") << "the ranks can be had again";
}

TEST_F(RaceTest, EachFaultIsOneFailure) {
    Start();
    BeginRace();
    for (auto [fault, error] : {std::pair("half", "Connection error: ConnectFailure"),
                                {"silent", "Connection error: Timeout"},
                                {"broken", "Bad response from server"},
                                {"status 500", "Server error: 500"}}) {
        world->Command(fault);
        EXPECT_TRUE(GetGroup().starts_with(error)) << heard.text;
        std::string once = heard.text;
        engine::RunSeconds(20);
        EXPECT_EQ(heard.text, once);
    }
    Asked();
    EXPECT_EQ(ErrorOf([&] { Races().getGroup(race, this, {}, {}); }), "Missing success callback");
    EXPECT_EQ(ErrorOf([&] { Races().getGroup(race, this, heard.Success(), {}); }), "Missing failure callback");
    engine::RunSeconds(1);
    EXPECT_EQ(Asked(), "");
}

TEST_F(RaceTest, ErrorsHaveAClassForEachCode) {
    Start();
    race = "nothing";
    bool isInvalid = false, isOther = false;
    // The callback writes to locals by reference, so the test has to wait for the answer before it
    // returns.
    Races().getGroup(race, this, heard.Success(), [&](const APIError& error) {
        isInvalid = dynamic_cast<const pvp::InvalidEventError*>(&error);
        isOther = dynamic_cast<const pvp::EventOverError*>(&error);
    });
    engine::RunSeconds(1);
    EXPECT_TRUE(isInvalid && !isOther);
    EXPECT_EQ(pvp::PvpError::create(16)->Message(), "Event has not started");
    EXPECT_FALSE(pvp::PvpError::create(17));
    EXPECT_FALSE(pvp::PvpError::create(-1));
}

TEST_F(RaceTest, AnotherPlayerHasNoGroupsYet) {
    Start();
    BeginRace();
    GetGroup();
    int changes = 0;
    Races().OnUserIdChange.Register(this, [&] { changes++; });
    Api().SetSocialId("ov8");
    EXPECT_EQ(JSON::Stringify(Races().getCachedInfo(race)), R"({"eventId":")" + race + "\"}");
    EXPECT_EQ(Races().UserId(), "ov8");
    EXPECT_EQ(changes, 1);
    auto known = Races().getEvents(this, heard.Success(), heard.Failure());
    EXPECT_TRUE(Data::Get<data::Dictionary>(known, "events").Has(race)) << "the events are for all players";
}

TEST_F(RaceTest, WhatIsAskedBeforeThePlayerHasAnIdCountsAsWell) {
    Start();
    BeginRace();
    DeleteFiles();
    device = "another device";
    ConnectedTest::Start(Descriptor());
    ASSERT_FALSE(Races().UserId());
    // The id is there with the first answer, and is asked for before the second one comes.
    Races().getEvents(
        this, [&](const data::Dictionary&) { Races().UserId(); }, heard.Failure());
    EXPECT_EQ(GetGroup(), "done");
    EXPECT_TRUE(Races().UserId());
    // The id became known after the group was asked for. That must not count as a change of
    // player, or the fetched group would be thrown away.
    EXPECT_TRUE(Data::Has(Races().getCachedInfo(race), "group.users"));
}

TEST_F(RaceTest, WhoeverHearsOfTheListAtOnceMayEndTheSDK) {
    Start();
    BeginRace();
    // The list is known, so the callback runs inside getEvents and ends the SDK under it. The
    // returned dictionary has to outlive the manager.
    auto known = Races().getEvents(
        this, [](const data::Dictionary&) { GS::Reset(); }, heard.Failure());
    EXPECT_TRUE(Data::Get<data::Dictionary>(known, "events").Has(race));
}

TEST_F(RaceTest, GroupsOutliveARestartButNotTheirRaceByLong) {
    Start();
    BeginRace();
    GetGroup();
    Start();
    EXPECT_TRUE(Data::Has(Races().getCachedInfo(race), "group.users"));
    // The race lasts ten minutes, so eleven minutes and fourteen days later it has been over for
    // more than fourteen days.
    engine::Time->SetWallTime(engine::Time->WallTime() + 14 * 1440 * Minute + 11 * Minute);
    Start();
    EXPECT_FALSE(Data::Has(Races().getCachedInfo(race), "group"));
}
}

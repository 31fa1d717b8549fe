#include "engine/base/random.h"
#include "engine/platform/app.h"
#include "gs/config/configurationv2/null_configuration_v2.h"
#include "gs/crm/analytics/analytics_server_url.h"
#include "gs/crm/analytics/default_analytics.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/sdk_lines.h"
#include <fstream>
#include <set>

using namespace gs;

namespace {

// What a server could set.
class ServerSettings : public configurationv2::NullConfigurationV2 {
public:
    // A rate is the share of events to send: 0 sends none, 1 all and 0.5 about half. 1.5 lies
    // outside the range, and TheServerCanAskForLess expects it to work like 1.
    data::Dictionary GsRoot() const override {
        return data::JSON::Parse<data::Dictionary>(
            R"({"analytics": {"batchSize": 2, "sampling": {"NEVER": 0, "ALWAYS": 1, "WRONG": 1.5, "HALF": 0.5}}})");
    }
    // One of these has a single colon between two parts, the others two or none. The test expects
    // one ABTEST_GROUP event from all three.
    std::vector<std::string> Labels() const override { return {"shop:b", "a:b:c", "abc"}; }
};
// The tests put this name into the "di" part of the descriptor to choose the class.
const di::Register<ServerSettings> serverSettings("test.ServerSettings");
class WrongSettings : public configurationv2::NullConfigurationV2 {
public:
    data::Dictionary GsRoot() const override {
        // Text where a number belongs.
        return data::JSON::Parse<data::Dictionary>(R"({"analytics": {"batchSize": "many"}})");
    }
};
const di::Register<WrongSettings> wrongSettings("test.WrongSettings");

// An app whose tracking service is the stand-in server.
class AnalyticsTest : public ConnectedTest {
protected:
    AnalyticsTest() {
        // Counts each request to the queue, also one that fails. A test that sets Disturb itself
        // gives up this count.
        Disturb = [this](const std::string& name, backend::HttpAnswer&) {
            if (name.starts_with("process_queue.php")) posts++;
        };
    }
    // Tests that need further settings add them to this descriptor before they call Start.
    data::Dictionary Tracked() const {
        auto descriptor = Descriptor();
        Data::Set(descriptor, "appId", "game-1");
        Data::Set(descriptor, "analytics.url", Url());
        return descriptor;
    }
    void StartTracked() {
        Start(Tracked());
        engine::RunSeconds(2);
    }
    void Track(const char* event, int number = 0) { Api().Analytics().TrackEvent(event, Data::Obj("n", number)); }

    // What the service has counted, by the names of events and sessions.
    std::vector<data::Dictionary> Records() const {
        // Reads the files anew at each call. A directory has no fixed order, so the records of
        // several files may come in any order.
        std::vector<data::Dictionary> records;
        for (auto& entry : std::filesystem::directory_iterator(folder + "/backend")) {
            if (!entry.path().filename().string().starts_with("tracked-")) continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) records.push_back(JSON::Parse<data::Dictionary>(line));
        }
        return records;
    }
    int Count(const char* event) const {
        return int(std::ranges::count_if(
            Records(), [&](auto& record) { return Data::Get<std::string>(record, "event") == event; }));
    }
    int posts = 0;
};

TEST_F(AnalyticsTest, FiveEventsMakeOnePost) {
    std::vector<backend::HttpQuestion> asked;
    // Keeps a copy of each post and lets the usual server answer it.
    StartServer([&](const backend::HttpQuestion& question) {
        if (question.target.find("process_queue") != question.target.npos) asked.push_back(question);
        return world->Answer(question);
    });
    // The times expected below are seconds since 1970, which the zone must not shift.
    engine::Time->SetZone("Europe/Paris");
    StartTracked();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].body.starts_with("sessions%5B1700000000%5D=json_val%3D%7B%22deviceFamily%22%3A"))
        << asked[0].body;
    // USER_DATA waits since the start, so these three make four, one short of a post.
    for (int i = 1; i <= 3; i++) Track("PLAYED", i);
    engine::RunSeconds(1);
    EXPECT_EQ(asked.size(), 1u);
    // The fifth event fills the batch. The "&" in its name must arrive as %26.
    Track("PL&YED", 4);
    engine::RunSeconds(1);
    ASSERT_EQ(asked.size(), 2u);
    auto target = asked[1].target;
    // The clock starts at 1700000000. Two seconds of StartTracked and one more give 1700000003.
    EXPECT_TRUE(
        target.starts_with("/lorvex_tracking/process_queue.php?application_cd=game-1&user_dttm=1700000003&user_cd="))
        << target;
    EXPECT_EQ(asked[1].Header("content-type"), "application/x-www-form-urlencoded");
    EXPECT_EQ(asked[1].Header("content-encoding"), "identity");
    auto body = asked[1].body;
    // Decoded, the key is events[1700000000][0]: the beginning of the session, as in the first
    // post, and then the event's place in the batch.
    EXPECT_TRUE(body.starts_with("events%5B1700000000%5D%5B0%5D=event_cd%3DUSER_DATA%26json_val%3D%7B")) << body;
    // USER_DATA has place 0 and the three PLAYED 1 to 3, so this one has 4. Its own value comes
    // first, then the time and the version.
    EXPECT_TRUE(body.ends_with(
        "&events%5B1700000000%5D%5B4%5D=event_cd%3DPL%26YED%26json_val%3D%7B%22n%22%3A4%2C%22event_unix_tm%22%3A%22"
        "1700000003%22%2C%22appVersion%22%3A%221.0%22%7D"))
        << body;
}

TEST_F(AnalyticsTest, WhoeverReadsTheServersLinesKnowsHowALevelWent) {
    // Goals with nothing remaining are left out, like the red one in the first case, and a colour
    // of NONE isn't named. An empty line means that the server prints nothing for the event.
    struct {
        const char *event, *values, *line;
    } cases[] = {
        {"ROUND_END",
         R"({"room_id": "mt_2", "result_type": "loss", "round_id": "1", "moves_left": 0, "goals": {
             "a": {"type": "MATCH", "color": "BLUE", "amount": 22, "remaining": 3},
             "b": {"type": "MATCH", "color": "RED", "amount": 9, "remaining": 0},
             "c": {"type": "BOX", "color": "NONE", "amount": 5, "remaining": 5}}})",
         "ROUND_END: mt_2 lost at try 1, 0 moves left, missing 3 of 22 blue pieces, 5 of 5 box"},
        {"ROUND_END", R"({"room_id": "mt_9", "result_type": "quit", "round_id": "2", "moves_left": 7,
                          "path_steps_remaining": 4})",
         "ROUND_END: mt_9 left at try 2, 7 moves left, missing 4 steps"},
        {"GAME_POWERUP", R"({"item_id": "ROCKET", "item_qty": 1, "item_bal": 2})",
         "GAME_POWERUP: 1 ROCKET used, 2 left"},
        {"APP_POPUP_CLICKED", R"({"popup_cd": "PregameMenu", "click_cd": "play"})",
         "APP_POPUP_CLICKED: play in PregameMenu"},
        {"APP_POPUP_SHOWED", R"({"popup_cd": "LeavesTransitionMenu"})", ""},
        {"APP_POPUP_SHOWED", R"({"popup_cd": "OutOfMovesMenu"})", "APP_POPUP_SHOWED: OutOfMovesMenu opens"},
    };
    StartTracked();
    std::string expected, read;
    world->Players().Print = [&](const std::string& line) {
        // Before it stands who the player is.
        if (line.starts_with("    ")) read += line.substr(line.find(' ', 4) + 1) + "\n";
    };
    for (auto [event, values, line] : cases) {
        Api().Analytics().TrackEvent(event, JSON::Parse<data::Dictionary>(values));
        if (*line) expected += std::string(line) + "\n";
    }
    // Six events fill one batch of five, and the last one would wait without this.
    Api().Analytics().Flush();
    engine::RunSeconds(2);
    // What the start printed stands before the first ROUND_END and is cut off. If there is none,
    // min gives an empty text instead of a position at which substr throws.
    EXPECT_EQ(read.substr(std::min(read.find("ROUND_END"), read.size())), expected);
}

TEST_F(AnalyticsTest, APauseOfMoreThanAMinuteBeginsANewSession) {
    StartTracked();
    // Exactly 60 seconds still belong to the old session, 61 don't. With the one at the start, two
    // sessions begin. The wall clock counts milliseconds, hence the factor.
    for (int seconds : {60, 61}) {
        engine::App->SetPaused(true);
        engine::Time->SetWallTime(engine::Time->WallTime() + seconds * 1000);
        engine::App->SetPaused(false);
        engine::RunSeconds(1);
    }
    EXPECT_EQ(Count("The session begins"), 2);
    EXPECT_EQ(Count("The session ends"), 2);
}

// Whoever closes the game may never come back.
TEST_F(AnalyticsTest, TheLastEventsAreToldWhenTheGameIsClosed) {
    StartTracked();
    Track("LAST");
    // Nobody calls Flush here, so the pause itself has to send what waits.
    engine::App->SetPaused(true);
    Settle();
    EXPECT_EQ(Count("LAST"), 1);
}

TEST_F(AnalyticsTest, EachAnswerHasItsConsequence) {
    struct Case {
        const char* command;
        bool isSentAgain;
    };
    // A 404 is final and its post is dropped. The other four may pass, so their posts are kept and
    // sent again.
    for (auto [command, isSentAgain] : std::initializer_list<Case>{{"status 404 process_queue.php", false},
                                                                   {"status 408 process_queue.php", true},
                                                                   {"status 500 process_queue.php", true},
                                                                   {"silent process_queue.php", true},
                                                                   {"lose process_queue.php", true}}) {
        SCOPED_TRACE(command);
        SDKLines lines;
        StartTracked();
        world->Command(command);
        Track("FIRST");
        Api().Analytics().Flush();
        engine::RunSeconds(15);
        // From here on SECOND makes one post. Another one is FIRST's, coming again.
        posts = 0;
        Track("SECOND");
        Api().Analytics().Flush();
        engine::RunSeconds(5);
        EXPECT_EQ(posts, isSentAgain ? 2 : 1);
    }
    // Five rounds less the one with 404. In the round with "lose" the event is sent twice, yet
    // counted once.
    EXPECT_EQ(Count("FIRST"), 4);
}

TEST_F(AnalyticsTest, WhatHappensOfflineArrivesLater) {
    StartTracked();
    // Sends what the start has left, so the posts that pile up below are those of OFFLINE.
    Api().Analytics().Flush();
    engine::RunSeconds(1);
    world->Command("status 503 process_queue.php x*");
    posts = 0;
    // Each event gets a post of its own by the Flush. Of the 70 posts 60 are kept, the most that
    // may wait.
    for (int i = 0; i < 70; i++) {
        Track("OFFLINE", i);
        Api().Analytics().Flush();
        engine::RunSeconds(0.1f);
    }
    EXPECT_EQ(Count("OFFLINE"), 0);
    EXPECT_LE(posts, 70) << "what waits doesn't ask, too";
    engine::RunSeconds(3);
    Kill();
    StartBackend();
    // Moves the clock past 1700000100 before anything can arrive, so a time of arrival could not
    // pass for the time of the event.
    engine::RunSeconds(100);
    StartTracked();
    std::set<std::string> times;
    for (auto& record : Records())
        if (Data::Get<std::string>(record, "event") == "OFFLINE")
            times.insert(Data::Get<std::string>(record, "posted"));
    EXPECT_EQ(Count("OFFLINE"), 60);
    // The times are texts of equal length, so their order as texts is their order as numbers, and
    // rbegin is the latest.
    EXPECT_LT(*times.rbegin(), "1700000060") << "they tell when they happened";
}

TEST_F(AnalyticsTest, WhatTheServerHasNoRoomForComesAgain) {
    StartTracked();
    std::filesystem::path file;
    for (auto& entry : std::filesystem::directory_iterator(folder + "/backend"))
        if (entry.path().filename().string().starts_with("tracked-")) file = entry.path();
    std::filesystem::rename(file, folder + "/aside");
    // Every write to /dev/full fails for lack of room, so the server can't record what it
    // receives.
    std::filesystem::create_symlink("/dev/full", file);
    Track("FIRST");
    Api().Analytics().Flush();
    engine::RunSeconds(3);
    // Takes the place of the link and brings the earlier records back. FIRST must now come again
    // by itself.
    std::filesystem::rename(folder + "/aside", file);
    Track("SECOND");
    Api().Analytics().Flush();
    engine::RunSeconds(3);
    EXPECT_EQ(Count("FIRST"), 1);
    EXPECT_EQ(Count("SECOND"), 1);

    // Killed while it writes, the backend leaves half a line.
    std::string half = R"({"event":"SECO)";
    std::ofstream(file, std::ios::app) << half;
    StartBackend();
    Track("THIRD");
    Api().Analytics().Flush();
    engine::RunSeconds(3);
    std::ifstream stream(file);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    // The new record has to begin on its own line, or it would be lost together with the broken
    // one. The text is read directly because Records parses every line.
    EXPECT_NE(text.find(half + "\n{"), text.npos) << text;
}

// What the store has written before a kill arrives, and once.
TEST_F(AnalyticsTest, NoEventIsLostWhateverHappensToTheAnswers) {
    engine::Chance->Seed(5);
    // Goes on over all runs, so each of the 10 times 200 events has its own number.
    int number = 0;
    for (int run = 0; run < 10; run++) {
        StartTracked();
        Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
            // The service has received such a post, but the app doesn't learn of it and sends it
            // again. The service must know it by then.
            if (name.starts_with("process_queue.php") && engine::Chance->Range(0, 5) == 0)
                answer.manner = backend::HttpAnswer::Lost;
        };
        for (int i = 0; i < 200; i++) {
            Track("SEEDED", number++);
            if (i % 7 == 0) engine::RunSeconds(0.2f);
        }
        Api().Persistence().Commit();
        engine::RunFrames(2);
        Api().Persistence().Commit();
        Kill();
    }
    Disturb = {};
    StartTracked();
    Api().Analytics().Flush();
    engine::RunSeconds(10);
    std::multiset<int> numbers;
    for (auto& record : Records())
        if (Data::Get<std::string>(record, "event") == "SEEDED") numbers.insert(Data::Get<int>(record, "values.n"));
    // The multiset counts every record, the set every different number. One lost and one doubled
    // event would leave the first at 2000 and the second at 1999.
    EXPECT_EQ(numbers.size(), 2000u);
    EXPECT_EQ(std::set(numbers.begin(), numbers.end()).size(), 2000u);
}

TEST_F(AnalyticsTest, TheServerCanAskForLess) {
    auto descriptor = Tracked();
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.configurationv2.ConfigurationV2", "test.ServerSettings");
    SDKLines lines;
    Start(descriptor);
    for (int i = 0; i < 200; i++)
        for (const char* event : {"NEVER", "ALWAYS", "WRONG", "HALF"}) Track(event, i);
    Track("");
    Api().Analytics().Flush();
    engine::RunSeconds(3);
    EXPECT_EQ(Count("ABTEST_GROUP"), 1);
    EXPECT_EQ(Count("NEVER"), 0);
    EXPECT_EQ(Count("ALWAYS"), 200);
    EXPECT_EQ(Count("WRONG"), 200);
    // 200 draws at one half spread by about 7 around 100, so 25 leaves ample room for chance.
    EXPECT_NEAR(Count("HALF"), 100, 25);
}

// Otherwise no better ones could ever arrive.
TEST_F(AnalyticsTest, WrongSettingsDontKeepTheSDKFromStarting) {
    auto descriptor = Tracked();
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.configurationv2.ConfigurationV2", "test.WrongSettings");
    Start(descriptor);
    Track("SEEDED");
    Api().Analytics().Flush();
    engine::RunSeconds(3);
    EXPECT_EQ(Count("SEEDED"), 1);
}

TEST_F(AnalyticsTest, OnlyTheOwnMachineIsReachedInTheClear) {
    using analytics::AnalyticsServerUrl;
    for (auto [given, used] : std::initializer_list<std::pair<const char*, const char*>>{
             {"tracking.example.org/a/", "https://tracking.example.org/a/"},
             {"http://tracking.example.org/a/", "https://tracking.example.org/a/"},
             {"http://localhost:8080/a/", "http://localhost:8080/a/"},
             {"http://127.0.0.1/", "http://127.0.0.1/"},
             {"http://localhost.example.org/", "https://localhost.example.org/"},
             {"http://localhost:80@example.org/", "https://localhost:80@example.org/"},
             {"http://localhost\\@example.org/", "https://localhost\\@example.org/"},
             {"hthttp://tp://example.org/", "https://example.org/"}})
        EXPECT_EQ(AnalyticsServerUrl(given).GetURL(), used);
}

TEST_F(AnalyticsTest, APurchaseIsToldWithItsQuantity) {
    // Holds the latest question about a transaction, since each one replaces the one before.
    backend::HttpQuestion told;
    StartServer([&](const backend::HttpQuestion& question) {
        if (question.target.find("record_transaction") != question.target.npos) told = question;
        return world->Answer(question);
    });
    StartTracked();
    analytics::MTXTrackingData purchase("coins_small");
    purchase.MarketId = "market";
    // A quantity below one is told as 1, and the extra value of the same name below must not
    // replace it.
    purchase.SetQuantity(-5);
    purchase.AddExtraValue("quantity", "9");
    // Empty until the answer comes, so no answer differs from an answer of false.
    std::optional<bool> isKnown;
    Api().Analytics().TrackMTX(purchase, [&](bool known) { isKnown = known; });
    engine::RunSeconds(2);
    EXPECT_EQ(isKnown, true);
    EXPECT_TRUE(told.body.starts_with("quantity=1&app_id=game-1&app_store_id=coins_small&market_id=market&"))
        << told.body;
    EXPECT_NE(told.body.find("&user_dttm=1700000002&"), told.body.npos) << told.body;

    // Tracked as an event, a purchase takes the same way: product_id arrives as app_store_id, and
    // the quantity with it.
    Api().Analytics().TrackEvent("MTX_TXN", Data::Obj("product_id", "coins_large", "quantity", 3));
    engine::RunSeconds(2);
    EXPECT_NE(told.body.find("app_store_id=coins_large"), told.body.npos);
    EXPECT_TRUE(told.body.starts_with("quantity=3&")) << told.body;
}

// The store may read its files when the first posts are under way already.
TEST_F(AnalyticsTest, ARecordThatComesLateJoinsWhatIsNew) {
    StartTracked();
    // NEW's post fails and still waits when the old record arrives, so both have to find a place.
    world->Command("status 500 process_queue.php");
    Track("NEW");
    Api().Analytics().Flush();
    engine::RunSeconds(1);
    // Builds a post in the form in which the store keeps it.
    auto post = [&](const char* event) {
        return Data::Obj("url", Url() + "/lorvex_tracking/process_queue.php", "postParams",
                         Data::Obj(event, Data::Obj("event_cd", event, "json_val", Data::Obj())), "getParams",
                         Data::Obj("user_cd", "me"), "state", "pending");
    };
    // The key "x7" is no number and the entry "8" is no post. Both are left out, and neither may
    // stop the others.
    auto posts = Data::Obj("1", post("events[1][1]"), "2", post("events[1][2]"), "x7", post("events[1][3]"), "8", 5);
    auto& analytics = dynamic_cast<analytics::DefaultAnalytics&>(Api().Analytics());
    // Called by hand to choose the moment. The cast above reaches the class itself and throws if
    // another one does the tracking.
    analytics.recover({}, 0, Data::Obj("serverCallsCounter", 9u, "serverCallData", posts));
    Track("NEXT");
    analytics.Flush();
    engine::RunSeconds(1);
    for (const char* event : {"NEW", "NEXT", "events[1][1]", "events[1][2]"}) EXPECT_EQ(Count(event), 1) << event;
    EXPECT_EQ(Count("events[1][3]"), 0);
    // Everything was delivered or dropped, so nothing may remain for the next start.
    EXPECT_EQ(Data::Get<data::Dictionary>(analytics.persist({}), "serverCallData").Count(), 0u);
}

TEST_F(AnalyticsTest, ABurstOfEventsStaysSmall) {
    // The limits hold while the service refuses everything and while it works.
    for (const char* command : {"status 503 process_queue.php x*", "mend"}) {
        StartTracked();
        world->Command(command);
        // In batches of five these make 2000 posts, far more than the 60 that may wait.
        for (int i = 0; i < 10000; i++) {
            Track("BURST", i);
            if (i % 100 == 0) engine::RunFrames(1);
        }
        engine::RunSeconds(3);
        auto record = dynamic_cast<analytics::DefaultAnalytics&>(Api().Analytics()).persist({});
        EXPECT_LE(Data::Get<data::Dictionary>(record, "serverCallData").Count(), 60u) << command;
        // A fifth event completes a batch, so at most four are ever left over.
        EXPECT_LT(Data::Get<data::List>(record, "eventsTracked").Count(), 5u) << command;
    }
}
}

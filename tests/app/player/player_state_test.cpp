/*
 * Tests the player's state as a store of keyed values: how values are converted on reading, what
 * counts as a change, when changes are sent, and what remains after a restart, a kill or a reset.
 * On top of that, the progress tests check how completed levels are derived from several keys and
 * who is told of them. The base fixture steps through frames and watches the client's upload
 * count. The derived one lets partners and events write into one shared text, so that their order
 * can be compared.
 */
#include "app/config/game_config.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/partners.h"
#include "tests/support/player_test.h"

using gs::data::Data, gs::data::Value;

namespace {

class PlayerStateTest : public PlayerTest {
protected:
    // Frames of 1/32 s, with something done before each of them. The answer is in which of them the state was sent.
    std::vector<int> Sent(int frames, const std::function<void(int frame)>& act) {
        std::vector<int> sent;
        for (int frame = 0; frame < frames; frame++) {
            act(frame);
            // Taken after act, so that an upload made by the call itself is not counted, just
            // those made by the frame.
            int before = client->Uploads;
            // 1/32 is exact in a float, so 32 frames are a second without any rounding.
            engine::RunFrames(1, 1 / 32.f);
            if (client->Uploads > before) sent.push_back(frame);
        }
        return sent;
    }
    // As JSON, which also shows the type: a text would carry quotes.
    static std::string Stored(std::string_view key) { return gs::data::JSON::Stringify(PlayerState::GetValue(key)); }
};

TEST_F(PlayerStateTest, EachTypeReadsTheSameAfterARestart) {
    constexpr std::int64_t large = 5'000'000'000;
    struct Case {
        const char* key;
        Value value;
        // Read with 7 as the fallback.
        int whole;
        std::int64_t wide;
        float number;
        std::string text;
        bool truth;
        // The warnings of all reads of one row together. A number too wide for an int warns once;
        // a text that is no number warns in each of the three number reads. Null counts as absent
        // and warns of nothing.
        int warnings = 0;
    } cases[] = {
        {"int", 5, 5, 5, 5, "", false},
        {"wide", large, 7, large, 5e9f, "", false, 1},
        {"byte", std::uint8_t(200), 200, 200, 200, "", false},
        {"half", 2.5, 2, 2, 2.5f, "", false},
        {"odd half", 3.5f, 4, 4, 3.5f, "", false},
        {"share", 0.1f, 0, 0, 0.1f, "", false},
        {"number in a text", "12", 12, 12, 12, "12", false},
        {"text", "abc", 7, 0, 0, "abc", false, 3},
        {"yes", true, 1, 1, 1, "", true},
        {"null", nullptr, 7, 0, 0, "", false},
        {"deep.er.list", Data::Arr(1), 7, 0, 0, "", false, 3},
    };
    // Fractions are rounded to the nearest whole number and halves to the even one: 2.5 gives 2
    // and 3.5 gives 4. The dots in "deep.er.list" lead through nested dictionaries.
    for (auto& each : cases) PlayerState::SetValue(each.key, each.value);
    PlayerState::SetValue("moment", "2023-11-14T22:13:20Z");
    // This key holds a dot.
    PlayerState::SetValue("a\\.b", 1);
    // The first round reads what was just set, the second what came back from storage.
    for (bool restarted : {false, true}) {
        if (restarted) Restart();
        // Begun after the restart, so that its own lines don't count as warnings of the first row.
        LogLines log;
        for (auto& [key, value, whole, wide, number, text, truth, warnings] : cases) {
            SCOPED_TRACE(std::string(key) + (restarted ? " after a restart" : ""));
            EXPECT_EQ(PlayerState::GetInt(key, 7), whole);
            EXPECT_EQ(PlayerState::GetLong(key), wide);
            EXPECT_EQ(PlayerState::GetFloat(key), number);
            EXPECT_EQ(PlayerState::GetString(key), text);
            // Only a stored truth value can be true here; neither 5 nor the text "12" is.
            EXPECT_EQ(PlayerState::GetBool(key), truth);
            EXPECT_EQ(PlayerState::HasValue(key), !value.IsNull());
            EXPECT_EQ(int(log.Take().size()), warnings);
        }
        // The text is the moment 1'700'000'000 s. A text that is no date gives the default instead
        // of an error.
        EXPECT_EQ(PlayerState::GetTime("moment"), CGUtil::GetDateTimeFromSeconds(1'700'000'000));
        EXPECT_EQ(PlayerState::GetTime("text"), gs::data::DateTime());
        // Without the backslash the dot separates two keys, and there is no "a" with a "b" in it.
        EXPECT_FALSE(PlayerState::HasValue("a.b"));
    }
}

TEST_F(PlayerStateTest, OnlyAChangeIsWritten) {
    // Kept in a variable, because lists are compared by identity: the same list is no change, a
    // new one with equal content is. Texts are compared by what they say.
    auto list = Data::Arr(1);
    struct Case {
        Value before, after;
        bool changes;
    };
    for (auto& [before, after, changes] : {
             Case{5, 5, false},
             // The number has another width.
             {std::int64_t(5), 5, true},
             {"a text that is longer than others", "a text that is longer than others", false},
             {true, true, false},
             {true, 1, true},
             {list, list, false},
             {list, Data::Arr(1), true},
             {nullptr, nullptr, false},
             {5, nullptr, true},
         }) {
        SCOPED_TRACE(gs::data::JSON::Stringify(before) + " to " + gs::data::JSON::Stringify(after));
        PlayerState::SetValue("key", before);
        EXPECT_EQ(PlayerState::onChangeSetValue("key", after, false), changes);
    }
    // Null counts as absent.
    EXPECT_FALSE(PlayerState::Remove("key"));
    // An absent number counts from 0. The next step would give 3 more than the largest int and
    // stops at the largest instead.
    EXPECT_EQ(PlayerState::IncrementInt("key", 3), 3);
    EXPECT_EQ(PlayerState::IncrementInt("key", std::numeric_limits<int>::max()), std::numeric_limits<int>::max());
    EXPECT_TRUE(PlayerState::Remove("key"));
    EXPECT_FALSE(PlayerState::HasValue("key"));
}

TEST_F(PlayerStateTest, WritesAreSentTogether) {
    auto nothing = [](int) {};
    // Two quiet seconds let anything still waiting go out, so that the first write below is sent
    // in its own frame.
    Sent(64, nothing);
    auto tenWrites = [](int frame) {
        if (frame < 10) PlayerState::SetValue("key", frame);
    };
    // The first write goes at once. The other nine wait and go together in frame 33, a little over
    // a second later.
    EXPECT_EQ(Sent(100, tenWrites), (std::vector<int>{0, 33}));
    // The value is 9 already.
    EXPECT_EQ(Sent(64, [](int) { PlayerState::SetValue("key", 9); }), std::vector<int>());

    // From here on the time between two ordinary uploads is longer.
    PlayerState::UseSlowUpdateFrequency(true);
    auto twoWrites = [](int frame) {
        if (frame == 0) PlayerState::SetValueNow("key", "now");
        // This is sent at once, and the others keep their time.
        if (frame == 4 * 32) PlayerState::SetMaxLevelCompleted(1);
        if (frame == 2 * 32 || frame == 5 * 32) PlayerState::SetValue("key", frame);
    };
    // The write in frame 64 causes no upload of its own. The one in frame 160 goes out in frame
    // 192, six seconds after the first upload; the urgent one in frame 128 has not started the
    // wait anew.
    EXPECT_EQ(Sent(400, twoWrites), (std::vector<int>{0, 4 * 32, 6 * 32}));
    PlayerState::UseSlowUpdateFrequency(false);
    // Removing a key is a change to be sent like any other.
    PlayerState::Remove("key");
    EXPECT_EQ(Sent(64, nothing), std::vector<int>{0});
}

TEST_F(PlayerStateTest, ProgressOutlivesAKill) {
    PlayerState::SetValue("sent", 1);
    // Time enough for the write to go out. A kill gives no chance to save.
    engine::RunSeconds(2);
    Kill();
    EXPECT_EQ(PlayerState::GetInt("sent"), 1);
    PlayerState::SetValue("paused", 1);
    // Paused games may end without a word.
    engine::App->SetPaused(true);
    // No frame has run since the write, so the pause alone must have saved it.
    Kill();
    EXPECT_EQ(PlayerState::GetInt("paused"), 1);
}

TEST_F(PlayerStateTest, WithoutAStateReadsGiveDefaultsAndWritesAreDropped) {
    // The second argument holds the state back for a while, so the reads and writes below find
    // none.
    Restart("phone", 1.f);
    EXPECT_FALSE(PlayerState::HasState());
    EXPECT_FALSE(PlayerState::onChangeSetValue("key", 5, true));
    // The sum is returned, counted from 0, but not kept: the next read gives its fallback.
    EXPECT_EQ(PlayerState::IncrementInt("key", 1), 1);
    EXPECT_EQ(PlayerState::GetInt("key", 7), 7);
    EXPECT_FALSE(PlayerState::Remove("key"));
    engine::RunSeconds(2);
    EXPECT_TRUE(PlayerState::HasState());
    // The dropped writes don't turn up later, when the state has arrived.
    EXPECT_FALSE(PlayerState::HasValue("key"));
}

// What partners, the server and the game hear when a level is completed.
class ProgressTest : public PlayerStateTest, public engine::Owner {
protected:
    struct Telemetry : GameTelemetry {
        // Both partners keep a reference to the fixture's text, so that what they hear stands in
        // the order in which it came.
        explicit Telemetry(std::string& heard) : heard(heard) {}
        void SendAnalyticTelemetry(std::string_view event, const gs::data::Dictionary& parameters) override {
            heard += std::string(event) + gs::data::JSON::Stringify(parameters) + " ";
        }
        std::string& heard;
    };
    struct Attribution : InstallAttribution {
        explicit Attribution(std::string& heard) : heard(heard) {}
        void LevelAchieved(int level) override { heard += "achieved " + std::to_string(level); }
        std::string& heard;
    };
    ProgressTest() {
        Partners->Telemetry = std::make_unique<Telemetry>(heard);
        Partners->Attribution = std::make_unique<Attribution>(heard);
        GlobalEvent->PlayerMaxLevelChanged.Register(this, [this] { heard += "changed "; });
    }
    std::string Complete(int level) {
        PlayerState::SetMaxLevelCompleted(level);
        // Hands the text over and empties it, so each call returns just what its own level caused.
        return std::exchange(heard, {});
    }
    std::string heard;
};

TEST_F(ProgressTest, ACompletedLevelIsTheWayToTheNext) {
    LogLines log;
    EXPECT_TRUE(PlayerState::FirstPlay());
    EXPECT_EQ(PlayerState::CurrentLevel(), 1);
    EXPECT_EQ(Complete(3), R"(currentLevel{"level":3} changed achieved 3)");
    // Completing the same level again is reported to telemetry, but the level didn't rise, so
    // neither the event nor the attribution follows.
    EXPECT_EQ(Complete(3), R"(currentLevel{"level":3} )");
    EXPECT_FALSE(PlayerState::FirstPlay());
    EXPECT_EQ(PlayerState::CurrentLevel(), 4);
    EXPECT_EQ(PlayerState::VersionedProgress(), 3);
    EXPECT_TRUE(client->CheatReports.empty());

    for (const gs::data::Value& odd :
         {gs::data::Value(), gs::data::Value("far"), gs::data::Value(0.5), gs::data::Value(-5)}) {
        // Both keys are spoilt at once, so neither can make up for the other. 0.5 and -5 are
        // numbers, but not levels.
        for (auto key : {"maxLevel", "currentLevel"}) PlayerState::SetValue(key, odd);
        EXPECT_EQ(PlayerState::MaxLevelCompleted(), 3) << "nothing is lost with a value that can't be read";
        EXPECT_EQ(PlayerState::CurrentLevel(), 4);
    }

    // The level counts all the same.
    GameConfig::instance().MaxResidentLevel = 20;
    // Beyond the last available level another telemetry event is sent and the client gets a
    // report. The listeners are told as usual.
    EXPECT_EQ(Complete(60), R"(endOfContentReached{"maxLevel":20} changed achieved 60)");
    EXPECT_EQ(client->CheatReports,
              std::vector<std::string>{"Trying to set player progress to 60 beyond available level 20"});
    // The unlocked level is one above the completed: 4 after 3, and 61 after 60. The repeated
    // level 3 has added nothing.
    EXPECT_EQ(client->Identifiers,
              (std::vector<std::string>{"deviceCount 1", "unlockedLevelId 4", "unlockedLevelId 61"}));

    PlayerState::SetValue("maxLevel", std::numeric_limits<int>::max());
    // The level is held 100 below the largest int, so the level after it can still be counted.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 2147483547);
}

TEST_F(ProgressTest, AResetLeavesANewPlayer) {
    Complete(12);
    for (auto key : {"main.tutDone.Swap", "inventory.coins", "levels.12.score", "IconUnlock.3"})
        PlayerState::SetValue(key, 1);
    PlayerState::ResetBase();
    // Shows that the reset itself was saved, not just made in memory.
    Restart();
    EXPECT_TRUE(PlayerState::FirstPlay());
    // Four values in a row: 0 levels completed, current level 1, progress 0 and version 3.
    EXPECT_EQ(Stored("maxLevel") + Stored("currentLevel") + Stored("progress.3") + Stored("gc_version"), "0103");
    for (auto key : {"main", "inventory", "levels"}) EXPECT_FALSE(PlayerState::HasValue(key)) << key;
    EXPECT_TRUE(PlayerState::HasValue("IconUnlock.3"));
}

TEST_F(ProgressTest, ProgressOfOldVersionsIsTakenOverWhole) {
    for (bool complete : {true, false}) {
        Complete(6);
        // Puts the versioned progress back to 3 while the completed level is 6, so levels 3, 4 and
        // 5 have to fill the gap with their stars.
        PlayerState::SetVersionedProgress(3);
        for (int level : {3, 4, 5})
            if (complete || level != 4) PlayerState::SetValue("levels." + std::to_string(level) + ".stars", 2);
        PlayerState::SetCurrentLevel(1);
        PlayerState::CheckServiceLevelProgress();
        EXPECT_FALSE(PlayerState::HasValue("levels.3.stars") || PlayerState::HasValue("levels.5.stars"));
        // Taken over as a whole or not at all: without stars for level 4 the progress stays at 3
        // and the current level at 1. The old star entries are gone in both cases.
        EXPECT_EQ(PlayerState::VersionedProgress(), complete ? 6 : 3);
        EXPECT_EQ(PlayerState::CurrentLevel(), complete ? 7 : 1);
    }
}

TEST_F(PlayerStateTest, EveryDeviceOfAPlayerIsCountedOnce) {
    // Another device with the same player adds itself to the list and reports the new count.
    Restart("tablet");
    EXPECT_EQ(client->Identifiers, std::vector<std::string>{"deviceCount 2"});
    Restart("phone");
    // A new configuration makes it look again.
    client->ReceiveConfig({});
    EXPECT_TRUE(client->Identifiers.empty());
    // Each id is followed by a colon, the last one too.
    EXPECT_EQ(PlayerState::GetString(GameConst::CLIENT_IDS), "phone:tablet:");

    int changes = 0;
    engine::Owner listener;
    PlayerState::PlayerStateChanged().Register(&listener, [&] { changes++; });
    // The server has merged two players.
    client->ReceiveState(Data::Obj("sharedIds", "other:"));
    // The received list replaces the old one, tablet included, and this device adds itself again.
    EXPECT_EQ(PlayerState::GetString(GameConst::CLIENT_IDS), "other:phone:");
    // Listeners hear of the merge once; adding the device's own id doesn't tell them a second
    // time.
    EXPECT_EQ(changes, 1);
}
}

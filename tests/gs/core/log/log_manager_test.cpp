/*
 * Checks the path of a log line: a logger hands it to the current log manager, which writes it to
 * the engine's log and queues it as a numbered record for the server, each by levels of its own.
 * The out-of-band manager puts waiting records into a request, and the number in the response
 * tells which of them can go. The first fixture builds the log manager by hand over a store that
 * outlives it, so a restart can be played within a test. The second one starts a whole instance
 * instead.
 */
#include "engine/base/random.h"
#include "engine/platform/app.h"
#include "gs/config/configurationv2/null_configuration_v2.h"
#include "gs/core/client.h"
#include "gs/core/debug/default_debug.h"
#include "gs/core/gs.h"
#include "gs/core/log/default_log_manager.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network_response.h"
#include "gs/core/oob/simple_oob_manager.h"
#include "gs/data/json.h"
#include "gs/state/persist/store_persistence.h"
#include "gs/state/store/memory_store.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/core/system/system_test.h"
#include "tests/support/allocations.h"
#include <fstream>

using namespace gs;
using data::Data;
using data::JSON;

namespace {

struct Configuration : configurationv2::NullConfigurationV2 {
    data::Dictionary GsRoot() const override { return root; }
    // The settings must be in place before the event, so that a listener that reads GsRoot finds
    // the new ones.
    void Set(const data::Dictionary& settings) {
        root = settings;
        ConfigChanged.Invoke({});
    }
    data::Dictionary root;
};

// The log manager of an instance and all that it needs.
class LogManagerTest : public SystemTest {
protected:
    // The logger below was fetched before this sets a manager. It still reaches the new one, since
    // a logger isn't bound to the manager that was there when it was made.
    LogManagerTest() { Start(); }
    ~LogManagerTest() override { End(); }
    // Starts as an instance does, with what the last one has stored.
    void Start() {
        // A test may call Start again. The old manager has to be gone first, because the
        // persistence it refers to is replaced below. The store stays, and with it the records.
        End();
        engine::Time->SetStepped(true);
        StartSystem();
        persistence.emplace(store);
        manager = std::make_unique<log::DefaultLogManager>(debug, configuration, *persistence, oob, *sys);
        manager->Init();
        LoggerFactory::SetManager(manager.get());
        // Drops what starting has logged, so that tests see only their own lines.
        lines.Take();
    }
    void End() {
        // The manager goes before the persistence it was given by reference. Both checks allow for
        // a second call, as from the destructor after a test has called End.
        if (manager) manager->Dispose();
        manager.reset();
        persistence.reset();
    }
    // The part of the log in the next request.
    data::Dictionary Sent() {
        // Asking has an effect: the records returned count as under way, and the next call doesn't
        // repeat them until an answer arrives. The result is empty if there is nothing to send.
        data::Dictionary request = Data::Obj();
        oob.processRequest(request);
        return Data::Opt<data::Dictionary>(request, "_.l");
    }
    // Answers as the server does. The number is that of the first record it still lacks, so
    // Answer(33) removes all records up to 32.
    void Answer(int seq) { oob.processResponse(Data::Obj("_", Data::Obj("l", Data::Obj("s", seq)))); }
    // The texts of all records that wait.
    std::string Waiting() {
        std::string texts;
        // The limit of 1000 lies above the 256 records that the queue can hold, so nothing is cut
        // off.
        for (const data::Value& record : manager->GetLogSince(manager->StartSeq(), 1000))
            texts += Data::Get<std::string>(record, "f") + "\n";
        return texts;
    }

    // The lines of the engine's log.
    LogLines lines;
    debug::DefaultDebug debug;
    Configuration configuration;
    store::MemoryStore store;
    std::optional<persist::StorePersistence> persistence;
    oob::SimpleOOBManager oob;
    std::unique_ptr<log::DefaultLogManager> manager;
    log::Logger logger = LoggerFactory::GetLogger("gs.store.FileStore");
};

TEST_F(LogManagerTest, EachOutputHasItsOwnLevels) {
    // A number is the lowest level written, so 2 gives "23" and 4 gives nothing. Either boolean
    // turns on all levels, and what can't be read as a level leaves only errors. In a dictionary
    // the longest name that matches whole parts between dots wins: "gs.store" doesn't cover
    // gs.storefront, which falls back to "gs". In the last case "gs" has no usable level, so
    // ".default" applies, and its 0.5 is cut to 0.
    struct Case {
        data::Value levels;
        // The levels that are written for gs.store.FileStore and for gs.storefront.
        const char* store;
        const char* storefront;
    } cases[] = {
        {nullptr, "3", "3"},
        {true, "0123", "0123"},
        {false, "0123", "0123"},
        {2, "23", "23"},
        {"1", "123", "123"},
        {4, "", ""},
        {"much", "3", "3"},
        {Data::Arr(1), "3", "3"},
        {Data::Obj("gs", 3, "gs.store", 0), "0123", "3"},
        {Data::Obj("gs.store.FileStore", 2, ".default", 0.5, "gs.store", 1, "gs", "none"), "23", "0123"},
    };
    auto heard = [&](const char* name, auto& isEnabled) {
        std::string levels;
        for (int level = 0; level < 4; ++level)
            if (isEnabled(name, log::LogLevel(level))) levels += std::to_string(level);
        return levels;
    };
    for (auto& [levels, store, storefront] : cases) {
        debug.SetDebug("gsLogging", levels);
        auto traced = [&](const char* name, log::LogLevel level) {
            // The qualified call bypasses virtual dispatch and asks only for the engine's log, so
            // levels that a derived class adds for the server can't count.
            return manager->log::TraceLogManager::IsLogEnabled(name, level);
        };
        EXPECT_EQ(heard("gs.store.FileStore", traced), store) << JSON::Stringify(levels);
        EXPECT_EQ(heard("gs.storefront", traced), storefront) << JSON::Stringify(levels);
    }

    // The debug flag rules the engine's log and the configuration rules the records. The flag
    // doesn't name gs.net, so only its error gets a line, while all four of its levels become
    // records.
    debug.SetDebug("gsLogging", Data::Obj("gs.store", 1));
    configuration.Set(Data::Obj("logging", Data::Obj("gs.store", 2, "gs.net", 0)));
    for (const char* name : {"gs.store", "gs.net"})
        for (int level = 0; level < 4; ++level)
            LoggerFactory::GetLogger(name).Log(log::LogLevel(level), name + std::to_string(level), {});
    EXPECT_EQ(lines.Take().size(), 4u) << "gs.store from 1 on, and the error of gs.net";
    EXPECT_EQ(Waiting(), "gs.store2\ngs.store3\ngs.net0\ngs.net1\ngs.net2\ngs.net3\n");
}

TEST_F(LogManagerTest, WritesLinesToTheEnginesLog) {
    debug.SetDebug("gsLogging", Data::Obj("gs.store", 0));
    engine::Time->SetWallTime(1709190301250);
    // The time is 07:05:01.250 in UTC. Lines show local time, which is an hour ahead in Paris in
    // winter.
    engine::Time->SetZone("Europe/Paris");
    std::string kinds;
    engine::Log->Listeners.Register(engine::Nobody,
                                    [&](const engine::LogLine& line) { kinds += std::to_string(int(line.kind)); });
    logger.Debug("{0} and {1}", Data::Obj("a", 1), nullptr);
    logger.Info("{1:F1}, {2} and {3}", 0, 2.5, Data::Obj("a", Data::Arr(1)), nullptr);
    // There is no argument for {1}. The line then shows the format and the arguments it got, and
    // logging doesn't throw.
    logger.Warn("{0} of {1}", 3);
    logger.Error("{0}", std::make_exception_ptr(IOError("disk full")));
    EXPECT_EQ(lines.Take(), (std::vector<std::string>{
                                "2024-02-29 08:05:01.250 Debug gs.store.FileStore Dictionary and ",
                                "2024-02-29 08:05:01.250 Info gs.store.FileStore 2.5, {\"a\":[1]} and (null)",
                                "2024-02-29 08:05:01.250 Warn gs.store.FileStore !!![{0} of {1}|3]!!!",
                                "2024-02-29 08:05:01.250 Error gs.store.FileStore IOError: disk full",
                            }));
    // The engine has fewer kinds than there are levels: Debug and Info share kind 0.
    EXPECT_EQ(kinds, "0012");
}

TEST_F(LogManagerTest, ErrorsReachTheServerInNumberedBatches) {
    engine::Time->SetWallTime(5000);
    // Long texts are cut to 4096 characters: 4093 of the text and three dots. The error isn't part
    // of the text "f" but has an entry "e" of its own.
    logger.Error("no {1}", 0, "room", std::make_exception_ptr(IOError(std::string(5000, 'x'))));
    EXPECT_EQ(JSON::Stringify(Sent()),
              R"({"s":0,"e":[{"t":5000,"l":3,"n":"gs.store.FileStore","f":"no room","e":{"t":"IOError","m":")" +
                  std::string(4093, 'x') + R"(..."}}]})");
    Answer(1);
    // Record 0 is gone, so text and number agree from here on. A batch takes at most 32 records,
    // here 1 to 32.
    for (int i = 1; i <= 40; ++i) logger.Error(std::to_string(i));
    EXPECT_EQ(Sent().Find("e")->AsList().Count(), 32u);
    EXPECT_FALSE(Sent()) << "the rest waits for the answer";
    Answer(33);
    EXPECT_EQ(manager->StartSeq(), 33);
    // These eight records are now under way and unanswered, which is the state the restart has to
    // cope with.
    EXPECT_EQ(Data::Get<int>(Sent(), "s"), 33);

    // The instance ends before the answer arrives.
    Start();
    EXPECT_EQ(Waiting(), "33\n34\n35\n36\n37\n38\n39\n40\n");
    // A number below the first waiting record, 33, removes nothing, and all eight are sent again.
    Answer(5);
    EXPECT_EQ(Sent().Find("e")->AsList().Count(), 8u);
    // A number beyond the last record means that the store was reset meanwhile.
    Answer(1000);
    EXPECT_EQ(Waiting(), "");
    EXPECT_FALSE(Sent());
    // Numbering goes on from the number the server gave, so that both sides agree again.
    logger.Error("next");
    EXPECT_EQ(Data::Get<int>(Sent(), "s"), 1000);
}

TEST(LogManager, WritesArgumentsSoThatTheyCanBeSent) {
    // Null, numbers and short strings stay as they are, long strings are cut to 4096 characters,
    // and a dictionary becomes a string of JSON.
    const data::Value values[] = {nullptr, 5, "text", std::string(5000, 'x'), Data::Obj("a", Data::Arr(1))};
    EXPECT_EQ(JSON::Stringify(log::DefaultLogManager::StringifyElements(values)),
              R"([null,5,"text",")" + std::string(4093, 'x') + R"(...","{\"a\":[1]}"])");
}

TEST(Discreet, OnlyTheEndsOfIdsCanBeRead) {
    // The last four characters remain. The key "s" is hidden where it holds a string, but the
    // boolean under "r" stays.
    auto shown = log::Discreet(data::JSON::Parse<data::Dictionary>(
        R"({"s": "ov123456789", "i": {"deviceId": "abcdefghijkl", "socialId": "ov123456789"}, "r": {"s": true}})"));
    EXPECT_EQ(shown, R"({"s":"...6789","i":{"deviceId":"...ijkl","socialId":"...6789"},"r":{"s":true}})");
    EXPECT_EQ(log::Discreet(Data::Obj("result", net::NetworkResult::Timeout)), R"({"result":"Timeout"})");

    // Those of friends, and those in changes of the state.
    shown = log::Discreet(data::JSON::Parse<data::Dictionary>(
        R"({"friends": ["c0123456789"], "target": ["c0123456789"], "u": [["sharedIds", "c0123456789:"]],)"
        R"("r": {"friends": [{"id": "c0123456789", "score": 7}], "messages": [{"id": "m1", "fromId": "c0123456789"}]}})"));
    // This is how the friend's id begins, so it would turn up if any of the places showed the id
    // whole: lists, a change with a colon after the id, or nested results. The id of a message
    // isn't one of these and stays readable.
    EXPECT_EQ(shown.find("c0123"), shown.npos) << shown;
    EXPECT_NE(shown.find("\"score\":7"), shown.npos) << shown;
    EXPECT_NE(shown.find("\"id\":\"m1\""), shown.npos) << shown;
}

TEST_F(LogManagerTest, TheQueueIsBoundedAndCountsWhatItLost) {
    // One more than fits: record 0 is dropped for record 256, and the next request reports the
    // loss as "l".
    for (int i = 0; i < 257; ++i) logger.Error(std::to_string(i));
    EXPECT_TRUE(Waiting().starts_with("1\n2\n"));
    EXPECT_EQ(manager->CurrentSeq() - manager->StartSeq(), 256);
    data::Dictionary part = Sent();
    EXPECT_EQ(part.Find("e")->AsList().Count(), 32u);
    EXPECT_EQ(Data::Get<int>(part, "l"), 1);
    // The answer also settles the count of lost records, so the next request doesn't report them
    // again.
    Answer(32);
    EXPECT_FALSE(Sent().Has("l"));
}

TEST_F(LogManagerTest, AFullQueueDropsNothingUnsentForAnAnswer) {
    for (int i = 0; i < 256; ++i) logger.Error(std::to_string(i));
    Sent();
    // The queue is full, so this pushes out the oldest record, one of the 32 that are under way.
    logger.Error("new");
    // The request may have been lost, so the new record is sent without it.
    data::Dictionary part = Sent();
    ASSERT_TRUE(part);
    EXPECT_EQ(Data::Get<std::string>(part, "e[0].f"), "new");
    // The request did arrive.
    Answer(32);
    EXPECT_TRUE(Waiting().starts_with("32\n33\n")) << Waiting();
    // Records from 32 on were never sent. They come next, although the newer record 256 went out
    // before them.
    EXPECT_EQ(Data::Get<int>(Sent(), "s"), 32);
}

TEST_F(LogManagerTest, NoticesWhenALineRepeatsTooOften) {
    // Logs a line count times and moves the clock after each. The result is the number the next
    // record will get, so it grows by one more than count if a warning was added.
    auto repeat = [&](int count, int seconds) {
        for (int i = 0; i < count; ++i) {
            logger.Error("lost {1}", 0, i);
            engine::Time->SetWallTime(engine::Time->WallTime() + seconds * 1000);
        }
        return manager->CurrentSeq();
    };
    // Five lines three seconds apart span 12 seconds, which is more than the window of ten.
    EXPECT_EQ(repeat(10, 3), 10) << "never five within ten seconds";
    // Empties the window, so that the lines above don't count towards the next five.
    engine::Time->SetWallTime(engine::Time->WallTime() + 10'001);
    EXPECT_EQ(repeat(4, 2), 14);
    // The fifth line comes 8 seconds after the first of its group. The warning takes number 14 and
    // the line itself 15.
    EXPECT_EQ(repeat(1, 0), 16);
    data::List records = manager->GetLogSince(14, 2);
    EXPECT_EQ(Data::Get<std::string>(records[0], "n"), "__internal");
    EXPECT_EQ(Data::Get<int>(records[0], "l"), 3);
    // The hash is made from the format, not from the filled text, so "lost 0" and "lost 1" count
    // as the same line.
    std::string hash = log::LogRegistryManager::GetLogHash(log::LogLevel::Error, "gs.store.FileStore", "lost {1}");
    EXPECT_EQ(Data::Get<std::string>(records[0], "f"),
              "(" + hash + ") spammy error found in gs.store.FileStore.\n\n(Error) lost {1}");
    EXPECT_EQ(Data::Get<std::string>(records[1], "f"), "lost 0");
    // A sixth line adds only itself: the warning isn't repeated at once.
    EXPECT_EQ(repeat(1, 0), 17);
}

TEST_F(LogManagerTest, TheConfigurationThinsOutKindsOfLines) {
    // The lines that pass are drawn at random; the seed makes the draw the same in each run.
    engine::Chance->Seed(1);
    auto passed = [&](const data::Value& share) {
        std::string hash = log::LogRegistryManager::GetLogHash(log::LogLevel::Error, logger.Name(), "often");
        // The filter is looked up by logger name and then by the hash of level, name and format.
        // Its value is the share of lines that pass.
        configuration.Set(Data::Obj("logging_filter", Data::Obj(logger.Name(), Data::Obj(hash, share))));
        lines.Take();
        for (int i = 0; i < 1000; ++i) logger.Error("often");
        return int(lines.Take().size());
    };
    EXPECT_EQ(passed(0), 0);
    EXPECT_EQ(passed(1), 1000);
    EXPECT_EQ(passed("some"), 1000) << "no number";
    // The standard deviation is about 14 lines, so 50 leaves ample room.
    EXPECT_NEAR(passed(0.25), 250, 50);
}

TEST_F(LogManagerTest, ALineThatNobodyWantsAllocatesNothing) {
    // Too long for the buffer inside a std::string, so a copy made along the way would show up as
    // an allocation.
    std::string text(100, 'x');
    // The first call is made before counting starts, so that anything set up once isn't counted.
    logger.Debug("{0}", text);
    auto before = allocations::Count();
    for (int i = 0; i < 1'000'000; ++i) logger.Debug("{0}", text);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(LogManagerTest, WithoutAnInstanceTheProcesssFlagsDecide) {
    End();
    lines.Take();
    logger.Info("dropped");
    logger.Error("1");
    // This flag belongs to the process. The manager that Start makes reads the fixture's debug
    // object, where nothing is set, and so writes only errors.
    GS::Debug("gsLogging", 1);
    logger.Info("2");
    EXPECT_EQ(lines.Take().size(), 2u);
    Start();
    logger.Info("the instance has flags of its own");
    EXPECT_TRUE(lines.Take().empty());
}

// Runs a whole instance.
class InstanceLogTest : public LogManagerTest {
protected:
    // Removes the manager that the base has just set up, since GS::Init brings its own.
    InstanceLogTest() { End(); }
    void Launch() {
        GS::Reset();
        bool started = false;
        auto own = Data::Obj("gs.Client", "gs.api.ConcreteAPI", "gs.configurationv2.ConfigurationV2",
                             "gs.configurationv2.NullConfigurationV2");
        GS::Init(Data::Obj("gameId", "garden", "version", 2, "platform", "android", "appVersion", "1.0", "locale", "en",
                           "store", "android", "di", own),
                 engine::Nobody, [&] { started = true; });
        // A failed ASSERT leaves only this function, and the test goes on after its call to
        // Launch.
        ASSERT_TRUE(engine::RunUntil([&] { return started; }, 10));
    }
    std::string Log() {
        std::string all;
        // The time is left out.
        for (auto& line : lines.Take()) all += line.substr(24) + "\n";
        return all;
    }
};

TEST_F(InstanceLogTest, TellsWhatTheServicesDo) {
    // Set before Launch so that the lines written while starting are caught. The flag outlasts the
    // GS::Reset in there, which is why it is cleared below.
    GS::Debug("gsLogging", true);
    Launch();
    std::string log = Log();
    for (const char* line : {"Debug gs.persist.Handle saveEntry(): k=gs.log.DefaultLogManager v=0\n",
                             "Debug gs.store.FileStore push() sz=0 frame="})
        EXPECT_NE(log.find(line), log.npos) << log;
    GS::Debug("gsLogging", nullptr);
    Launch();
    EXPECT_EQ(Log().find("Debug"), log.npos);
}

TEST_F(InstanceLogTest, WhatFailsWhileTheLogIsStoredIsNotStoredItself) {
    Launch();
    engine::RunSeconds(2);
    // In the background each change is written at once.
    engine::App->SetPaused(true);
    Log();
    std::string kept = folder + "/kept";
    std::filesystem::rename(kept, kept + "2");
    // A plain file now stands where the store expects its folder, so writing fails.
    std::ofstream(kept) << "in the way";
    LoggerFactory::GetLogger("gs.test").Error("lost");
    std::string log = Log();
    EXPECT_TRUE(log.starts_with("Error gs.test lost\nError gs.store.FileStore Unable to write")) << log;
    // The store's own error gets a line but no record. As a record it would cause another write,
    // which would fail and log again without end.
    EXPECT_EQ(std::ranges::count(log, '\n'), 2);

    std::filesystem::remove(kept);
    std::filesystem::rename(kept + "2", kept);
    engine::App->SetPaused(false);
    // Gives the store time to write the record after all, since the next instance knows only what
    // was stored.
    engine::RunSeconds(7);
    Launch();
    data::Dictionary request = Data::Obj();
    GS::Api().OOB().processRequest(request);
    auto records = Data::Get<data::List>(request, "_.l.e");
    EXPECT_EQ(records.Count(), 1u);
    EXPECT_EQ(Data::Get<std::string>(records[0], "f"), "lost");
}

TEST(Discreet, AnAddressOnlyHintsAtIds) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://localhost:8090/crm/v2/3098/7f3a90c2-11de-4bb2-9f7f-d3a0c2be9f01/check?version=12",
         "http://localhost:8090/crm/v2/3098/...9f01/check?version=12"},
        {"/gs/3098/aOp", "/gs/3098/aOp"},
        {"/downloads/and_mainworld_highres.bundle", "/downloads/and_mainworld_highres.bundle"},
        {"", ""},
    };
    for (auto& [address, shown] : cases) EXPECT_EQ(gs::log::DiscreetAddress(address), shown);
}
}

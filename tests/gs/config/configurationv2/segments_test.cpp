/*
 * Runs a client against a backend whose segments file decides which configuration roots a device
 * gets, and checks what the device holds after faults of network, disk and process. Offer writes
 * that file, Ship makes from it the base archive of an app, and Description names this base to the
 * client. After a Poll, Roots tells what the client has and Wanted what the backend's rules give
 * the same device. Disturb changes answers on their way, and WatchedCache lets a test observe or
 * stop changes of the cache. Offer without Ship changes the server but not the app.
 */
#include "engine/base/kinds.h"
#include "engine/scene/resources.h"
#include "gs/config/configurationv2/config_caches.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/data/format.h"
#include "gs/state/file/file_system.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include <fstream>

using namespace gs;
using configurationv2::ConfigResult;
using Code = ConfigResult::Code;

namespace {

// Copies the device's files before and after each change of the cache, as a kill would leave them.
class WatchedCache : public configurationv2::FileSystemConfigCache {
public:
    using FileSystemConfigCache::FileSystemConfigCache;
    std::shared_ptr<std::ostream> OpenWrite(const std::string& name, bool throwErrors) override {
        Look();
        // Stands for a full disk: no new entry can be begun, while reading, closing and deleting
        // still work.
        if (IsFull) throw IOError("No space left on device");
        auto stream = FileSystemConfigCache::OpenWrite(name, throwErrors);
        // The entry has been opened but has no content yet, one of the states that a kill can
        // leave behind.
        Look();
        return stream;
    }
    void CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) override {
        Look();
        FileSystemConfigCache::CloseWrite(name, stream);
        Look();
    }
    void Delete(const std::string& name) override {
        Look();
        FileSystemConfigCache::Delete(name);
        Look();
    }
    static void Look() {
        if (OnChange) OnChange();
    }
    // Static, because the client makes the cache itself and the tests never get hold of the
    // object. The fixture has to reset both for the next test.
    inline static std::function<void()> OnChange;
    inline static bool IsFull = false;
};
const di::Register<WatchedCache, file::FileSystem> watchedCache("test.WatchedCache");

class Prices : public engine::Record {
public:
    // These defaults stay wherever a root doesn't name the field. The roots of prices have an
    // apple but no plum.
    int apple = 1, plum = 2;
    void Describe(engine::Fields& fields) override { ENGINE_FIELDS(apple, plum); }
};
const engine::Register<Prices> prices("test.Prices");

// For the device of these tests the first segment applies by its app version, the second reaches
// nobody and the third names the device. So prices goes from apple 3 and pear 4 to apple 5 and
// pear 6, plain stays as shipped, and "=added" brings a root that the base doesn't have.
constexpr const char* Sample = R"({
    "roots": {
        "__gs": {"config": {"allowOverride": true}},
        "plain": {"text": "as shipped"},
        "prices": {"apple": 3, "pear": 4},
        "greeting": {"text": "hello", "long": "a text that is long enough to stay as it is"}
    },
    "segments": [
        {"name": "new app", "if": {"appVersion": "1.0"}, "overlay": {"prices": {"apple": 5}, "=added": {"a": 1}}},
        {"name": "nobody", "share": 0, "overlay": {"plain": {"text": "never"}}},
        {"name": "testers", "devices": ["a device"], "overlay": {"prices": {"pear": 6}, "greeting": {"text": "hi"}}}
    ]
})";

class SegmentsTest : public ConnectedTest {
protected:
    SegmentsTest() {
        // Ship reads the file that Offer writes, so this order is needed.
        Offer(Sample);
        Ship();
    }
    ~SegmentsTest() override {
        // The hook may refer to local variables of the test that set it, and it would outlive
        // them.
        WatchedCache::OnChange = nullptr;
        WatchedCache::IsFull = false;
    }

    void Offer(const std::string& text) {
        std::filesystem::create_directories(folder + "/backend");
        std::ofstream(folder + "/backend/segments.json") << text;
    }
    // Makes an app with the roots of today.
    void Ship() {
        std::ifstream file(folder + "/backend/segments.json");
        auto [name, archive] = backend::Segments::MakeBase({std::istreambuf_iterator<char>(file), {}});
        std::filesystem::create_directories(folder + "/shipped");
        std::ofstream(folder + "/shipped/" + name + ".zip") << archive;
        // The next Description names this base. An app that is already running keeps the one it
        // was started with.
        base = name;
    }
    data::Dictionary Description(const std::string& form = "OOBConfigurationV2",
                                 const std::string& cache = "gs.configurationv2.FileSystemConfigCache") const {
        auto descriptor = Descriptor();
        Data::AddAll(Data::Get<data::Dictionary>(descriptor, "di"),
                     Data::Obj("gs.configurationv2.ConfigurationV2", "gs.configurationv2." + form,
                               "gs.configurationv2.ConfigCache", cache));
        // The descriptor takes the folder relative to the content, so the path has to lead from
        // there to the temporary folder.
        auto place = std::filesystem::relative(folder + "/shipped", SourceDir("/content")).string();
        descriptor.Set("config", Data::Obj("baseID", base, "baseSubDir", place, "redeemUrl", Url() + "/config/", "url",
                                           Url() + "/config"));
        return descriptor;
    }
    void StartApp() { Start(Description()); }

    configurationv2::ConfigurationV2& Config() { return Api().ConfigV2(); }
    ConfigResult Poll() {
        std::optional<ConfigResult> result;
        Config().Poll([&](const ConfigResult& told) { result = told; }, -1);
        engine::RunUntil([&] { return result.has_value(); }, 60);
        // After 60 seconds without an answer the message says so. Tests that only want some result
        // compare with this text.
        return result.value_or(ConfigResult{.Message = "no answer"});
    }
    std::string Root(const std::string& name) {
        auto root = Config().GetConfig(name);
        return root ? JSON::StringifyWithOrder(root) : "none";
    }
    // All roots of the device.
    std::string Roots() {
        std::string text;
        for (auto& name : Config().RootNames()) text += name + Root(name);
        return text;
    }
    // The same as the server wants them.
    std::string Wanted() {
        // The map sorts by name. Roots has to come out in the same order for the two strings to be
        // equal.
        std::map<std::string, std::string> roots;
        auto client = Data::Obj("deviceId", device, "appVersion", "1.0");
        for (auto [name, root] : world->Players().Groups().RootsFor(client))
            roots[std::string(name)] = JSON::StringifyWithOrder(root);
        std::string text;
        for (auto& [name, root] : roots) text += name + root;
        return text;
    }
    // Puts other wishes into an answer. False if it has none.
    static bool Replace(backend::HttpAnswer& answer, const data::Dictionary& wishes) {
        // Archives and other answers without a "_" part pass unchanged.
        if (answer.type != "application/json" || answer.body.find("\"_\"") == std::string::npos) return false;
        auto body = JSON::Parse<data::Dictionary>(answer.body);
        Data::Set(body, "_.c2", wishes);
        answer.body = JSON::Stringify(body);
        return true;
    }
    std::string base;
};

TEST_F(SegmentsTest, AllFormsReadWhatTheServerWants) {
    for (auto cache : {"FileSystemConfigCache", "MemoryConfigCache"})
        for (auto form :
             {"OOBConfigurationV2", "PollingConfigurationV2", "WebOOBConfigurationV2", "WebPollingConfigurationV2"}) {
            SCOPED_TRACE(std::string(form) + cache);
            // Each combination starts like a new device. The file is offered again because the
            // round before has left its changed version there.
            DeleteFiles();
            Offer(Sample);
            auto description = Description(form, std::string("gs.configurationv2.") + cache);
            Start(description);
            EXPECT_EQ(Root("prices"), R"({"apple":3,"pear":4})") << "the base is there at once";
            EXPECT_EQ(Poll().Result, Code::Changed);
            EXPECT_EQ(Roots(), Wanted());
            EXPECT_EQ(Root("prices"), R"({"apple":5,"pear":6})");
            EXPECT_EQ(Root("added"), R"({"a":1})");
            // The segment "testers" applies as well, as pear = 6 shows, but only "new app" is told
            // as a label.
            EXPECT_EQ(Config().Labels(), std::vector<std::string>({"new app"}));
            EXPECT_EQ(Poll().Result, Code::Unchanged);

            std::string changed = Sample;
            // The new text has the same ten characters in length. The find hits the overlay, since
            // the root itself says apple 3.
            changed.replace(changed.find("\"apple\": 5"), 10, "\"apple\": 7");
            Offer(changed);
            int told = 0;
            Config().ConfigChanged.Register(this, [&](const configuration::ConfigChangedArgs&) { told++; });
            EXPECT_EQ(Poll().Result, Code::Changed);
            // One poll makes one event, however many roots it touches.
            EXPECT_EQ(told, 1);
            EXPECT_EQ(Roots(), Wanted());
            EXPECT_EQ(Root("prices"), R"({"apple":7,"pear":6})");

            // Without the server it goes on as it was, as long as the cache does.
            Start(description);
            // The memory cache ends with the app, so the next start falls back to the base until
            // it has polled.
            bool isKept = cache == std::string("FileSystemConfigCache");
            EXPECT_EQ(Root("prices"), isKept ? R"({"apple":7,"pear":6})" : R"({"apple":3,"pear":4})");
            Poll();
            EXPECT_EQ(Roots(), Wanted());
        }
}

TEST_F(SegmentsTest, ChangesComeAlongWithOtherRequests) {
    StartApp();
    // Nobody polls here. The start alone has to fetch the roots within these seconds.
    engine::RunSeconds(3);
    EXPECT_EQ(Root("prices"), R"({"apple":5,"pear":6})");
    Call("nothing");
    auto part = Data::Get<data::Dictionary>(lastBody, "_.c2");
    EXPECT_TRUE(part.Has("at") && part.Has("aw")) << JSON::Stringify(part);
    std::string everybody = Sample;
    // A share of 100 instead of 0 lets the segment "nobody" reach everybody, so its overlay
    // replaces the text of plain.
    everybody.replace(everybody.find("\"share\": 0"), 10, "\"share\": 100");
    Offer(everybody);
    // The answer to this unrelated request carries the news, and the second that follows is for
    // fetching what it names.
    Call("nothing");
    engine::RunSeconds(1);
    EXPECT_EQ(Root("plain"), R"({"text":"never"})");
}

// The server tells nothing to a device that it has never heard ask.
TEST_F(SegmentsTest, AFirstStartWithoutTheServerAsksAgain) {
    for (auto bootstrap : {"NullBootstrap", "ServerBootstrap"})
        for (bool startsAgain : {false, true}) {
            SCOPED_TRACE(std::string(bootstrap) + (startsAgain ? ", at the next start" : ", when polled"));
            DeleteFiles();
            // A new id for each round. The backend would already know the one of the round before.
            device += "+";
            world->Command("status 503 x*");
            auto description = Description();
            Data::Get<data::Dictionary>(description, "di")
                .Set("gs.bootstrap.Bootstrap", std::string("gs.bootstrap.") + bootstrap);
            Start(description);
            engine::RunSeconds(3);
            world->Command("mend");
            // Either a new start or a poll has to make up for the question that failed.
            if (startsAgain)
                Start(description);
            else
                EXPECT_EQ(Poll().Result, Code::Changed);
            engine::RunSeconds(3);
            EXPECT_EQ(Roots(), Wanted());
        }
}

TEST_F(SegmentsTest, ANewAppBringsItsBase) {
    StartApp();
    Poll();
    std::string next = Sample;
    next.replace(next.find("as shipped"), 10, "of the new app");
    Offer(next);
    // Now the app has another base, while the device still stores deltas that were made for the
    // old one.
    Ship();
    // The server has no news at first.
    bool isOver = false;
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        // Only the first answer that carries wishes loses them. From then on isOver is true and
        // the backend's own words get through.
        if (!isOver) isOver = Replace(answer, Data::Obj());
    };
    StartApp();
    // The change comes from the base alone: the old deltas are dropped, so prices falls back to 3
    // and 4 until the next poll brings deltas for the new base.
    EXPECT_EQ(Poll().Result, Code::Changed);
    EXPECT_EQ(Root("plain"), R"({"text":"of the new app"})");
    EXPECT_EQ(Root("prices"), R"({"apple":3,"pear":4})") << "the deltas were made for another base";
    EXPECT_EQ(Poll().Result, Code::Changed);
    EXPECT_EQ(Roots(), Wanted());
    // With requests lost, the roots can only come from what the device has stored.
    world->Command("lose x*");
    StartApp();
    EXPECT_EQ(Roots(), Wanted());
}

TEST_F(SegmentsTest, AKillAtAnyMomentLeavesTheOldOrTheNew) {
    StartApp();
    Poll();
    engine::RunSeconds(2);
    std::string old = Roots();
    std::string next = Sample;
    next.replace(next.find("as shipped"), 10, "of the new app");
    // The shipped text changes the base and the pear changes a delta, so the client has to replace
    // both kinds of archive together.
    next.replace(next.find("\"pear\": 6"), 9, "\"pear\": 9");
    Offer(next);
    Ship();
    StartApp();
    int kills = 0;
    auto kill = [&](int number) { return folder + "/killed" + std::to_string(number); };
    WatchedCache::OnChange = [&] {
        // Each call copies the whole folder under a number of its own, which gives one snapshot
        // for every moment at which the process might have ended.
        std::filesystem::copy(folder + "/kept", kill(kills++), std::filesystem::copy_options::recursive);
    };
    auto description = Description("OOBConfigurationV2", "test.WatchedCache");
    Start(description);
    Poll();
    engine::RunSeconds(2);
    WatchedCache::OnChange = nullptr;
    std::string wanted = Wanted();
    EXPECT_EQ(Roots(), wanted);
    // Too few snapshots would mean that the hook hardly ran and the loop below proved little.
    EXPECT_GT(kills, 10);
    int oldOnes = 0;
    for (int i = 0; i < kills; i++) {
        // The client has to be gone before its folder is exchanged under it.
        GS::Reset();
        std::filesystem::remove_all(folder + "/kept");
        std::filesystem::rename(kill(i), folder + "/kept");
        // Offline at first, so the roots show what the snapshot alone is worth. Later the server
        // comes back and the client has to catch up from there.
        world->Command("lose x*");
        StartApp();
        std::string roots = Roots();
        // As long as the old state is the stored one, even an app with a new base starts with all
        // the old roots. A mixture, such as the new text of plain with pear still 6, is what must
        // not happen.
        EXPECT_TRUE(roots == old || roots == wanted) << i << roots;
        oldOnes += roots == old;
        world->Command("mend");
        Poll();
        engine::RunSeconds(3);
        EXPECT_EQ(Roots(), wanted) << i;
    }
    // At least one snapshot has to lie before the switch, or the old state was never put to the
    // test.
    EXPECT_GT(oldOnes, 0);
}

TEST_F(SegmentsTest, ADiskThatFillsUpCostsNoRoots) {
    auto start = [&] { Start(Description("OOBConfigurationV2", "test.WatchedCache")); };
    start();
    Poll();
    engine::RunSeconds(2);
    std::string old = Roots();
    std::string next = Sample;
    next.replace(next.find("as shipped"), 10, "of the new app");
    Offer(next);
    Ship();
    // The archives still find room, but the record that names them doesn't.
    std::string record = folder + "/kept/gs.configurationv2.OOBConfigurationV2.new";
    // A folder that isn't empty can't be replaced by a file or removed like one, so the record
    // can't be written.
    std::filesystem::create_directories(record + "/in the way");
    start();
    // The running client has the new roots, although it can't store the record of them.
    EXPECT_EQ(Poll().Result, Code::Changed);
    engine::RunSeconds(2);
    WatchedCache::IsFull = true;
    world->Command("lose x*");
    // The stored record still names the old archives, so these must not have been deleted before a
    // new record was in place.
    start();
    EXPECT_EQ(Roots(), old);

    WatchedCache::IsFull = false;
    std::filesystem::remove_all(record);
    world->Command("mend");
    start();
    Poll();
    engine::RunSeconds(2);
    EXPECT_EQ(Roots(), Wanted());
}

TEST_F(SegmentsTest, AnOddDocumentIsAnAnswerToo) {
    auto odd = Data::Obj("odd", true);
    // A missing value, a number, and objects in the places where texts or a number belong.
    const data::Value parts[] = {
        {}, 7, Data::Obj("t", odd), Data::Obj("w", odd), Data::Obj("l", odd), Data::Obj("e", Data::Obj("c", odd))};
    StartApp();
    Poll();
    std::string good = Roots();
    for (auto& part : parts) {
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            auto body = JSON::Parse<data::Dictionary>(answer.body);
            Data::Set(body, "_.c2", part);
            answer.body = JSON::Stringify(body);
        };
        EXPECT_NE(Poll().Message, "no answer") << data::Format("{0}", part);
        // The odd part must neither leave the poll without an answer nor touch the roots.
        EXPECT_EQ(Roots(), good);
    }
    Disturb = nullptr;
    // The client still knows what it holds, so it needn't fetch anything again.
    EXPECT_EQ(Poll().Result, Code::Unchanged);

    Start(Description("PollingConfigurationV2"));
    for (auto body : {R"({"token":{}})", R"({"labels":{}})", R"({"pushId":{}})", R"({"pushID":"?"})", "7"})
        for (int status : {200, 500}) {
            Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
                // Only the answer to "tokens" is replaced. Each body comes with a good and with a
                // bad status, since a client may read it in both cases.
                if (name == "tokens") answer = {.status = status, .type = "application/json", .body = body};
            };
            EXPECT_NE(Poll().Message, "no answer") << body << status;
        }
    Disturb = nullptr;
    EXPECT_TRUE(Poll().IsSuccess());
    EXPECT_EQ(Roots(), Wanted());
}

TEST_F(SegmentsTest, WhatChangesDuringAPollIsToldWithTheNext) {
    Start(Description("PollingConfigurationV2"));
    // What the server tells of this client changes with the first request.
    engine::RunSeconds(3);
    Poll();
    // The identifier is set while the request is under way, so that request couldn't mention it
    // and the next one has to.
    Disturb = [&](const std::string&, backend::HttpAnswer&) { Api().SetIdentifier("guild", "owls"); };
    Poll();
    Disturb = nullptr;
    Api().Debug("gsLogging", Data::Obj("gs.configurationv2", 0));
    for (bool isNew : {true, false}) {
        LogLines log;
        Poll();
        // The first poll has to report the change in one line of the log and the second in none,
        // so the count equals isNew taken as 1 or 0.
        auto asked = std::ranges::count_if(log.Take(), [](auto& line) { return line.ends_with(R"("changed":true})"); });
        EXPECT_EQ(asked, isNew);
    }
}

TEST_F(SegmentsTest, WhatTheServerSendsHarmsNothingElse) {
    StartApp();
    Poll();
    Set("coins", 7);
    engine::RunSeconds(3);
    std::string good = Roots();
    // The file with the player's progress lies in the same folder as the cached archives, so its
    // bytes are compared after each answer.
    auto progress = [&] { return engine::Files->Read(folder + "/kept/gs.state.LocalState.mb"); };
    auto kept = progress();
    ASSERT_TRUE(kept);
    auto send = [&](const data::Dictionary& wishes) {
        // The altered wishes hold for a single poll. Afterwards the roots and the stored progress
        // have to be what they were.
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) { Replace(answer, wishes); };
        auto result = Poll().Result;
        Disturb = nullptr;
        EXPECT_EQ(Roots(), good) << JSON::Stringify(wishes);
        EXPECT_EQ(progress(), kept);
        return result;
    };
    std::string none = "AAAAAAAAAAA=";
    // Names that lead out of the cache's folder, that belong to other files in it, or that are
    // those of the base. The client has to refuse them instead of fetching an archive under such a
    // name.
    for (auto name : {std::string("../gs.state.LocalState.mb"), std::string("gs.state.LocalState.mb"),
                      std::string("/tmp/x"), std::string("current"), base})
        EXPECT_EQ(send(Data::Obj("w", name)), Code::RedeemError) << name;
    EXPECT_EQ(send(Data::Obj("t", "../gs.state.LocalState.mb", "w", none)), Code::RedeemError);
    // This token has an acceptable form, so the client does ask for it, and the failure comes from
    // the server's answer.
    EXPECT_EQ(send(Data::Obj("t", "unknown", "w", none)), Code::RedeemHTTPError);
    EXPECT_EQ(send(Data::Obj("e", Data::Obj("c", 42, "m", "closed"))), Code::ConfigServerError);

    // An archive that breaks off.
    std::string next = Sample;
    next.replace(next.find("\"apple\": 5"), 10, "\"apple\": 8");
    Offer(next);
    // Shares of the archive that arrive: of 1000 bytes, 0.99 would leave 990. The JSON answers
    // stay whole, so the client knows what it should have got.
    for (double share : {0., 0.1, 0.5, 0.9, 0.99}) {
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            if (answer.type == "application/octet-stream")
                answer.body.resize(std::size_t(double(answer.body.size()) * share));
        };
        EXPECT_EQ(Poll().Result, Code::RedeemError);
        EXPECT_EQ(Roots(), good);
    }
    Disturb = nullptr;
    // A failed archive must not count as received, or this poll would find nothing to fetch.
    EXPECT_EQ(Poll().Result, Code::Changed);
    EXPECT_EQ(Roots(), Wanted());
}

TEST_F(SegmentsTest, RootsCanBeReplacedOnThisDevice) {
    StartApp();
    EXPECT_EQ(Root("__gs"), R"({"config":{"allowOverride":true}})");
    Config().SetConfig("plain", Data::Obj("text", "my own"));
    // A function can't be written down. The failed call must leave the earlier override in place,
    // which the restart then confirms.
    auto unwritable = data::Value::Hold<std::function<void()>>([] {});
    EXPECT_THROW(Config().SetConfig("plain", Data::Obj("text", unwritable)), Error);
    StartApp();
    EXPECT_EQ(Root("plain"), R"({"text":"my own"})");
    // A null dictionary takes the override back. An empty one would be a root without entries.
    Config().SetConfig("plain", data::Dictionary());
    EXPECT_EQ(Root("plain"), R"({"text":"as shipped"})");
    for (auto name : {std::string("gs.state.LocalState.mb"), std::string("current"), base, std::string("../plain")})
        EXPECT_THROW(Config().SetConfig(name, Data::Obj()), APIError) << name;
    // The override applies to "__gs" as well and at once, so with this call the device shuts
    // itself out of further ones.
    Config().SetConfig("__gs", Data::Obj("config", Data::Obj("allowOverride", false)));
    EXPECT_EQ(ErrorOf([&] { Config().SetConfig("plain", Data::Obj()); }), "config.allowOverride is not enabled");

    auto record = std::make_shared<Prices>();
    // Fills the record it is given and returns that same one. apple is 3 from the base, as no poll
    // has run, and pear has no field to go to.
    EXPECT_EQ(Config().GetScriptableConfig("prices", record), record);
    EXPECT_EQ(record->apple, 3);
    EXPECT_EQ(record->plum, 2) << "the root doesn't name it";
    EXPECT_EQ(Root("unknown"), "none");
}
TEST_F(SegmentsTest, APageWhoseBaseIsGoneGetsTheNewOne) {
    for (auto form : {"WebOOBConfigurationV2", "WebPollingConfigurationV2"}) {
        DeleteFiles();
        auto description = Description(form, "gs.configurationv2.MemoryConfigCache");
        // The descriptor names a base that isn't there. These two forms have to find the present
        // one by themselves, already at the start.
        Data::Set(description, "config.baseID", "AQAAAAAAAAA=");
        Start(description);
        EXPECT_EQ(Root("prices"), R"({"apple":3,"pear":4})");
        EXPECT_EQ(Poll().Result, Code::Changed);
        EXPECT_EQ(Roots(), Wanted());
    }
}

// The example ships a base that the build makes. Its descriptor has to name it.
TEST_F(SegmentsTest, TheExampleNamesItsBase) {
    auto read = [](const char* path) { return engine::Files->Read(SourceDir(path)).value(); };
    auto descriptor = JSON::Parse<data::Dictionary>(read("/programs/sdk_example/segments.json"));
    // MakeBase gets nothing but the text of the segments file, so after a change of the roots
    // there the baseID in the descriptor may have to follow.
    EXPECT_EQ(Data::Get<std::string>(descriptor, "config.baseID"),
              backend::Segments::MakeBase(read("/backend/segments.json")).first);
}
}

/*
 * Runs a client against a local backend and checks how its configuration tree arrives, changes, is
 * stored and outlives faults. Two hooks carry the tests: Disturb works on the backend's answers,
 * adding the part left in next and noting in told what the request carried, while the change
 * listeners append to heard. A typical test calls Begin, then Exchange, and compares Tree, told
 * and heard. These strings grow until something empties them, so the order of calls matters. Other
 * tests cover the hardcoded configurations, the companion's messages and timeout, and the sample
 * files of the backend.
 */
#include "backend/samples.h"
#include "gs/config/configuration/null_configuration.h"
#include "gs/config/configuration/web_configuration.h"
#include "gs/config/configurationv2/delegating_configuration_v2.h"
#include "gs/config/configurationv2/hardcoded_configuration_v2.h"
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/sdk_lines.h"
#include "tests/support/source_dir.h"
#include <csignal>
#include <fstream>
#include <sys/resource.h>

using namespace gs;

namespace {

// The configuration and its companion, within reach.
class OpenConfiguration : public configuration::DefaultConfiguration {
public:
    OpenConfiguration(environment::Environment& env, persist::Persistence& persistence, oob::OOBManager& oob,
                      companion::CompanionMessagesNotifier& companion, connection::Connection& connection,
                      system::SystemServices& sys)
        : DefaultConfiguration(env, persistence, oob, companion, connection, sys), env(env), companion(companion),
          sys(sys) {
        // The newest instance wins. After another Start a test has to read last again instead of
        // keeping an old reference.
        last = this;
    }
    environment::Environment& env;
    companion::CompanionMessagesNotifier& companion;
    system::SystemServices& sys;
    inline static OpenConfiguration* last = nullptr;
};
// Begin writes this name into the "di" part of the descriptor, and that puts the class in the
// place of the usual configuration.
const di::Register<OpenConfiguration, environment::Environment, persist::Persistence, oob::OOBManager,
                   companion::CompanionMessagesNotifier, connection::Connection, system::SystemServices>
    openConfiguration("test.OpenConfiguration");

class OpenWebConfiguration : public configuration::WebConfiguration {
public:
    using WebConfiguration::WebConfiguration;
    void Init() override {
        WebConfiguration::Init();
        // Set only once the base has finished, so an instance whose Init throws never shows up
        // here.
        last = this;
    }
    inline static OpenWebConfiguration* last = nullptr;
};
const di::Register<OpenWebConfiguration, environment::Environment, persist::Persistence, oob::OOBManager,
                   companion::CompanionMessagesNotifier, connection::Connection, system::SystemServices>
    openWebConfiguration("test.OpenWebConfiguration");

class ConfigurationTest : public ConnectedTest {
protected:
    ConfigurationTest() {
        // What the server sends along with the next answer, and what it was told.
        Disturb = [this](const std::string& name, backend::HttpAnswer& answer) {
            // This request must neither use up next nor leave a trace in told.
            if (name == "crossdomain.xml") return;
            // A request that says nothing of its configuration is noted as null. The blank ends
            // each entry, so two requests within one exchange can be told from one.
            told += JSON::Stringify(Data::Opt<data::Value>(lastBody, "_.c")) + " ";
            if (next.empty()) return;
            auto body = JSON::Parse<data::Dictionary>(answer.body);
            // The exchange empties next, so the part travels with a single answer and later ones
            // pass as the backend made them.
            Data::Set(body, "_.c", JSON::Parse<data::Dictionary>(std::exchange(next, {})));
            answer.body = JSON::Stringify(body);
        };
    }
    // Starts with config0 as the tree that the app brings along. The listeners are registered
    // after Start, so heard lacks whatever changes within Start itself. The two seconds let the
    // first request and its answer go by.
    void Begin(const std::string& config0 = R"({"own":1})") {
        auto descriptor = Descriptor();
        descriptor.Set("config0", JSON::Parse(config0));
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.configuration.Configuration", "test.OpenConfiguration");
        Start(descriptor);
        Api().OnConfigChange.Register(this, [this](const configuration::ConfigChangedArgs& change) {
            heard += std::string(engine::NameOf(change.Type)) + JSON::Stringify(change.KeysModified) + " ";
        });
        Api().OnConfigLabelsChange.Register(this, [this] { heard += "labels "; });
        engine::RunSeconds(2);
    }

    // One request, which an answer with this part follows. Answers what the request told.
    std::string Exchange(const std::string& part = "") {
        // Requests since the last exchange, such as the one of Begin, have left their entries here
        // and would mix with the new one.
        told.clear();
        next = part;
        Call("NoOp");
        return std::exchange(told, {});
    }
    std::string Tree() { return JSON::StringifyWithOrder(Api().Config()); }
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before the next request makes the backend look at it.
    void Write(const std::string& text) { std::ofstream(folder + "/backend/configuration.json") << text; }

    std::string next, told, heard;
};

TEST_F(ConfigurationTest, FollowsTheServer) {
    Begin();
    EXPECT_EQ(told, R"({"cmd":"bsp"} )");
    EXPECT_EQ(Exchange(), "null ");
    EXPECT_EQ(Tree(), R"({"own":1})");

    // "v" is the version, "c" a whole tree and "l" the labels. Of the labels the null is dropped
    // and the number 3 becomes the text "3".
    EXPECT_EQ(Exchange(R"({"v":7,"c":{"x":{"y":0},"z":2},"l":["a",null,3]})"), "null ");
    EXPECT_EQ(Tree(), R"({"x":{"y":0},"z":2})");
    EXPECT_EQ(Api().ConfigLabels(), std::vector<std::string>({"a", "3"}));
    EXPECT_EQ(std::exchange(heard, {}), R"(FULL_SYNC["x","z"] labels )");
    // The client now names the version it holds, 7, under "a".
    EXPECT_EQ(Exchange(), R"({"a":7} )");

    Api().Config().Set("mine", 1);
    // A delta leads from version "b" to version "v". An entry of two sets a path and an entry of
    // one removes it, so {"x":{"y":0},"z":2} becomes {"x":{"y":1}}.
    EXPECT_EQ(Exchange(R"({"b":7,"v":8,"d":[["x.y",1],["z"]]})"), R"({"a":7} )");
    EXPECT_EQ(Tree(), R"({"x":{"y":1}})") << "what readers change is never kept";
    EXPECT_EQ(std::exchange(heard, {}), R"(DELTA["x.y","z"] )");

    // Changes of another version, and changes of which the last one fails.
    for (const char* part : {R"({"b":6,"v":9,"d":[["x.y",2]]})", R"({"b":8,"v":9,"d":[["x.y",2],[null,1]]})"}) {
        // The first part starts from 6 while the client holds 8. The second starts from 8, but its
        // last entry has no path. Neither may leave a trace, not even the valid first entry, and
        // the following request asks with "sfc" instead of naming a version.
        EXPECT_EQ(Exchange(part), R"({"a":8} )");
        EXPECT_EQ(Exchange(), R"({"cmd":"sfc"} )") << part;
        // Version 8 is what the client holds, so the wrong base 6 doesn't count and no further
        // "sfc" follows: the next round begins with {"a":8} again.
        EXPECT_EQ(Exchange(R"({"b":6,"v":8,"d":[["x.y",2]]})"), "null ") << "the version is already here";
        // heard was emptied after the last good delta, so any event in between would show up
        // behind the tree.
        EXPECT_EQ(Tree() + heard, R"({"x":{"y":1}})") << part;
    }

    // Time for the tree to be stored. The start after the kill reads it back, and the {"own":1}
    // that Begin passes again loses against it.
    engine::RunSeconds(2);
    Kill();
    Begin();
    EXPECT_EQ(Tree(), R"({"x":{"y":1}})");
    EXPECT_EQ(Api().ConfigLabels(), std::vector<std::string>({"a", "3"}));
    EXPECT_EQ(Exchange(), R"({"a":8} )");
    EXPECT_EQ(Exchange(R"({"l":[]})"), R"({"a":8} )");
    EXPECT_EQ(Exchange(), "null ") << "labels alone";
}

// The first start may be one without a network, and the next one weeks away.
TEST_F(ConfigurationTest, AQuestionWhoseAnswerIsLostComesAgain) {
    Write(R"({"tree":{"x":1}})");
    world->Command("lose x*");
    Begin();
    world->Command("mend");
    engine::RunSeconds(60);
    Call("NoOp");
    // Begin gave {"own":1}, so x can only come from the backend's file, by an answer that arrived
    // after the loss.
    EXPECT_EQ(Tree(), R"({"x":1})");
}

// Otherwise no better one could ever arrive.
TEST_F(ConfigurationTest, WrongSettingsOfTheSDKDontKeepItFromStarting) {
    auto descriptor = Descriptor();
    // Without this entry the second generation is a view of the first tree, as
    // ServesTheShapeOfTheSecondGeneration shows, so the wrong values under "__gs" do reach the
    // SDK.
    Data::Get<data::Dictionary>(descriptor, "di").Remove("gs.configurationv2.ConfigurationV2");
    Data::Set(descriptor, "crm.url", Url() + "/crm/");
    Write(R"({"tree":{"__gs":{"ddos":[],"id":{"games":5},"cache":{"enabled":"yes"}}}})");
    // The first start fetches the wrong settings, the second one already begins with them in the
    // store.
    for (int start = 0; start < 2; start++) {
        Start(descriptor);
        engine::RunSeconds(3);
        EXPECT_TRUE(Data::Has(Api().Config(), "__gs.ddos"));
    }
}

TEST_F(ConfigurationTest, ANewerAppBringsItsOwnUntilTheServerHasSpoken) {
    Begin();
    // Labels without a tree: the server hasn't spoken about the tree yet, so the config0 of the
    // next app still counts.
    Exchange(R"({"l":["a"]})");
    engine::RunSeconds(2);
    Kill();
    Begin(R"({"own":2})");
    EXPECT_EQ(Tree(), R"({"own":2})");
    EXPECT_EQ(Api().ConfigLabels(), std::vector<std::string>{"a"}) << "the server has given it";
}

TEST_F(ConfigurationTest, FollowsTheFileOfTheBackend) {
    Write(R"({"tree":{"a":1,"b":2},"labels":["first"]})");
    Begin();
    EXPECT_EQ(Tree(), R"({"a":1,"b":2})");
    Write(R"({"tree":{"a":1,"b":3}})");
    // Begin has left the events of the first tree here. What follows should be the one change from
    // 2 to 3 and the loss of the label, which the new file no longer has.
    heard.clear();
    Exchange();
    EXPECT_EQ(Tree() + heard, R"({"a":1,"b":3}DELTA["b"] labels )");
    Write("{\"tree\":{");
    // The restarted backend meets a file that it can't parse and has to go on from what it stored
    // before.
    StartBackend();
    Exchange();
    Exchange();
    EXPECT_EQ(Tree(), R"({"a":1,"b":3})") << "a broken file changes nothing";
    Write(R"({"tree":{"a":1}})");
    Exchange();
    EXPECT_EQ(Tree(), R"({"a":1})");
}

TEST_F(ConfigurationTest, WithAFullDiskTheBackendStaysWithTheLastVersion) {
    Write(R"({"tree":{"a":1}})");
    Begin();
    std::string unwritten = folder + "/backend/configuration.versions.new";
    // Every write to /dev/full fails for want of space, so the backend can't put down the versions
    // that include the new tree.
    std::filesystem::create_symlink("/dev/full", unwritten);
    Write(R"({"tree":{"a":2}})");
    Exchange();
    ASSERT_EQ(Tree(), R"({"a":1})") << "the next start would give its number to another one";
    std::filesystem::remove(unwritten);
    // The file wasn't written again. The change that was held back goes out as soon as it can be
    // stored.
    Exchange();
    EXPECT_EQ(Tree(), R"({"a":2})");
}

TEST_F(ConfigurationTest, NoVersionBearsTheNumberOfALostOne) {
    Write(R"({"tree":{"a":1}})");
    Begin();
    std::string versions = folder + "/backend/configuration.versions";
    // Half a file is what a broken write could leave. If the backend began to count anew after it,
    // the new tree might get the number that the client already holds, and the client would ignore
    // it.
    std::filesystem::resize_file(versions, std::filesystem::file_size(versions) / 2);
    StartBackend();
    Write(R"({"tree":{"a":2}})");
    Exchange();
    EXPECT_EQ(Tree(), R"({"a":2})");

    // Nothing can take the place of a folder.
    std::filesystem::remove(versions);
    std::filesystem::create_directory(versions);
    Write(R"({"tree":{"a":3}})");
    Exchange();
    // A version that can't be stored isn't given out, just as on a full disk.
    EXPECT_EQ(Tree(), R"({"a":2})");
    std::filesystem::remove(versions);
    Exchange();
    EXPECT_EQ(Tree(), R"({"a":3})");
}

TEST_F(ConfigurationTest, OnlyAnOldSampleGivesWayToTheNewOne) {
    std::string own = folder + "/backend/configuration.json",
                example = SourceDir("/programs/sdk_example/configuration.json");
    // A missing file would leave the optional empty, so this is only for paths that exist.
    auto read = [](const std::string& path) { return *engine::Files->Read(path); };
    // The first sample had the quests of the example, and labels.
    std::string old = read(example).insert(2, "    \"labels\": [\"sample\"],\n");
    // The first text equals the old sample byte for byte and is replaced. The second differs by
    // one line break, which makes it somebody's own file, and it stays.
    for (auto& text : {old, old + "\n"}) {
        Write(text);
        backend::PlaceSamples(SourceDir("/backend"), folder + "/backend");
        EXPECT_EQ(read(own), text == old ? read(SourceDir("/backend/configuration.json")) : text);
    }
}

TEST_F(ConfigurationTest, ASampleThatFoundNoRoomComesWithTheNextStart) {
    std::string own = folder + "/samples";
    std::filesystem::create_directory(own);
    auto place = [&] { backend::PlaceSamples(SourceDir("/backend"), own); };
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // A write beyond the file size limit raises this signal, which by default ends the process.
    // Ignored, it lets the write fail with an error instead.
    auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit drops to 1000 bytes. The hard one keeps its value, since an ordinary
    // process couldn't raise it again.
    rlimit small = {1000, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(place(), std::filesystem::filesystem_error);
    // The limit holds for the whole process, so it has to go before anything else writes a file.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    // This meets whatever the failed attempt left. Comparing whole files afterwards shows that no
    // partial copy was taken for a finished one.
    place();
    for (std::string name : {"/campaigns.json", "/configuration.json"})
        EXPECT_EQ(engine::Files->Read(own + name), engine::Files->Read(SourceDir("/backend") + name));
}

TEST_F(ConfigurationTest, CanStayAsItIs) {
    auto descriptor = Descriptor();
    descriptor.Set("disableConfigUpdates", true);
    Start(descriptor);
    engine::RunSeconds(2);
    // The client says "ign" in place of a version and drops the tree it is sent. Begin isn't used
    // here because its config0 would fill the tree.
    EXPECT_EQ(Exchange(R"({"v":7,"c":{"x":1}})"), R"({"cmd":"ign"} )");
    EXPECT_EQ(Exchange(), R"({"cmd":"ign"} )");
    EXPECT_EQ(Tree(), "{}");

    descriptor = Descriptor();
    descriptor.Set("config0", 5);
    std::string error = ErrorOf([&] { Start(descriptor); });
    EXPECT_NE(error.find("Invalid config0: Expected IDictionary<string, object>, got int"), error.npos) << error;
}

TEST_F(ConfigurationTest, RefusesPollsThatComeTooOften) {
    Begin();
    auto& configuration = *OpenConfiguration::last;
    // passes counts up before it uses the number, so its trees start at 8. Version 7 belongs to
    // the poll further down, and a version that is already held would be ignored.
    int version = 7;
    std::string outcomes;
    auto poll = [&] {
        configuration.Poll(this, [&](const configuration::DefaultConfiguration::ConfigResult& result) {
            // The first eight characters of the message are cut off, and "!" marks an error. heard
            // is added at this very moment, which shows whether the change was announced before
            // the poll got its answer.
            outcomes += result.Message.substr(8) + (result.Error ? "! " : " ") + heard;
        });
    };
    double start = engine::Time->RealTime();
    auto pollAt = [&](int milliseconds) {
        // Runs to the given time after start in frames of at most 0.02 seconds, the last one
        // shortened to fit: 100 ms take five frames. The tolerance keeps a rounding remainder from
        // asking for yet another frame.
        while (engine::Time->RealTime() < start + milliseconds / 1000.0 - 1e-6)
            engine::RunFrames(1, float(std::min(0.02, start + milliseconds / 1000.0 - engine::Time->RealTime())));
        poll();
        return std::exchange(outcomes, {});
    };
    heard.clear();
    EXPECT_EQ(pollAt(0), "");
    EXPECT_EQ(pollAt(100), "no config change ");
    // Two outcomes at once: the answer to the poll at 100 ms has arrived meanwhile, and the third
    // poll is refused within the call.
    EXPECT_EQ(pollAt(200), "no config change rate limit reached! ");
    engine::RunSeconds(0.5f);
    // The wall clock goes back by one day, 86,400,000 ms. The wait has to end on time all the
    // same: 40,200 ms after the start is still refused, 40,201 ms passes.
    engine::Time->SetWallTime(Noon - 86'400'000);
    for (int time : {1000, 20'300, 40'200}) EXPECT_EQ(pollAt(time), "rate limit reached! ") << time;
    next = R"({"v":7,"c":{"x":1}})";
    EXPECT_EQ(pollAt(40'201), "");
    engine::RunSeconds(1);
    EXPECT_EQ(std::exchange(outcomes, {}), "full config change FULL_SYNC[\"x\"] ") << "after the change";
    heard.clear();
    world->Command("status 500 nop");
    poll();
    engine::RunSeconds(1);
    EXPECT_EQ(outcomes, "nop request failed, statusCode=500, error=Server error: 500 - A fault! ");

    // New limits count at once. An empty list stands for the usual ones, and so does a wrong one.
    outcomes.clear();
    auto passes = [&](const char* limits) {
        Exchange(R"({"v":)" + std::to_string(++version) + R"(,"c":{"polling":)" + limits + "}}");
        // A new filter has no calls behind it, so the number it lets through before the first
        // refusal is the limit itself. With a maxCount of 5 the sixth call is refused and count
        // stays at 5.
        util::PollingCallInIntervalFilter filter(configuration.sys, configuration);
        int count = 0;
        while (!filter.shouldFilter("poll")) count++;
        return count;
    };
    EXPECT_EQ(passes(R"([{"maxCount":5,"period":1000,"penalty":500}])"), 5);
    EXPECT_EQ(passes("[]"), 2);
    for (auto limits : {R"([{"maxCount":5,"penalty":500}])", "5"}) EXPECT_EQ(passes(limits), 2) << limits;
}

TEST_F(ConfigurationTest, TheCompanionLaysAnOverlayOverTheTree) {
    Begin(R"({"a":{"b":1,"c":2},"list":[1,2,3],"d":4})");
    auto send = [](const char* type, const char* data) {
        OpenConfiguration::last->companion.Notify(type, JSON::Parse<data::Dictionary>(data));
    };
    heard.clear();
    // "-" removes, "+" appends and "=0" sets an element by its index. Index 2 of [1,2,3] goes, 9
    // is appended and the first element becomes 7, which gives [7,2,9]. In a tree, "=" or a
    // backslash before a name takes the rest literally, so "=-x" sets the key "-x".
    send("update", R"({"overlay":{"a":{"b":5},"-":["d"],"list":{"-":2,"+":[9],"=0":7},"=-x":1,"\\=y":2}})");
    EXPECT_EQ(Tree() + heard,
              R"({"-x":1,"=y":2,"a":{"b":5,"c":2},"list":[7,2,9]}OVERLAY["a","-","list","=-x","\\=y"] )");
    // The overlay is worked out anew: [0,0] has no index 2 to remove, gets 9 appended and 7 in
    // front, which gives [7,0,9].
    Exchange(R"({"v":7,"c":{"a":{"b":0,"e":1},"list":[0,0]}})");
    EXPECT_EQ(Tree(), R"({"-x":1,"=y":2,"a":{"b":5,"e":1},"list":[7,0,9]})") << "also over a new tree";
    send("reset", "{}");
    EXPECT_EQ(Tree(), R"({"a":{"b":0,"e":1},"list":[0,0]})");

    // With modifyConfig the overlay goes into the tree itself, so neither the reset nor the
    // restart takes x = 1 away.
    send("update", R"({"overlay":{"x":1},"modifyConfig":true})");
    send("update", R"({"overlay":{"x":2}})");
    send("reset", "{}");
    engine::RunSeconds(2);
    Kill();
    Begin();
    EXPECT_EQ(Data::Get<int>(Api().Config(), "x"), 1) << "the later overlay isn't stored";

    // A damaged record still leaves a tree to read.
    OpenConfiguration::last->recover("", 1, Data::Obj("version", 3));
    EXPECT_EQ(Tree(), "{}");
}

TEST_F(ConfigurationTest, ServesTheShapeOfTheSecondGeneration) {
    auto descriptor = Descriptor();
    Data::Get<data::Dictionary>(descriptor, "di").Remove("gs.configurationv2.ConfigurationV2");
    descriptor.Set("config0", JSON::Parse(R"({"__gs":{"a":1},"_gs":{"analytics":{"b":2}},"other":3})"));
    Start(descriptor);
    auto& second = Api().ConfigV2();
    data::Dictionary root = second.GsRoot();
    EXPECT_EQ(JSON::Stringify(root), R"({"a":1,"analytics":{"b":2}})");
    EXPECT_EQ(root.Count(), 2u);
    EXPECT_EQ(Data::Get<int>(root, "analytics.b"), 2);
    EXPECT_FALSE(root.Has("other"));
    EXPECT_THROW(root.Set("a", 2), NotSupportedError);
    EXPECT_EQ(ErrorOf([&] { second.GetConfig("a"); }), "V2 not enabled");

    int changes = 0;
    // Only changes that name no modified keys are counted. One with keys would add 0 and fail the
    // expectation of 2 below.
    second.ConfigChanged.Register(
        this, [&](const configuration::ConfigChangedArgs& change) { changes += !change.KeysModified; });
    std::string results;
    auto poll = [&] {
        second.Poll([&](const configurationv2::ConfigResult& result) { results += engine::NameOf(result.Result); }, -1);
        // Six seconds are enough for an unanswered poll to run into its timeout, so each call ends
        // with a result.
        engine::RunSeconds(6);
        return std::exchange(results, {});
    };
    EXPECT_EQ(poll(), "Unchanged");
    next = R"({"v":7,"c":{"logging":{"x":1}},"l":["a"]})";
    EXPECT_EQ(poll(), "Changed");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(JSON::Stringify(root), R"({"logging":{"x":1}})") << "it is a view";
    world->Command("silent nop");
    EXPECT_EQ(poll(), "GetTokenTimeout");
    world->Command("status 500 nop");
    EXPECT_EQ(poll(), "GetTokenError");
}

TEST(HardcodedConfigurationV2, HasWhatWasSetBefore) {
    using configurationv2::InjectableHardcodedConfigurationV2;
    // The root has to be there before the object, since the constructor picks it up.
    InjectableHardcodedConfigurationV2::SetNextGsRoot(data::Data::Obj("a", 1));
    InjectableHardcodedConfigurationV2 configuration;
    EXPECT_EQ(InjectableHardcodedConfigurationV2::Instance(), &configuration);
    EXPECT_TRUE(configuration.GsRoot().Has("a"));
    int told = 0;
    configuration.ConfigChanged.Register(engine::Nobody, [&](const configuration::ConfigChangedArgs&) { told++; });
    configuration.NotifyUpdate();
    EXPECT_EQ(told, 1);
}

TEST(HardcodedConfiguration, HasOneTreeAndTellsOfItOnCommand) {
    EXPECT_EQ(configuration::HardcodedConfiguration("a text").Data().Count(), 0u);
    configuration::HardcodedConfiguration fixed(data::Data::Obj("a", 1));
    int told = 0;
    fixed.OnChange.Register(engine::Nobody, [&](const configuration::ConfigChangedArgs&) { told++; });
    // SetData replaces the tree silently and SetOverlay has no effect. Listeners hear of the new
    // tree only through NotifyUpdate.
    fixed.SetData(data::Data::Obj("b", 1));
    fixed.SetOverlay(data::Data::Obj("c", 1));
    EXPECT_EQ(told, 0);
    fixed.NotifyUpdate();
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(fixed.Data().Has("b") && !fixed.Overlay());
}

TEST_F(ConfigurationTest, AWebPageCanBeginWithTheServersTree) {
    auto descriptor = Descriptor();
    descriptor.Set("config0", Data::Obj("own", 1));
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.configuration.Configuration", "test.OpenWebConfiguration");
    Start(descriptor);
    Api().OnConfigChange.Register(this, [this](const configuration::ConfigChangedArgs& change) {
        heard += std::string(engine::NameOf(change.Type)) + JSON::Stringify(change.KeysModified) + " ";
    });
    auto& web = *OpenWebConfiguration::last;
    EXPECT_THROW(web.OnBootstrap(Data::Obj("v", 3)), data::DataError);
    EXPECT_TRUE(Api().Config().Has("own"));
    // The same version comes twice and still replaces the tree the second time, unlike a repeated
    // version in the answer to a request.
    for (int i = 0; i < 2; i++) web.OnBootstrap(Data::Obj("v", 3, "d", Data::Obj("a", i)));
    EXPECT_EQ(heard, R"(FULL_SYNC["a"] FULL_SYNC["a"] )");
    EXPECT_EQ(Data::Get<int>(Api().Config(), "a"), 1);
    told.clear();
    Call("Anything");
    EXPECT_TRUE(told.starts_with(R"({"a":3} )")) << told;
}

TEST(CompanionMessagesNotifier, TellsEachReceiverOnce) {
    struct Receiver : companion::CompanionDataReceiver {
        void OnCompanionDataReceived(const std::string& type, const data::Dictionary&) override { heard += type + " "; }
        std::string heard;
    } first, second;
    companion::DefaultCompanionMessagesNotifier notifier;
    for (int i = 0; i < 2; i++) notifier.Register(first, "a");
    notifier.Register(second, "a");
    notifier.Notify("a", nullptr);
    notifier.Notify("b", nullptr);
    notifier.Unregister(second, "a");
    notifier.Notify("a", nullptr);
    // The first receiver registered twice but hears each message once, so it has "a a ". The
    // second one heard a single "a " before it left.
    EXPECT_EQ(first.heard + second.heard, "a a a ");
}

TEST_F(ConfigurationTest, TheCompanionHasAMinuteToCome) {
    Begin();
    auto& env = OpenConfiguration::last->env;
    auto& sys = OpenConfiguration::last->sys;
    auto passed = [&](float limit) {
        // Each measurement builds a new service, so it goes by the StartupInfo of that moment.
        companion::DefaultCompanionTimeoutService service(env, sys);
        int times = 0;
        service.OnTimeout.Register(this, [&] { times++; });
        double start = engine::Time->RealTime();
        engine::RunUntil([&] { return times > 0; }, limit);
        float seconds = float(engine::Time->RealTime() - start);
        service.CancelTimeout();
        // Running on for the same time after the cancellation would reveal a second timeout.
        engine::RunSeconds(limit);
        EXPECT_LE(times, 1);
        return seconds;
    };
    EXPECT_NEAR(passed(100), 60, 0.2);
    Data::Set(env.StartupInfo(), "companion.timeout1", 2.5);
    EXPECT_NEAR(passed(100), 2.5, 0.2);
    EXPECT_NEAR(passed(1), 1, 0.2) << "cancelled before";
}
}

/*
 * Checks which lines reach the engine's log, in what form, and how configuration files set the
 * level from which a sender is heard. The fixture listens to the engine's log and gathers each
 * line as text, which Heard hands over and empties. BeginAnew gives a fresh engine without files,
 * Configure writes the shipped file and the device's own, and Threshold finds the resulting level
 * by trying them from zero up.
 */
#include "core/log/assert.h"
#include "core/log/log_config.h"
#include "core/pools/prefab_pool.h"
#include "gs/data/errors.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"

namespace {

class Chatty : public engine::Component {};
const engine::Register<Chatty> chatty("Chatty");

// Every line with its kind and context, and configuration files at will.
class LogTest : public ContentFolderTest, public engine::Owner {
protected:
    LogTest() { BeginAnew(); }
    // Starts without any configuration.
    void BeginAnew() {
        // The reset has to come first, since it would undo the listener registered below.
        engine::ResetEngine();
        // The second folder holds the device's own file, which would otherwise carry over into the
        // next case.
        for (auto end : {"", "_kept"}) std::filesystem::remove_all(folder + end);
        engine::Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
        engine::Log->SetOutput(false);
        engine::Log->Listeners.Register(this, &LogTest::Hear);
    }
    void Hear(const engine::LogLine& line) {
        // Indexed by the number of the line's kind, so the order must match that of the engine's
        // kinds.
        static constexpr const char* kinds[] = {"", "warning ", "error ", "exception "};
        heard +=
            kinds[int(line.kind)] + std::string(line.text) + (line.context ? " @" + line.context->Name() : "") + "\n";
    }
    std::string Heard() { return std::exchange(heard, {}); }
    void Configure(std::string_view shipped, std::string_view own = {}) {
        // An empty text means that there is no file, not that the file is empty.
        if (!shipped.empty()) Write("Configs/LocalLogConfig.json", shipped);
        if (!own.empty()) engine::Files->Write(engine::Files->Persistent() + "/DeviceLogConfig.json", own);
    }
    // The lowest level that passes.
    static LogLevel Threshold(const Log::Sender& sender) {
        // The loop ends because a line of level None passes even for a class that is set to None.
        int level = 0;
        while (!Log::CanLog(sender, LogLevel(level))) level++;
        return LogLevel(level);
    }
    std::string heard;
};

TEST_F(LogTest, GoesToTheEnginesLogAsItIs) {
    auto object = Make("Hud");
    auto hud = object->Add<Chatty>();
    // Without a configuration the threshold is Info, so this line is dropped.
    Log::Debug(hud, "not heard");
    // Without arguments the text is not taken as a format, so its braces stay.
    Log::Info(hud, "{as it is}");
    Log::Info(hud, "{0} of {1}", 3, "5");
    Log::Warning(hud, "careful", object);
    Log::Error("Chatty", "wrong");
    Log::Print(nullptr, "always", LogLevel::None);
    Log::Exception(std::runtime_error("oh"), object);
    engine::Destroy(object);
    engine::RunFrames(1);
    // The object is gone by now, so the line carries no name of a context.
    Log::Exception(std::make_exception_ptr(gs::Error("no")), object);
    EXPECT_EQ(Heard(),
              "{as it is}\n3 of 5\nwarning careful @Hud\nerror wrong\nalways\nexception oh @Hud\nexception no\n");
}

TEST_F(LogTest, FiltersByTheSendersClass) {
    // Chatty is listed twice and the first entry counts, which gives level 1, Debug. The unknown
    // key neither spoils the file nor causes a line in the log.
    Configure(
        R"({"DefaultLevel": 3, "Classes": [{"className": "Chatty", "level": 1}, {"className": "Chatty", "level": 4}, {"className": "Quiet", "level": 5}],
                  "Groups": [{"groupName": "Talk", "classes": ["Chatty", "Other"], "level": 4}], "NoSuchKey": 1})");
    auto hud = Make("Hud")->Add<Chatty>();
    for (auto& sender : {Log::Sender(hud), Log::Sender(hud.Get()), Log::Sender("Chatty"), Log::Sender(typeid(Chatty))})
        EXPECT_EQ(Threshold(sender), LogLevel::Debug);
    EXPECT_EQ(Threshold("Quiet"), LogLevel::None);
    // Groups only answer questions. They change no threshold.
    EXPECT_EQ(Threshold("Other"), LogLevel::Warning);
    // A null sender does not follow DefaultLevel, which is Warning here.
    EXPECT_EQ(Threshold(nullptr), LogLevel::Info);

    auto config = LogConfig::instance();
    EXPECT_EQ(config->GetClassGroup("Other"), "Talk");
    EXPECT_EQ(config->GetGroupLogLevel("Talk"), LogLevel::Error);
    EXPECT_TRUE(config->RemoveClass("Quiet"));
    EXPECT_FALSE(config->RemoveClass("Quiet"));
    config->AddClass("Other", LogLevel::Trace);
    // With its entry removed, the class falls back to the default level.
    EXPECT_EQ(Threshold("Quiet"), LogLevel::Warning);
    EXPECT_THROW(config->AddClass("Other", LogLevel::Error), gs::DuplicateKeyError);
    EXPECT_EQ(Heard(), "error Cannot add a class that already exists.\n");
    // The refused call has left the earlier level in place.
    EXPECT_EQ(Threshold("Other"), LogLevel::Trace);
    // The override beats even a level set for the class itself.
    config->OverrideLevel = LogLevel::Error;
    EXPECT_EQ(Threshold("Other"), LogLevel::Error);
}

TEST_F(LogTest, ADevicesOwnFileReplacesSingleKeys) {
    constexpr auto shipped = R"({"DefaultLevel": 3, "Classes": [{"className": "Chatty", "level": 1}]})";
    struct Case {
        const char* shipped;
        const char* own;
        LogLevel byDefault, ofChatty;
        bool warns = false;
    };
    using enum LogLevel;
    for (auto& [shipped, own, byDefault, ofChatty, warns] : {
             // The device's file replaces whole keys: an empty Classes list drops the shipped one,
             // so Chatty falls to the default. A file that cannot be read in full is ignored in
             // full, so its DefaultLevel of 4 is lost along with the bad level. A broken shipped
             // file does not stop the device's own from counting.
             Case{shipped, "", Warning, Debug},
             {shipped, R"({"DefaultLevel": 4})", Error, Debug},
             {shipped, R"({"Classes": []})", Warning, Warning},
             {shipped, "DefaultLevel = 4", Warning, Debug, true},
             // Levels are written as numbers.
             {shipped, R"({"DefaultLevel": 4, "Classes": [{"className": "Chatty", "level": "Trace"}]})", Warning, Debug,
              true},
             {"{", R"({"DefaultLevel": 4})", Error, Error, true},
             {"{", "", Info, Info, true},
             {"", "", Info, Info},
         }) {
        SCOPED_TRACE(std::string(shipped) + " / " + own);
        BeginAnew();
        Configure(shipped, own);
        EXPECT_EQ(Threshold("Other"), byDefault);
        EXPECT_EQ(Threshold("Chatty"), ofChatty);
        auto lines = Heard();
        auto first = lines.find("warning Malformed json file.\n");
        EXPECT_EQ(first != lines.npos, warns) << lines;
        // There must be no second warning. If none was found, first is npos and adding one wraps
        // to zero, so the whole text is searched.
        EXPECT_EQ(lines.find("warning", first + 1), lines.npos) << lines;
    }
}

// The configuration knows classes by name. One without a name must not go unnoticed.
TEST_F(LogTest, AClassWithoutANameIsToldOfOnce) {
    struct Nameless {
    } nameless;
    Configure(R"({"DefaultLevel": 3})");
    for (int i = 0; i < 2; i++) Log::Debug(&nameless, "not heard");
    auto heard = Heard();
    // Only the start is compared, as the rest depends on how the compiler names the type. The
    // error is logged although the Debug line itself is below the threshold.
    EXPECT_TRUE(heard.starts_with("error a class that logs is not registered by name: ")) << heard;
    EXPECT_EQ(std::count(heard.begin(), heard.end(), '\n'), 1) << heard;
}

TEST_F(LogTest, AnAssertionSaysAnyText) {
    Assert::That(true, "not {heard}");
    // As in the log, a text without arguments is not a format, so a lone brace does no harm.
    Assert::That(false, "a {brace");
    Assert::That(false, "{0} of {1}", 3, "5");
    EXPECT_EQ(Heard(), "error a {brace\nerror 3 of 5\n");
}

TEST_F(LogTest, AnAssetStandsInForMissingTexts) {
    // Neither configuration file exists here, so the level comes from this record: 4 is Error.
    Write("LogConfig.record", R"({"LogConfig": {"DefaultLevel": 4}})");
    EXPECT_EQ(Threshold("Other"), LogLevel::Error);
}
}

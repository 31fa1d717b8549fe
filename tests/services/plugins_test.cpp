/*
 * Plays the native side of the plugins and checks what arrives in the game. Messages go by name to
 * a scene object as an operation with JSON, and PluginContext passes them on to callbacks, its
 * listener or the log. Sharing and the device identifier run the other way, and their calls are
 * read from engine::Services. Calls and log lines are emptied as they are read, so each check
 * covers only what happened since the one before.
 */
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/platform/services.h"
#include "gs/data/errors.h"
#include "services/plugins/native_share.h"
#include "services/plugins/ozm_plugin.h"
#include "services/plugins/tavik_manager.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

class Client : public IPluginContextListener {
public:
    void OnEventReceived(const PluginEvent& event) override { heard += event.Event + " "; }
    void OnLogReceived(const PluginLog& log) override { heard += "log:" + log.Message + " "; }
    std::string heard;
};

class PluginsTest : public FolderTest {
protected:
    PluginsTest() { engine::Time->SetStepped(true); }
    static void Tell(const char* operation, const std::string& json) {
        engine::TellObject("Plugin", operation, json);
        // Delivery isn't immediate, so frames run before a test looks at the result.
        engine::RunFrames(2);
    }
    Client client;
    LogLines log;
};

TEST_F(PluginsTest, APluginReachesItsClientThroughAnObjectOfItsName) {
    // Two contexts of one name share a single scene object, or each message would be heard twice.
    PluginContext first(&client, "Plugin"), context(&client, "Plugin");
    engine::RunFrames(1);
    EXPECT_EQ(engine::FindObjects("Plugin").size(), 1u);
    std::string answers;
    auto hear = [&](const PluginMessage& message) { answers += message.Message + " "; };
    auto one = context.registerCallback<PluginMessage>(&client, hear);
    auto two = context.registerCallback<PluginMessage>(&client, hear);
    // The same client and handler still get separate ids, which lets each answer find its own
    // request.
    EXPECT_NE(one, two);
    Tell("OnCallbackReceived", R"({"CallbackId": )" + std::to_string(two) + R"(, "Message": "plain"})");
    // Data is JSON packed into a text. Where it is given, the callback gets the message inside it,
    // so "inner" is heard and not "outer".
    Tell("OnCallbackReceived",
         R"({"CallbackId": )" + std::to_string(one) + R"(, "Message": "outer", "Data": "{\"Message\": \"inner\"}"})");
    // An id that nobody registered is passed over without an error.
    Tell("OnCallbackReceived", R"({"CallbackId": 77777, "Message": "nobody's"})");
    EXPECT_EQ(answers, "plain inner ");
    Tell("OnEventReceived", R"({"Event": "OPENED"})");
    EXPECT_EQ(client.heard, "OPENED ");
    EXPECT_THROW(PluginContext(&client, ""), std::invalid_argument);
    EXPECT_THROW(PluginContext(nullptr, "Plugin"), std::invalid_argument);
}

TEST_F(PluginsTest, LogLinesOfAPluginNameWhatFailed) {
    PluginContext context(&client, "Plugin");
    // Drops whatever making the context has logged.
    log.Take();
    // Severity 4 logs the message alone, even with data and a stack at hand. 5 adds the exception,
    // and its empty data {} is left out. 6 adds data and stack too, and 7 logs nothing. The client
    // hears all four.
    constexpr const char* cases[][2] = {
        {R"({"Severity": 4, "Message": "a", "Data": "d", "StackTrace": "s"})", "GS Plugin Core - Plugin - a"},
        {R"({"Severity": 5, "Message": "b", "Exception": "e", "Data": "{}"})",
         "GS Plugin Core - Plugin - b\nNative Exception: e"},
        {R"({"Severity": 6, "Message": "c", "Exception": "e", "Data": "d", "StackTrace": "s"})",
         "GS Plugin Core - Plugin - c\nData: d\nNative Exception: e\nStack:\ns"},
        {R"({"Severity": 7, "Message": "f"})", ""},
    };
    for (auto& [json, line] : cases) {
        Tell("OnLogReceived", json);
        EXPECT_EQ(log.Take(), *line ? std::vector<std::string>{line} : std::vector<std::string>());
    }
    EXPECT_EQ(client.heard, "log:a log:b log:c log:f ");
}

TEST_F(PluginsTest, SharingOpensTheSheetOrAMail) {
    auto calls = [] { return std::exchange(engine::Services->Calls, {}); };
    NativeShareWrapper photo{"My park", "Look & see", "http://x", {"a.png"}};
    {
        NativeShare share;
        // Forgets the calls made while the object was set up, so only the sharing itself is
        // compared.
        calls();
        share.Share(photo);
        EXPECT_EQ(calls(), std::vector<std::string>{"Plugin.share My park Look & see http://x"});
        engine::RunFrames(2);
        EXPECT_EQ(log.Take(), std::vector<std::string>{"native share sent"});
    }
    engine::Device->Platform = engine::Platform::Linux;
    NativeShare mail;
    calls();
    mail.Share(photo);
    // Blanks, the ampersand and line breaks have to be escaped, or "Look & see" would end the body
    // at the ampersand. Text and link each end in %0A, and the picture isn't sent.
    EXPECT_EQ(calls(), std::vector<std::string>{
                           "Browser.Open mailto:?subject=My%20park&body=Look%20%26%20see%0Ahttp%3A%2F%2Fx%0A"});
    engine::Device->Platform = engine::Platform::IPhone;
    EXPECT_THROW(NativeShare(), gs::APIError);
}

TEST_F(PluginsTest, TheIdentifierStaysAndIsAskedForOncePerVersion) {
    // Counts the calls to the platform and forgets them.
    auto asked = [] { return int(std::exchange(engine::Services->Calls, {}).size()); };
    std::string id = TavikManager::Get();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(asked(), 1);
    // Same app version, so the id comes from what was stored and the platform isn't asked.
    BeginAnew();
    EXPECT_EQ(TavikManager::Get(), id);
    EXPECT_EQ(asked(), 0);
    BeginAnew();
    // A new version asks the platform once more, but the id stays and only the stored version
    // changes.
    engine::Device->AppVersion = "9";
    EXPECT_EQ(TavikManager::Get(), id);
    EXPECT_EQ(asked(), 1);
    EXPECT_EQ(engine::Preferences->Text("gs.tavik.version"), "9");
    EXPECT_EQ(OzmPlugin::GetBuildVersion(), "9");
}
}

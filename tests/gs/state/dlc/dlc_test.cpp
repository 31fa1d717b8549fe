/*
 * Checks the content service in two ways. ContentTest downloads sets from a test server into a
 * folder and looks at the files, at restarts, damage, priorities and names that lead elsewhere.
 * DLCTest replaces the plugin's adapter and the configuration, to see what would be sent to the
 * plugin and which events its messages become. Both write the events as lines of text through
 * Note(), so order and content are compared together.
 */
#include "engine/platform/platform_classes.h"
#include "gs/config/configurationv2/hardcoded_configuration_v2.h"
#include "gs/data/format.h"
#include "gs/state/dlc/kivo_dlc.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/system/system_test.h"
#include "tests/support/source_dir.h"
#include <fstream>

using namespace gs;
using data::Data;
using dlc::DLCEventArgs;

namespace {

// Notes all events of the service, such as "FileReady crm/lion.svg 0 crm".
void Note(dlc::DLC& service, engine::OwnerRef owner, std::string& events) {
    // Empty fields still leave their spaces, which is why the expected lines have two or more in a
    // row. The handlers keep a reference to the string, so it has to live as long as they can be
    // called.
    auto note = [&](const char* name, engine::Handlers<const DLCEventArgs&>& event) {
        event.Register(owner, [name, &events](const DLCEventArgs& args) {
            events += data::Format("{0} {1} {2} {3} {4} {5}\n", name, args.RelativePath, args.AbsolutePath,
                                   args.ErrorMessage, args.ErrorCode, args.dlcId);
        });
    };
    note("InitError", service.InitError);
    note("ManifestReady", service.ManifestReady);
    note("ManifestError", service.ManifestError);
    note("FileReady", service.FileReady);
    note("FileError", service.FileError);
    note("DLCFinished", service.DLCFinished);
}

class ContentTest : public ConnectedTest {
protected:
    ContentTest() {
        // Each test gets its own copy of the served files, as some tests change them.
        std::filesystem::copy(SourceDir("/backend/downloads"), downloads, std::filesystem::copy_options::recursive);
        std::ifstream file(downloads + "/crm/manifest.json");
        manifest = JSON::Parse<data::Dictionary>(file);
        // The address of the server is known only at run time, so the manifest has to be pointed
        // to it here.
        Data::Set(manifest, "dlc.contentUrl", Url() + "/downloads/crm/");
    }
    void StartSDK() {
        Start();
        Note(Api().DLC(), this, events);
    }
    // Brings the set onto the device and answers the events of that.
    std::string Bring(const data::Dictionary& files) {
        // Without this, the DLCFinished of an earlier call would end the wait at once.
        events.clear();
        Api().DLC().Start("crm", files, DLCPriority::PRIORITY_MEDIUM, true);
        engine::RunUntil([&] { return events.find("DLCFinished") != events.npos; }, 60);
        return Shortened();
    }
    // Without the folder of this test.
    std::string Shortened() {
        std::string text = events;
        // Takes out each occurrence, so the expected paths don't depend on where the test runs.
        for (std::size_t at; (at = text.find(folder)) != text.npos;) text.erase(at, folder.size());
        return text;
    }
    // Asks the service for the path, so a file that lies on the disk but doesn't belong to the set
    // reads as "", just like a missing one.
    std::string Read(const std::string& name) {
        return engine::Files->Read(Api().DLC().ResolvePath(name, true)).value_or("");
    }

    const std::string downloads = folder + "/backend/downloads";
    data::Dictionary manifest;
    std::string events;
};

TEST_F(ContentTest, ASetArrivesAndStays) {
    StartSDK();
    EXPECT_EQ(Api().DLC().ResolvePath("crm/picnic.svg", true), "");
    EXPECT_EQ(Bring(manifest), "ManifestReady crm.json /kept/dlc/crm.json  0 crm\n"
                               "FileReady crm/picnic.svg /kept/dlc/crm/crm/picnic.svg  0 crm\n"
                               "FileReady crm/button.svg /kept/dlc/crm/crm/button.svg  0 crm\n"
                               "DLCFinished    0 crm\n");
    // A slash in front of the name makes no difference.
    EXPECT_EQ(Read("/crm/button.svg"), engine::Files->Read(SourceDir("/backend/downloads/crm/button.svg")));

    world->Command("lose x*");
    StartSDK();
    EXPECT_NE(Read("crm/picnic.svg"), "") << "the server isn't needed";
    EXPECT_EQ(Api().DLC().GetDirectoryListing("crm"), std::vector<std::string>({"button.svg", "picnic.svg"}));
    // Without a manifest the service goes by the one it has kept, and reports the files it already
    // has as ready.
    Bring(nullptr);
    EXPECT_NE(events.find("FileReady crm/button.svg"), events.npos) << events;
    events.clear();
    // The manifest of "crm" comes from the device. A set that was never fetched has none, which is
    // an error with its own code.
    Api().DLC().FetchManifest("crm");
    Api().DLC().FetchManifest("other");
    engine::RunFrames(3);
    EXPECT_EQ(Shortened(), "ManifestReady crm.json /kept/dlc/crm.json  0 crm\n"
                           "ManifestError other.json /kept/dlc/other.json The set has no manifest -5 other\n");
}

TEST_F(ContentTest, OnlyTheFilesOfTheLastManifestAreThere) {
    StartSDK();
    Bring(manifest);
    std::ofstream(downloads + "/new.txt") << "new";
    // From the folder of the set, "../../secret" leads exactly here: up from kept/dlc/crm to kept.
    std::ofstream(folder + "/kept/secret") << "secret";
    auto file = [&](const char* url, const char* name) {
        return Data::Obj("urlname", Url() + "/downloads/" + url, "name", name);
    };
    // The same name with another address is another file.
    auto next = Data::Obj("dlc", Data::Obj("files", Data::Arr(file("new.txt", "crm/button.svg"), file("gone", "gone"),
                                                              file("new.txt", "../../secret"))));
    // A wrong entry costs only its own file: the name that leads out is refused, the missing file
    // fails with its status, and the set still finishes. The button is fetched again because its
    // address has changed, although a file of that name was there.
    EXPECT_EQ(Bring(next), "ManifestReady crm.json /kept/dlc/crm.json  0 crm\n"
                           "FileError ../../secret /kept/dlc/crm/../../secret The name leads out of the folder -4 crm\n"
                           "FileReady crm/button.svg /kept/dlc/crm/crm/button.svg  0 crm\n"
                           "FileError gone /kept/dlc/crm/gone The server answers with status 404 -13 crm\n"
                           "DLCFinished    0 crm\n");
    EXPECT_EQ(Read("crm/button.svg"), "new");
    // The new manifest doesn't name this file any more, so it can't be reached, even though it had
    // arrived before.
    EXPECT_EQ(Read("crm/picnic.svg"), "");
    // Would be "new" if the refused name had been written to after all.
    EXPECT_EQ(engine::Files->Read(folder + "/kept/secret"), "secret");
    EXPECT_EQ(Api().DLC().ResolvePath("../../secret", true), "");

    // The path "crm" held a folder with the button until now. The service has to clear it away to
    // put a file there.
    Bring(Data::Obj("dlc", Data::Obj("files", Data::Arr(file("new.txt", "crm")))));
    EXPECT_EQ(Read("crm"), "new") << "it was a folder";
}

TEST_F(ContentTest, DamagedAndLostFilesAreNoneAndCanBeFetchedAgain) {
    StartSDK();
    // The manifest still has the checksum of the original, so the file arrives whole but is
    // refused.
    std::ofstream(downloads + "/crm/button.svg") << "something else";
    world->Command("half crm/picnic.svg");
    Bring(manifest);
    EXPECT_NE(events.find("The file has another checksum -12 crm"), events.npos) << events;
    EXPECT_NE(events.find(" -112 crm"), events.npos) << events;
    // Neither the refused file nor the one that failed on its way may be handed out.
    EXPECT_EQ(Read("crm/button.svg") + Read("crm/picnic.svg"), "");

    std::filesystem::copy_file(SourceDir("/backend/downloads/crm/button.svg"), downloads + "/crm/button.svg",
                               std::filesystem::copy_options::overwrite_existing);
    world->Command("silent crm/picnic.svg");
    Bring(manifest);
    EXPECT_NE(events.find("The server doesn't answer any more -112 crm"), events.npos) << events;
    // Another start is enough to fetch what failed before. The search for "Error" covers
    // InitError, ManifestError and FileError alike.
    Bring(manifest);
    EXPECT_EQ(events.find("Error"), events.npos) << events;
}

TEST_F(ContentTest, WhatIsUrgentComesFirst) {
    StartSDK();
    auto& content = Api().DLC();
    std::string order;
    content.FileReady.Register(this,
                               [&](const DLCEventArgs& file) { order += file.dlcId + ":" + file.RelativePath + " "; });
    bool isOver = false;
    // Each finished set overwrites the flag, so this relies on "late" being the last to finish, as
    // its low priority makes it.
    content.DLCFinished.Register(this, [&](const DLCEventArgs& set) { isOver = set.dlcId == "late"; });
    content.Start("first", manifest, DLCPriority::PRIORITY_MEDIUM, false);
    content.Start("late", manifest, DLCPriority::PRIORITY_LOW, false);
    // Raises a single file above the rest of its set. The picnic of "first" is already under way
    // and isn't interrupted; then come the high button, the medium one and the low picnic.
    content.SetFileDownloadPriority("crm/button.svg", DLCPriority::PRIORITY_HIGH, "late");
    // A second start of a running set gives only an InitError with -2 and leaves the order as it
    // is.
    content.Start("first", manifest, DLCPriority::PRIORITY_MEDIUM, false);
    ASSERT_TRUE(engine::RunUntil([&] { return isOver; }, 60));
    EXPECT_EQ(order, "first:crm/picnic.svg late:crm/button.svg first:crm/button.svg late:crm/picnic.svg ");
    EXPECT_NE(events.find("InitError   The set is under way already -2 first"), events.npos) << events;
}

// Stands where the plugin's adapter does, and shows what would be sent.
class SilentAdapter : public dlc::NullDLCAdapter {
public:
    // Only notes the call and never answers, so the events in DLCTest don't come from a download.
    void Start(const std::string& id, const std::string& json, int priority, bool force) override {
        started += data::Format("{0} {1} {2} {3}\n", id, json, priority, force);
    }
    std::string started;
};

// A configuration whose server gives a certain answer.
class Settings : public configurationv2::HardcodedConfigurationV2 {
public:
    using HardcodedConfigurationV2::HardcodedConfigurationV2;
    // Answers within the call, so a test sees the result of Start() without running frames. The
    // default answer lets the start go ahead.
    void Poll(PollCallback callback, int) override { callback(answer); }
    configurationv2::ConfigResult answer;
};

class DLCTest : public SystemTest {
protected:
    DLCTest() {
        StartSystem();
        service = std::make_unique<dlc::KivoDLC>(*sys, *env, settings, plugin);
        service->Init();
        Note(*service, engine::Nobody, events);
    }
    std::string Events() { return std::exchange(events, {}); }

    // Settings and plugin are declared before the service that is built on them, so they are
    // destroyed after it.
    Settings settings{nullptr};
    SilentAdapter plugin;
    std::unique_ptr<dlc::KivoDLC> service;
    std::string events;
};

TEST_F(DLCTest, ThePluginIsToldWhatTheConfigurationSays) {
    auto manifest = Data::Obj("files", 1);
    auto started = [&](const char* id, const data::Dictionary& given) {
        service->Start(id, given, 3, true);
        return std::exchange(plugin.started, {});
    };
    // An empty id becomes "default". With neither configuration nor manifest the JSON is empty,
    // which leaves two spaces.
    EXPECT_EQ(started("", nullptr), "default  3 True\n");
    EXPECT_EQ(started("crm", manifest), "crm {\"manifest\":{\"files\":1}} 3 True\n");
    auto blocks = Data::Obj("crm", Data::Obj("wifi", true), "fixed", Data::Obj("manifest", 7));
    settings.SetGsRoot(Data::Obj("dlc", blocks));
    // Twice, because the manifest is added to what the configuration says for the set. If it were
    // added to the configuration itself, it would still be there for the start without a manifest
    // below.
    for (int time = 0; time < 2; time++)
        EXPECT_EQ(started("crm", manifest), "crm {\"wifi\":true,\"manifest\":{\"files\":1}} 3 True\n");
    EXPECT_EQ(started("crm", nullptr), "crm {\"wifi\":true} 3 True\n") << "the configuration is as it was";
    // A manifest in the configuration wins over the one that is given.
    EXPECT_EQ(started("fixed", manifest), "fixed {\"manifest\":7} 3 True\n");

    // If the configuration can't be had, the plugin isn't started at all. A timeout has its own
    // code, -113, and the other failure gives -112.
    settings.answer = {configurationv2::ConfigResult::Code::RedeemTimeout};
    EXPECT_EQ(started("crm", nullptr), "");
    EXPECT_EQ(Events(), "InitError   Connection error: request timeout (client timeout set to 5000ms) -113 crm\n");
    settings.answer = {.Result = configurationv2::ConfigResult::Code::RedeemError, .Message = "closed"};
    started("", nullptr);
    EXPECT_EQ(Events(), "InitError   Connection error: closed -112 default\n");
}

TEST_F(DLCTest, MessagesOfThePluginBecomeEvents) {
    // The event comes first and the set last, with the error code just before it. What remains
    // between is the message, which may have commas itself: "1,2,3,-1,crm" gives the message
    // "1,2,3" and the code -1. A code that is no number, such as "what", becomes 0. Unknown and
    // empty messages cause no event.
    struct Case {
        const char *operation, *text, *event;
    } cases[] = {
        {"onDLCEventReceived", "event_dlc_finished,crm", "DLCFinished    0 crm\n"},
        {"onDLCEventReceived", "event_dlc_manifest_ready,crm", "ManifestReady    0 crm\n"},
        {"onDLCFileEventReceived", "event_dlc_file_ready,a,/b/a,crm", "FileReady a /b/a  0 crm\n"},
        {"onDLCErrorEventReceived", "event_dlc_init_error,full,what,crm", "InitError   full 0 crm\n"},
        {"onDLCErrorEventReceived", "event_dlc_init_error,oh, no,-8,crm", "InitError   oh, no -8 crm\n"},
        {"onDLCErrorEventReceived", "event_dlc_init_error,crm", "InitError    0 crm\n"},
        {"onDLCFileErrorEventReceived", "event_dlc_file_error,a,/b/a,wrong,-12,crm",
         "FileError a /b/a wrong -12 crm\n"},
        {"onDLCFileErrorEventReceived", "event_dlc_file_error,a,/b/a,1,2,3,-1,crm", "FileError a /b/a 1,2,3 -1 crm\n"},
        {"onDLCEventReceived", "event_dlc_other,crm", ""},
        {"onDLCEventReceived", "", ""},
    };
    for (auto& [operation, text, event] : cases) {
        // Takes the way of a real message, which finds its receiver by name. The frames give it
        // time to arrive before the events are read.
        engine::TellObject("gsKivoDLC", operation, text);
        engine::RunFrames(2);
        EXPECT_EQ(Events(), event) << text;
    }
}
}

/*
 * Tests KivoSystemServices, which hands engine happenings such as frames, pauses, links and
 * quitting on to the SDK. The fixture starts the services, and callbacks append short notes to one
 * string, which Told returns and empties after running frames. Timers are expected to pass through
 * a queue that is served once a frame, so the frame number in a note shows when its timer was
 * taken up. Several tests also check that a listener that fails, or that ends the services,
 * disturbs nothing else.
 */
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "gs/core/events.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/core/system/system_test.h"
#include <thread>

using namespace gs;
using data::Data;
using engine::Nobody;

namespace {

class SystemServicesTest : public SystemTest {
protected:
    // The member begin is set before this body runs, so frames are counted from before the
    // services start.
    SystemServicesTest() { StartSystem(); }
    // Posts a timer that notes its name and the frame in which it was called.
    void Post(int milliseconds, char name) {
        sys->DelayedExecution(Nobody, milliseconds,
                              [this, name] { told += name + std::to_string(engine::Time->Frame() - begin) + " "; });
    }
    // Returns the notes of these frames and of anything noted since the last call, and leaves the
    // string empty for the next check.
    std::string Told(int frames) {
        engine::RunFrames(frames);
        return std::exchange(told, {});
    }
    const std::int64_t begin = engine::Time->Frame();
    std::string told;
};

TEST_F(SystemServicesTest, TakesUpOneTimerAFrame) {
    Post(0, 'a');
    Post(0, 'b');
    Post(-5, 'c');
    Post(100, 'd');
    sys->DelayedExecution(Nobody, 0, [this] { told += "cancelled "; })();
    Post(0, 'e');
    EXPECT_EQ(told, "");
    // One timer is taken up in each frame: a, b and c in 1 to 3, d in 4, the cancelled one in 5
    // and e in 6. The delay runs from there, so e is called in 7 and d, with its 100 ms, in 10. A
    // negative delay acts like 0.
    EXPECT_EQ(Told(20), "a2 b3 c4 e7 d10 ") << "each a frame after it was taken up; a cancelled one has its turn, too";
}

TEST_F(SystemServicesTest, TimersStandStillWithGameTime) {
    engine::Time->SetTimeScale(0);
    for (int delay : {0, -1, 1}) Post(delay, 'a');
    EXPECT_EQ(Told(10), "");
    engine::Time->SetTimeScale(1);
    // While time stood still the queue was served all the same, so all three are ready and are
    // called together in frame 11. Not even a delay of 0 runs out with game time stopped.
    EXPECT_EQ(Told(1), "a11 a11 a11 ");
}

TEST_F(SystemServicesTest, TimersOfOtherThreadsRunOnTheMainOne) {
    // The thread is joined before any frame runs, so it only posts and cancels. The callbacks then
    // run on the main thread, which is why the string needs no lock.
    std::thread([this] {
        EXPECT_FALSE(sys->IsMainThread());
        auto cancel = sys->DelayedExecution(Nobody, 1, [this] { told += "cancelled "; });
        sys->DelayedExecution(Nobody, 1, [this] { told += sys->IsMainThread() ? "main" : "other"; });
        cancel();
    }).join();
    EXPECT_EQ(Told(10), "main");
}

TEST_F(SystemServicesTest, AFailingTimerOrOneWithoutOwnerStopsNoOther) {
    LogLines log;
    {
        // The owner ends with this block, before its timer is due. The timer is dropped without a
        // word in the log.
        engine::Owner owner;
        sys->DelayedExecution(owner, 1, [this] { told += "owned "; });
    }
    sys->DelayedExecution(Nobody, 1, [] { throw IOError("broken"); });
    Post(1, 'a');
    // The owned timer takes frame 1, the failing one is taken up in 2, and a in 3, so a is called
    // in 4. The single log line is for the exception.
    EXPECT_EQ(Told(10), "a4 ");
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST_F(SystemServicesTest, TellsOfTheAppsLifeOnceStarted) {
    // The failing listener is registered first, so the one after it is heard only if the exception
    // is caught for each listener by itself.
    sys->OnBackground.Register(Nobody, [] { throw IOError("broken"); });
    sys->OnBackground.Register(Nobody, [this] { told += "background "; });
    sys->OnForeground.Register(Nobody, [this] { told += "foreground "; });
    sys->OnUpdate.Register(Nobody, [this] { told += "update "; });
    sys->OnQuit.Register(Nobody, [] { throw IOError("broken"); });
    sys->OnQuit.Register(Nobody, [this] { told += "quit "; });
    auto live = [this] {
        engine::App->SetPaused(true);
        engine::App->SetPaused(false);
        return Told(1);
    };
    LogLines log;
    // Until OnStartup is called, neither pausing nor frames are told to anyone, although the
    // listeners are already registered.
    EXPECT_EQ(live(), "");
    sys->OnStartup();
    EXPECT_EQ(live(), "background foreground update ") << "one that fails keeps no other from hearing";
    engine::ShutDown([] { engine::TellComponents([](engine::Component& component) { component.OnQuit(); }, "quit"); });
    EXPECT_EQ(told, "quit ");
}

TEST_F(SystemServicesTest, HandsEveryDeeplinkToEveryoneOnce) {
    LogLines log;
    // A link arrives as a message to an engine object found by its name, so the name and the
    // message "DeeplinkCalled" have to stay as they are.
    auto open = [](const char* link) { engine::FindObject("gsKivoSystemServices")->Send("DeeplinkCalled", link); };
    auto hear = [this](const std::string& link) {
        told += link + " ";
        if (link == "a") throw IOError("broken");
    };
    open("a");
    open("b");
    // Links that came before anyone listened are kept and handed over on registration. The
    // exception on "a" must not cost the listener "b".
    sys->OnDeeplink.Register(Nobody, hear);
    EXPECT_EQ(std::exchange(told, {}), "a b ") << "also what follows one that it fails on";
    sys->OnStartup();
    // This link was handed over before, so it isn't told again, and only "c" is new.
    open("a");
    open("c");
    EXPECT_EQ(std::exchange(told, {}), "c ");
    sys->OnDeeplink.Register(Nobody, hear);
    // A further listener gets all the links so far, each once. As the same function is now
    // registered twice, "d" is noted twice.
    EXPECT_EQ(std::exchange(told, {}), "a b c ");
    open("d");
    EXPECT_EQ(told, "d d ");
}

TEST_F(SystemServicesTest, KeepsTheGameLocale) {
    sys->OnChangeGameLocale.Register(Nobody, [this] { told += sys->DeviceInfo().GameLocale(); });
    EXPECT_EQ(sys->DeviceInfo().GameLocale(), "en");
    sys->SetGameLocale("fr");
    // The locale is changed here without an event, because the services haven't been started up
    // yet.
    EXPECT_EQ(told, "");
    sys->OnStartup();
    sys->SetGameLocale("de");
    EXPECT_EQ(told, "de");
    // A new instance takes the stored "de" over the "en" of its descriptor.
    StartSystem();
    EXPECT_EQ(sys->DeviceInfo().GameLocale(), "de");
}

TEST_F(SystemServicesTest, PassesOnWhatTheGameTells) {
    // This one is lost, since nobody listens yet: events are not kept as links are. The empty
    // handler below must be accepted without being called later.
    sys->NotifyEvent(GSEvent::MAP_READY);
    sys->registerGSEventHandler(GSEvent::MAP_READY, Nobody, nullptr);
    sys->registerGSEventHandler(GSEvent::MAP_READY, Nobody,
                                [this](const system::GSEventArgs& event) { told += event.Id; });
    sys->NotifyEvent(GSEvent::PLAY_SCREEN);
    sys->NotifyEvent(GSEvent::MAP_READY);
    EXPECT_EQ(told, "mapReady");
}

TEST_F(SystemServicesTest, TellsEveryFixedStep) {
    float passed = 0;
    sys->OnFixedUpdateDelegate.Register(
        Nobody, [&](const system::FixedUpdateEventArgs& step) { passed += step.FixedDeltaTime; });
    engine::RunSeconds(1);
    // The lengths of the steps are added up, with a tolerance because a second need not end
    // exactly on a step.
    EXPECT_NEAR(passed, 1, 0.021);
}

TEST_F(SystemServicesTest, HasChanceOfItsOwn) {
    // Seeding twice with 1 makes the same draw come up again. If randomString used the engine's
    // generator in between, the last draw would differ.
    engine::Random->Seed(1);
    int games = engine::Random->Range(0, 1 << 30);
    engine::Random->Seed(1);
    std::string first = sys->randomString(16);
    std::string second = sys->randomString(16);
    EXPECT_EQ(first.size(), 16u);
    EXPECT_EQ(first.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"),
              std::string::npos);
    EXPECT_NE(first, second);
    EXPECT_EQ(sys->randomString(-1), "");
    EXPECT_EQ(engine::Random->Range(0, 1 << 30), games) << "the game's draws are left alone";
    StartSystem();
    EXPECT_NE(sys->randomString(16), first) << "seeded from the system";
}

TEST_F(SystemServicesTest, LeavesNothingBehind) {
    // This one is taken up in the next frame.
    Post(1, 'a');
    // This one still waits in the queue.
    Post(1, 'b');
    engine::RunFrames(1);
    // Disposes without destroying, so the object can still be called. Timers that were taken up,
    // timers in the queue and timers posted afterwards are all dropped.
    sys->Dispose();
    EXPECT_FALSE(engine::FindObject("gsKivoSystemServices"));
    EXPECT_FALSE(engine::FindObject("gsFixedUpdateDispatcher"));
    Post(1, 'c');
    EXPECT_EQ(Told(10), "");
}

TEST_F(SystemServicesTest, MayEndWithinAnyCallback) {
    // Notes "again" if it is called once the services are gone, so the exact "ends " below proves
    // that nothing is called after the end.
    auto end = [this] {
        told += sys ? "ends " : "again ";
        EndSystem();
    };
    sys->DelayedExecution(Nobody, 1, end);
    Post(1, 'a');
    EXPECT_EQ(Told(5), "ends ");
    StartSystem();
    sys->OnStartup();
    sys->OnUpdate.Register(Nobody, end);
    Post(1, 'b');
    EXPECT_EQ(Told(5), "ends ");
    StartSystem();
    sys->registerGSEventHandler(GSEvent::MAP_READY, Nobody, [end](const system::GSEventArgs&) { end(); });
    sys->NotifyEvent(GSEvent::MAP_READY);
    EXPECT_EQ(Told(5), "ends ");
    StartSystem();
    for (const char* link : {"a", "b"}) engine::FindObject("gsKivoSystemServices")->Send("DeeplinkCalled", link);
    // Registering delivers the first waiting link at once, and that ends the services inside
    // Register. The second link must then be held back.
    sys->OnDeeplink.Register(Nobody, [end](const std::string&) { end(); });
    EXPECT_EQ(Told(5), "ends ");
}

TEST_F(SystemServicesTest, NeedsThreeValuesOfTheDescriptor) {
    for (std::string missing : {"appVersion", "locale", "store"}) {
        // Each round needs a descriptor of its own, as Remove changes the dictionary.
        auto startupInfo = Info();
        startupInfo.Remove(missing);
        EXPECT_EQ(ErrorOf([&] { StartSystem(startupInfo); }), "Missing required identifier " + missing);
    }
}

TEST_F(SystemServicesTest, AnIdentifiedInstanceHasItsOwnNamesAndFolder) {
    // The identifier "x" marks the engine object, the data folder, the device id and each log
    // line, which keeps several instances in one app apart.
    StartSystem(Data::Obj("appVersion", "1.2", "locale", "en", "store", "android", "identifier", "x",
                          "deviceIdentifier", "abc"));
    EXPECT_TRUE(engine::FindObject("gsKivoSystemServices-x"));
    EXPECT_EQ(sys->PersistentDataPath(), folder + "/kept/x");
    EXPECT_EQ(sys->DeviceInfo().DeviceIdentifier(), "abc-x");
    LogLines log;
    sys->LogInfo("hi");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"****** x ******: hi"});
}
}

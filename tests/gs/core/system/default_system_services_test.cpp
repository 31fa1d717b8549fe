/*
 * Tests the system services in three settings: used directly with an environment, inside a whole
 * SDK instance that has no network, and in the null form with its fixed answers. The fixture
 * switches the engine's clock to stepped mode, and the tests then move time on by running frames,
 * so that delays can be checked against exact steps.
 */
#include "engine/base/clock.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/core/system/default_system_services.h"
#include "gs/core/system/null_system_services.h"
#include "tests/gs/core/system/system_test.h"

using namespace gs;
using data::Data;

namespace {

class DefaultServicesTest : public SystemTest {
protected:
    DefaultServicesTest() { engine::Time->SetStepped(true); }
};

TEST_F(DefaultServicesTest, TimersRunByTheRealTime) {
    env.emplace();
    env->Init(Data::Obj("deviceIdentifier", "d1", "appVersion", "1.2"));
    system::DefaultSystemServices services(*env, adapter);
    std::string called;
    // A delay of 0 acts like one of 100 ms here: the timer is still waiting after 60 ms, when the
    // one of 50 ms has run, and is called by 160 ms.
    services.DelayedExecution(engine::Nobody, 0, [&] { called += "100 "; });
    services.DelayedExecution(engine::Nobody, 50, [&] { called += "50 "; });
    auto cancel = services.DelayedExecution(engine::Nobody, 70, [&] { called += "70 "; });
    // Game time stands still from here on, so timers that are called all the same must go by real
    // time.
    engine::Time->SetTimeScale(0);
    engine::RunFrame(0.06f);
    EXPECT_EQ(called, "50 ");
    // Cancelled at 60 ms, 10 ms before it is due. The next frame passes 70 ms without calling it.
    cancel();
    engine::RunFrame(0.1f);
    EXPECT_EQ(called, "50 100 ");
    EXPECT_GE(services.RuntimeInMilliseconds(), 150);

    // The listener reads the locale back from the device info, so the new one must be stored
    // before the event is raised.
    services.OnChangeGameLocale.Register(engine::Nobody, [&] { called = services.DeviceInfo().GameLocale(); });
    services.SetGameLocale("fr");
    EXPECT_EQ(called, "fr");
    EXPECT_EQ(services.DeviceInfo().DeviceIdentifier() + services.AppVersion(), "d11.2");
}

TEST_F(DefaultServicesTest, AnInstanceRunsWithoutAnAppAndWithoutANetwork) {
    // Each pair names a service and the class that is to provide it in this instance.
    auto own = Data::Obj("gs.system.SystemServices", "gs.system.DefaultSystemServices", "gs.net.Network",
                         "gs.net.OfflineNetwork", "gs.configurationv2.ConfigurationV2",
                         "gs.configurationv2.NullConfigurationV2");
    bool started = false;
    GS::Init(Data::Obj("gameId", "garden", "version", 2, "platform", "desktop", "http",
                       Data::Obj("url", "http://localhost/gs/"), "di", own),
             engine::Nobody, [&] { started = true; });
    ASSERT_TRUE(engine::RunUntil([&] { return started; }, 5));
    data::Dictionary answer;
    GS::Api().AsyncOp("GiveCoins", nullptr, engine::Nobody, [&](const data::Dictionary& given) { answer = given; });
    // An unassigned dictionary converts to false, so this waits for the callback. Without a
    // network the operation still gets an answer, one with "_error".
    ASSERT_TRUE(engine::RunUntil([&] { return bool(answer); }, 60));
    EXPECT_TRUE(answer.Has("_error"));
    Data::Set(GS::Api().State(), "coins", 5);
    GS::Api().Update();
    engine::RunSeconds(8);
    // After the failed operation the changed state must still reach the disk.
    EXPECT_GT(engine::Files->Size(folder + "/temporary/gs.state.LocalState.mb"), 0) << "it still runs";
    GS::Reset();
}

TEST_F(DefaultServicesTest, TheNullFormAnswersNothing) {
    system::NullSystemServices services;
    // Even the null form must return a cancel function that can be called.
    services.DelayedExecution(engine::Nobody, 0, [] { FAIL(); })();
    services.DelayedExecution(engine::Nobody, 0, [] { FAIL(); });
    engine::RunSeconds(1);
    // The 0 for randomInt lies outside the range asked for, 5 to 9.
    EXPECT_EQ(services.RuntimeInMilliseconds() + services.EpochMilliseconds() + services.randomInt(5, 9), 0);
    EXPECT_EQ(services.randomString(16), "abc");
    EXPECT_EQ(services.DeviceInfo().ScreenWidth(), -1);
}
}

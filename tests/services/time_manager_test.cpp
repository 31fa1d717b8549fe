/*
 * Checks what depends on time: the tick of about a second, the report of a wrong clock, the slower
 * drawing of an idle phone, timers that are saved, and the short Timeout. The fixture counts ticks
 * and collects the network and clock events as words. Some tests let frames pass while the timer
 * test sets the wall clock itself, so hours or days would cost nothing.
 */
#include "app/game/idle_watcher.h"
#include "app/game/world_timers.h"
#include "app/player/player_timers.h"
#include "core/events/global_event.h"
#include "engine/platform/device.h"
#include "engine/render/screen.h"
#include "services/input_controller.h"
#include "services/time_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"

namespace {

using Lines = std::vector<std::string>;

class TimeManagerTest : public PlayerTest {
protected:
    TimeManagerTest() {
        ServiceManager::TimeManager();
        GlobalEvent->Tick.Register(&listener, [this] { ticks++; });
        GlobalEvent->NetworkConnectionChanged.Register(
            &listener, [this](bool connected) { heard.push_back(connected ? "online" : "offline"); });
        GlobalEvent->ClockSyncChanged.Register(&listener,
                                               [this](bool synced) { heard.push_back(synced ? "right" : "wrong"); });
    }
    // Each frame is a little longer than a second, so each brings one tick.
    void Tick(int count) {
        for (int i = 0; i < count; i++) engine::RunFrame(1.01f);
    }
    Lines Heard() { return std::exchange(heard, {}); }
    engine::Owner listener;
    int ticks = 0;
    Lines heard;
};

TEST_F(TimeManagerTest, ItTicksAboutOnceASecondAndMakesUpForNothing) {
    engine::RunFrame(2.5f);
    EXPECT_EQ(ticks, 1);
    engine::RunSeconds(0.9f);
    EXPECT_EQ(ticks, 1);
    engine::RunSeconds(10);
    EXPECT_EQ(ticks, 11);
}

TEST_F(TimeManagerTest, AWrongClockIsReportedAfterAWhile) {
    Tick(1);
    // The wall clock counts milliseconds, the stored timestamp seconds.
    EXPECT_EQ(PlayerState::GetLastValidTimestamp(), engine::Time->WallTime() / 1000);
    client->ClockValid = false;
    EXPECT_FALSE(TimeManager::IsSyncedNow());
    // IsSyncedNow tells of the wrong clock at once, but the event waits: nothing after 20 ticks,
    // one report by 25. The way back takes two ticks at most.
    Tick(20);
    EXPECT_EQ(Heard(), Lines());
    Tick(5);
    EXPECT_EQ(Heard(), Lines{"wrong"});
    client->ClockValid = true;
    Tick(2);
    EXPECT_EQ(Heard(), Lines{"right"});
    // Without a network nobody asks for the clock.
    engine::Device->Reachability = engine::Reachability::None;
    client->ClockValid = false;
    // Thirty ticks would be enough for a report if the network were there. The cached answer stays
    // at the last good one.
    Tick(30);
    EXPECT_EQ(Heard(), Lines{"offline"});
    EXPECT_TRUE(TimeManager::CachedClockCheck());
}

TEST_F(TimeManagerTest, APhoneThatNobodyTouchesDrawsHalfAsOften) {
    auto input = SceneObject::Make("Device")->Add<SSInputController>();
    input->Object().Add<IdleWatcher>();
    // The limit lies between 29 and 31 seconds without a touch.
    engine::RunSeconds(29);
    EXPECT_EQ(engine::Screen->FrameRate(), 60);
    engine::RunSeconds(2);
    EXPECT_EQ(engine::Screen->FrameRate(), 30);
    engine::Input->ReportTouch(0, engine::TouchPhase::Began, {100, 100});
    engine::RunFrames(2);
    EXPECT_EQ(engine::Screen->FrameRate(), 60);
}

TEST_F(TimeManagerTest, AnIdleFrameOfTheServicesAllocatesNothing) {
    for (auto prefab : {"Prefabs/Device", "Prefabs/Audio"}) engine::Instantiate(prefab);
    ServiceManager::AssetManager();
    // What is allocated once at the start has to be over before the count is taken, since a single
    // allocation in the five seconds after it fails the test.
    engine::RunSeconds(3);
    auto before = allocations::Count();
    engine::RunSeconds(5);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(TimeManagerTest, TimersOfTheWorldOutliveTheGame) {
    auto start = engine::Time->WallTime();
    // The uid is kept, not the pointer, because the second timer for the same owner replaces this
    // one and its uid is then no longer found.
    int fountain = WorldTimerManager::CreateTimer("fountain", 10)->uid;
    WorldTimerManager::CreateTimer("hut", 100);
    EXPECT_EQ(WorldTimerManager::CreateTimer("fountain", 10), WorldTimerManager::GetTimerByOwner("fountain"));
    EXPECT_FALSE(WorldTimerManager::GetTimerByUID(fountain));
    struct Case {
        int passed, left;
        double elapsed;
    };
    // Time passed is in milliseconds, time left in whole seconds rounded down: after 300 ms, 9.7
    // seconds become 9. At 15000 ms both values stay at their limits of 0 and 10.
    for (auto& [passed, left, elapsed] : {Case{0, 10, 0}, {300, 9, 0.3}, {10000, 0, 10}, {15000, 0, 10}}) {
        engine::Time->SetWallTime(start + passed);
        auto* timer = WorldTimerManager::GetTimerByOwner("fountain");
        EXPECT_EQ(timer->TimeLeft(), left);
        EXPECT_EQ(timer->SecondsElapsed(), elapsed);
        EXPECT_EQ(timer->IsFinished(), left == 0);
    }
    // Empties the memory only, so what LoadTimers brings back must have been saved when the timers
    // were created. The replaced fountain timer is not among the two.
    WorldTimerManager::Timers() = {};
    WorldTimerManager::LoadTimers();
    ASSERT_EQ(WorldTimerManager::Timers().basicTimers.size(), 2u);
    // The new length counts and not the old 100: 50 seconds less the 20 already elapsed leave 30.
    EXPECT_EQ(WorldTimerManager::ContinueTimer("hut", 50, 20)->TimeLeft(), 30);
    WorldTimerManager::RemoveTimerAndSave("fountain");
    WorldTimerManager::LoadTimers();
    EXPECT_TRUE(WorldTimerManager::GetTimerByOwner("hut") && !WorldTimerManager::GetTimerByOwner("fountain"));
    // There must be a timer to continue; none is created for an owner without one.
    EXPECT_FALSE(WorldTimerManager::ContinueTimer("fountain", 10, 0));
}

TEST_F(TimeManagerTest, ATimeoutIsOverBeforeItBeginsAndAfterItsTime) {
    Timeout timeout;
    EXPECT_TRUE(timeout.IsComplete());
    timeout.Begin(2);
    engine::RunSeconds(1);
    EXPECT_FALSE(timeout.IsComplete());
    engine::RunSeconds(1.1f);
    EXPECT_TRUE(timeout.IsComplete());
    timeout.Begin(2);
    // Ends the wait early, with no time passing.
    timeout.Complete();
    EXPECT_TRUE(timeout.IsComplete());
}
}

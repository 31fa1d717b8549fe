/*
 * Checks that metrics are recorded per frame and handed out as a bounded history. Frame moves a
 * stepped clock and fires OnUpdate, which makes the service begin a new record; gauges and
 * counters then go into the latest one. Summary empties the history, so asking twice gives
 * different results.
 */
#include "engine/base/clock.h"
#include "engine/platform/device.h"
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/metrics/default_metrics_service.h"
#include "gs/data/json.h"
#include "tests/gs/core/system/system_test.h"
#include "tests/support/allocations.h"

using namespace gs;
using data::Data;

namespace {

class MetricsTest : public SystemTest {
protected:
    MetricsTest() {
        engine::Time->SetStepped(true);
        engine::Time->SetWallTime(now);
        engine::Device->SetMemoryInUse(123'456'789);
        auto info = Info();
        // Small enough for a few frames to push out the oldest ones.
        Data::Set(info, "metrics.maxHistorySize", 3);
        StartSystem(info);
        sys->OnStartup();
        timeout = std::make_unique<companion::DefaultCompanionTimeoutService>(*env, *sys);
        metrics = std::make_unique<metrics::DefaultMetricsService>(*sys, *env, *timeout);
    }
    void Frame(int milliseconds) {
        now += milliseconds;
        engine::Time->SetWallTime(now);
        sys->OnUpdate.Invoke();
    }
    std::string Summary() { return data::JSON::Stringify(metrics->Summary()); }

    std::int64_t now = 1'700'000'000'000;
    std::unique_ptr<companion::CompanionTimeoutService> timeout;
    std::unique_ptr<metrics::DefaultMetricsService> metrics;
};

TEST_F(MetricsTest, RecordsTheLastFrames) {
    Frame(10);
    metrics->Gauge("animals", 1);
    EXPECT_EQ(Summary(), "[]") << "it isn't started";
    metrics->Start();
    // A second Start changes nothing: no frame is recorded twice.
    metrics->Start();
    for (int frame = 1; frame < 5; frame++) Frame(10);
    // Gauges keep the value set and counters add up, here 1.5 + 2 = 3.5. Both belong to frame 4,
    // the latest so far.
    metrics->Gauge("animals", 7);
    metrics->Counter("drawn", 1.5f);
    metrics->Counter("drawn", 2);
    Frame(0);
    auto summary = metrics->Summary();
    // Five frames ran and three are kept, so index 1 is frame 4. Memory is in millions of bytes,
    // rounded to two places.
    EXPECT_EQ(data::JSON::Stringify(summary[1]),
              R"({"frame":4,"memory":123.46,"frameTime":10.0,"fps":100.0,"animals":7,"drawn":3.5})");
    // The last frame took no time at all.
    EXPECT_EQ(Data::Get<double>(summary[2], "fps"), std::numeric_limits<double>::infinity());
    EXPECT_EQ(summary.Count(), 3u);
    EXPECT_EQ(Summary(), "[]");
    // What was handed out stays, and what is used again begins anew.
    for (int frame = 0; frame < 3; frame++) Frame(20);
    EXPECT_EQ(Data::Get<int>(summary[1], "animals"), 7);
    EXPECT_EQ(Summary().find("animals"), std::string::npos);
}

TEST_F(MetricsTest, RestsInTheBackgroundAndWithoutACompanion) {
    // Coming to the foreground starts the recording, without a call to Start.
    sys->OnForeground.Invoke();
    Frame(10);
    sys->OnBackground.Invoke();
    Frame(10);
    EXPECT_EQ(metrics->Summary().Count(), 1u);
    sys->OnForeground.Invoke();
    Frame(10);
    // The timeout also discards the frame recorded just before.
    timeout->OnTimeout.Invoke();
    EXPECT_FALSE(metrics->Running());
    EXPECT_EQ(Summary(), "[]");
}

TEST_F(MetricsTest, TimesWhatHasANameOfItsOwn) {
    metrics->StartBenchmark("load");
    Frame(70);
    EXPECT_EQ(metrics->EndBenchmark("load"), 70);
    // Ending a benchmark removes it, and an unknown name gives -1.
    EXPECT_EQ(metrics->EndBenchmark("load"), -1);
}

TEST_F(MetricsTest, AFrameAllocatesNothing) {
    metrics->Start();
    const std::string names[] = {"the number of all animals", "pieces on the board", "c"};
    auto run = [&] {
        Frame(16);
        for (auto& name : names) metrics->Gauge(name, 5);
    };
    // Fills the history of three and goes one frame beyond, so that the counted frames can reuse
    // what is there. The longer names would allocate if they were copied into new strings.
    for (int frame = 0; frame < 4; frame++) run();
    std::int64_t before = allocations::Count();
    for (int frame = 0; frame < 10'000; frame++) run();
    EXPECT_EQ(allocations::Count() - before, 0);
}
}

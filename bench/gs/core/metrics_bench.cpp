/*
 * Counts the allocations and the time of a frame that records three gauges in the metrics service.
 * The services are built and started first, then frames run until the history has its maximum
 * length, and only then does counting begin.
 */
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/environment/default_environment.h"
#include "gs/core/metrics/default_metrics_service.h"
#include "gs/core/system/null_system_services.h"
#include "gs/data/data.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

using namespace gs;

namespace {

// A frame with three gauges, once as many are kept as there is room for.
void MetricsFrame(benchmark::State& state) {
    environment::DefaultEnvironment env;
    system::NullSystemServices sys;
    env.Init(data::Data::Obj());
    companion::DefaultCompanionTimeoutService timeout(env, sys);
    metrics::DefaultMetricsService metrics(sys, env, timeout);
    metrics.Start();
    const std::string names[] = {"animals in the world", "pieces on the board", "draw calls"};
    auto frame = [&] {
        sys.OnUpdate.Invoke();
        for (auto& name : names) metrics.Gauge(name, 5);
    };
    // While the history still grows, a frame may allocate for it. Filling it first leaves the
    // steady state to be measured.
    for (int i = 0; i < metrics::DefaultMetricsService::DEFAULT_MAX_HISTORY_SIZE; i++) frame();
    std::int64_t before = allocations::Count();
    for (auto _ : state) frame();
    // This is the total of all iterations, not a mean: with 10,000 iterations, one allocation in
    // each frame would show as 10,000.
    state.counters["allocations"] = double(allocations::Count() - before);
}
BENCHMARK(MetricsFrame)->Iterations(10'000);
}

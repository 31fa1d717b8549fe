#pragma once
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <chrono>

// The first run is not counted: buffers that are kept find their size in it. Nor is the time to free what a run gives.
template <class Run> void Measure(benchmark::State& state, Run run) {
    benchmark::DoNotOptimize(run());
    std::int64_t before = allocations::Count();
    for (auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        auto result = run();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        benchmark::DoNotOptimize(result);
    }
    state.counters["allocations"] =
        benchmark::Counter(double(allocations::Count() - before), benchmark::Counter::kAvgIterations);
}

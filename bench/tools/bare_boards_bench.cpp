/*
 * Measures how long the integration tests of the scene "Tests" take from Begin to Done. Their
 * names are gathered once, outside the timed loop, by making an instance of each such type and
 * asking for its scene. Every iteration then runs the whole list again. The engine is reset before
 * and after, so that other benchmarks in the process start afresh.
 */
#include "engine/base/log.h"
#include "engine/scene/frame.h"
#include "engine/testing/test_run.h"
#include <benchmark/benchmark.h>

// All tests on boards without views, 617 cases.
static void PlayBareBoards(benchmark::State& state) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    std::vector<std::string> names;
    for (auto* type : engine::Type::All()) {
        std::unique_ptr<engine::IntegrationTest> test(
            type->Is(typeid(engine::IntegrationTest)) ? type->MakeAs<engine::IntegrationTest>() : nullptr);
        // These two look at what ships.
        bool looksAtContent = type->Name() == "LocalizationTest" || type->Name() == "LevelFilterTest";
        if (test && test->Scene() == "Tests" && !looksAtContent) names.emplace_back(type->Name());
    }
    for (auto _ : state) {
        engine::Testing->Begin(names);
        engine::RunUntil([] { return engine::Testing->Done(); }, 1000);
    }
    engine::ResetEngine();
}
BENCHMARK(PlayBareBoards)->Unit(benchmark::kMillisecond);

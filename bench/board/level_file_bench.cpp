/*
 * Compares parsing a level's JSON with building the whole level from it, in time and allocations.
 * Both go through one function that differs only in the reader it is given.
 */
#include "board/level/level_definition.h"
#include "board/model/game_resource_manager.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/platform/files.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>

namespace {

// The level with every key: its text alone, and all that is made of it.
void Measure(benchmark::State& state, auto read) {
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    engine::Log->SetOutput(false);
    GameResourceManager::Load();
    // Read once before the loop, so that the file access isn't measured.
    auto text = *engine::Files->Read(SourceDir("/tests/board/levels/every_key.json"));
    auto before = allocations::Count();
    // The result dies within the iteration, so freeing it counts too.
    for (auto _ : state) benchmark::DoNotOptimize(read(text));
    state.counters["allocations"] =
        benchmark::Counter(double(allocations::Count() - before), benchmark::Counter::kAvgIterations);
}
void ParseTheText(benchmark::State& state) {
    Measure(state, [](auto& text) { return engine::Json::Parse(text, "a level"); });
}
void ReadTheLevel(benchmark::State& state) {
    Measure(state, [](auto& text) { return LevelDefinition::FromJson(text); });
}
BENCHMARK(ParseTheText);
BENCHMARK(ReadTheLevel);
}

/*
 * Measures the making of a piece by name, to show whether it gets slower with more prototypes. A
 * file with as many prototypes as asked for is written to a temporary folder, loaded, and removed
 * before the measuring.
 */
#include "board/model/game_resource_manager.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

namespace {

// A piece by its name, among few prototypes and among many.
void MakeAPiece(benchmark::State& state) {
    engine::ResetEngine();
    auto folder = std::filesystem::temp_directory_path() / "prototypes_bench";
    std::filesystem::create_directories(folder / "Blocks");
    std::ofstream file(folder / "Blocks" / "All.json");
    file << "{";
    for (int i = 0; i < state.range(0); i++)
        file << (i ? "," : "") << "\"piece number " << i << "\": {\"class\": \"BlockModel\"}";
    file << "}";
    // Writes out what is still buffered, since the file is loaded while this stream exists.
    file.close();
    engine::Files->SetFolders(folder, "", "");
    auto& manager = GameResourceManager::Load();
    std::filesystem::remove_all(folder);

    // A name from the middle: number 5 of 10, or number 250 of 500.
    auto name = "piece number " + std::to_string(state.range(0) / 2);
    // Without this check, a failed load would be measured as a fast lookup.
    if (!manager.GetBlockModel(name)) return state.SkipWithError("there are no prototypes");
    auto before = allocations::Count();
    for (auto _ : state) benchmark::DoNotOptimize(manager.GetBlockModel(name));
    state.counters["allocations"] =
        benchmark::Counter(double(allocations::Count() - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(MakeAPiece)->Arg(10)->Arg(500);
}

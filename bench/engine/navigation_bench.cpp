/*
 * Times building a navigation mesh, changing a part of it, finding ways on it and moving a crowd
 * of walkers over it. All of them use the world from MakeWorld, which is computed from coordinates
 * alone and so is the same each time.
 */
#include "engine/navigation/walker.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

using namespace engine;

namespace {

// A world of 80 × 80 units with ponds everywhere and a river that only one ford crosses.
std::shared_ptr<NavigationMesh> MakeWorld() {
    return std::make_shared<NavigationMesh>(Rect{0, 0, 80, 80}, 0.25f, [](Vector2 place) {
        // Ponds of radius 2 repeat every 8 units, with centres at 4, 12, 20 and so on. The place
        // (12, 4) gives (0, 0) and is water; (8, 8) gives (-4, -4), about 5.7 from the centre, and
        // is land.
        Vector2 inPond(std::fmod(place.x, 8.f) - 4, std::fmod(place.y, 8.f) - 4);
        // The river fills y from 39 to 41. The ford is the strip up to x = 1, which no pond
        // reaches.
        bool isRiver = std::abs(place.y - 40) < 1 && place.x > 1;
        return NavigationMesh::Spot{0, Length(inPond) > 2 && !isRiver};
    });
}

void SurveyWorld(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(MakeWorld());
}
BENCHMARK(SurveyWorld)->Unit(benchmark::kMillisecond);

void LayBridge(benchmark::State& state) {
    auto world = MakeWorld();
    auto bridge = [](Vector2 place) -> std::optional<NavigationMesh::Spot> {
        // The bridge is one unit wide and runs from y = 38 to 42, a unit onto either bank. The
        // rectangle given to With must contain it.
        if (std::abs(place.x - 40) > 0.5f || std::abs(place.y - 40) > 2) return {};
        return NavigationMesh::Spot{1, true};
    };
    for (auto _ : state) benchmark::DoNotOptimize(world->With({{39, 38, 2, 4}}, bridge));
}
BENCHMARK(LayBridge)->Unit(benchmark::kMicrosecond);

void FindWay(benchmark::State& state) {
    ResetEngine();
    auto world = MakeWorld();
    // To the neighbour, or over the ford at the far end.
    Vector2 from(79, 1), to(79, state.range(0) ? 79.f : 30.f);
    std::vector<Vector2> way;
    for (auto _ : state) world->FindWay(from, to, way);
    state.counters["corners"] = double(way.size());
}
BENCHMARK(FindWay)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void FiftyWalkers(benchmark::State& state) {
    ResetEngine();
    Navigation->Mesh = MakeWorld();
    std::vector<Ref<Walker>> walkers;
    for (int i = 0; i < 50; i++) {
        walkers.push_back(SceneObject::Make("Walker")->Add<Walker>());
        walkers.back()->Object().SetPosition({float(i), 0, 0.5f});
    }
    std::int64_t allocated = 0;
    // A round counts as 300 iterations, one for each timed frame, so the reported time is per
    // frame.
    while (state.KeepRunningBatch(300)) {
        state.PauseTiming();
        for (auto& walker : walkers) {
            walker->Stop();
            // The goal mirrors the place where the walker is now: from (5, 0.5) it is (74.5, 79),
            // and from there (5, 0.5) again. Each batch thus sends the walkers across the world
            // without putting them back.
            walker->GoTo({79.5f - walker->Object().Position().x, 0, 79.5f - walker->Object().Position().z});
        }
        // The first frame after the new orders is neither timed nor counted.
        RunFrame(1.f / 60);
        state.ResumeTiming();
        auto before = allocations::Count();
        for (int i = 0; i < 300; i++) RunFrame(1.f / 60);
        allocated += allocations::Count() - before;
    }
    state.counters["allocations"] = double(allocated);
    ResetEngine();
}
BENCHMARK(FiftyWalkers)->Unit(benchmark::kMicrosecond);
}

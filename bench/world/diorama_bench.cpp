#include "bench/engine/screen.h"
#include "engine/base/work.h"
#include "engine/physics/colliders.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// The diorama at rest: some 400 pictures on one mesh of land.
void PaintDiorama(benchmark::State& state) {
    OpenScreen("content");
    LoadScene("Diorama");
    RunFrames(3);
    FinishWorkers();
    RunFrames(60);
    PaintScene(state, Camera::Main());
}
BENCHMARK(PaintDiorama)->Unit(benchmark::kMicrosecond);

// What lies under a finger: rays against the thousands of triangles of the land.
void PickLand(benchmark::State& state) {
    OpenScreen("content");
    LoadScene("Diorama");
    RunFrames(3);
    auto camera = Camera::Main();
    Vector2 size = camera->PixelSize(), point;
    FirstHit(camera->ScreenToRay(point));
    auto allocated = allocations::Count();
    for (auto _ : state) {
        point = {std::fmod(point.x + 37, size.x), std::fmod(point.y + 11, size.y * 0.75f)};
        benchmark::DoNotOptimize(FirstHit(camera->ScreenToRay(point)));
    }
    state.counters["allocations"] = double(allocations::Count() - allocated);
    CloseScreen();
}
BENCHMARK(PickLand);
}

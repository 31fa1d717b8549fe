#include "bench/engine/screen.h"
#include "engine/base/work.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"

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
}

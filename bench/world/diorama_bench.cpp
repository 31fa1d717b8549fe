#include "bench/engine/screen.h"
#include "engine/base/work.h"
#include "engine/render/screen.h"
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

// Ten seconds of drags and zooms: how many pictures are drawn anew, and the most draw calls of a frame.
void DragDiorama(benchmark::State& state) {
    int pictures = 0, calls = 0;
    for (auto _ : state) {
        OpenScreen("content");
        LoadScene("Diorama");
        RunFrames(60);
        auto& camera = Camera::Main()->Object();
        Vector3 home = camera.Position();
        pictures = calls = 0;
        for (int frame = 0; frame < 600; frame++) {
            float time = float(frame) / 60;
            // From a height of 19 it goes down to 12 and up to 26, along its line of sight.
            Vector3 ahead = camera.Rotation() * Vector3(0, 0, 1);
            float height = 19 + 7 * std::sin(time * 1.9f);
            Vector3 place = home + ahead * ((height - home.y) / ahead.y);
            camera.SetPosition(place + Vector3(6 * std::sin(time * 1.3f), 0, 5 * std::sin(time * 0.8f)));
            RunFrames(1);
            pictures += LastDraw().pictures;
            calls = std::max(calls, LastDraw().drawCalls);
        }
    }
    state.counters["pictures"] = pictures;
    state.counters["draw calls"] = calls;
    CloseScreen();
}
BENCHMARK(DragDiorama)->Unit(benchmark::kMillisecond)->Iterations(1);
}

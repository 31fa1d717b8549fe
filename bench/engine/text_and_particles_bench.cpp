#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/label.h"
#include "engine/render/particles.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <cstdlib>

using namespace engine;

namespace {

Ref<Camera> OpenScreen() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ResetEngine();
    Files->SetFolders(std::string(SOURCE_DIR) + "/tests/engine/render", "bench_kept", "bench_temporary");
    Window->Open("Bench");
    auto camera = SceneObject::Make("Camera")->Add<Camera>();
    camera->Object().SetPosition({0, 0, -10});
    return camera;
}

void PaintScene(benchmark::State& state, const Ref<Camera>& camera) {
    ScenePainter painter;
    DrawList list;
    std::int64_t allocated = 0;
    for (auto _ : state) {
        list.Begin(camera.Get(), camera->ProjectionMatrix() * camera->ViewMatrix(), {0, 0, 1280, 720});
        painter.Paint(list, camera.Get());
        if (!allocated) allocated = allocations::Count();
    }
    state.counters["calls"] = double(list.calls.size());
    state.counters["allocations"] = double(allocations::Count() - allocated);
    Window->Close();
    ResetEngine();
}

void Paint50Labels(benchmark::State& state) {
    auto camera = OpenScreen();
    for (int i = 0; i < 50; i++) {
        auto label = SceneObject::Make("label")->Add<Label>();
        label->SetText("Level " + std::to_string(i) + " of 50");
        label->Object().SetPosition({float(i % 5) * 2 - 4, float(i / 5) * 0.6f - 3});
    }
    RunFrames(5);
    PaintScene(state, camera);
}
BENCHMARK(Paint50Labels)->Unit(benchmark::kMicrosecond);

void LayOutASentence(benchmark::State& state) { // 77 characters on four lines
    for (auto _ : state)
        benchmark::DoNotOptimize(LayOut("Match three pieces of <color=red>one colour</color> and the moles have to leave the garden.", {}, {400, 0}));
}
BENCHMARK(LayOutASentence)->Unit(benchmark::kMicrosecond);

// With 30 particles each.
void Fill40Emitters() {
    for (int i = 0; i < 40; i++) {
        auto emitter = SceneObject::Make("effect")->Add<Emitter>();
        emitter->Object().SetPosition({float(i % 8) - 4, float(i / 8) - 2.5f});
        emitter->Looping = true;
        emitter->Rate = 30;
        emitter->Gravity = 2;
        emitter->StartSpeed = {1, 3};
        emitter->AlphaOverLife = Curve::Line(0, 1, 1, 0);
        emitter->Images = {Resources->Load<Picture>("art/Disc")};
    }
    RunSeconds(2);
}
void Paint40Emitters(benchmark::State& state) {
    auto camera = OpenScreen();
    Fill40Emitters();
    PaintScene(state, camera);
}
BENCHMARK(Paint40Emitters)->Unit(benchmark::kMicrosecond);

void Move40Emitters(benchmark::State& state) {
    ResetEngine();
    Fill40Emitters();
    auto emitters = FindComponents<Emitter>();
    for (auto _ : state)
        for (auto& emitter : emitters) emitter->OnLateUpdate();
    ResetEngine();
}
BENCHMARK(Move40Emitters)->Unit(benchmark::kMicrosecond);
}

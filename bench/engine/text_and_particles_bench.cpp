/*
 * Times the drawing of text and particles, and also the layout of one string and the update of
 * emitters without any drawing. The scene benchmarks open a screen, build their objects and let
 * the scene run before they hand the state to the timed part, so the building is not in the
 * result. Painting and moving share one way to fill the scene with emitters and therefore measure
 * the same load.
 */
#include "bench/engine/screen.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"

using namespace engine;

namespace {

void Paint50Labels(benchmark::State& state) {
    OpenScreen();
    auto camera = AddCamera();
    for (int i = 0; i < 50; i++) {
        auto label = SceneObject::Make("label")->Add<Label>();
        label->SetText("Level " + std::to_string(i) + " of 50");
        // Five columns and ten rows around the origin: label 0 lies at (-4, -3), label 49 at (4,
        // 2.4).
        label->Object().SetPosition({float(i % 5) * 2 - 4, float(i / 5) * 0.6f - 3});
    }
    RunFrames(5);
    PaintScene(state, camera);
}
BENCHMARK(Paint50Labels)->Unit(benchmark::kMicrosecond);

// The text has 77 characters, on four lines.
void LayOutASentence(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(
            LayOut("Match three pieces of <color=red>one colour</color> and the moles have to leave the garden.", {},
                   {400, 0}));
}
BENCHMARK(LayOutASentence)->Unit(benchmark::kMicrosecond);

// Each emitter has 30 particles.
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
    // The emitters start out empty, so without this time the benchmarks would begin with hardly
    // any particles.
    RunSeconds(2);
}
void Paint40Emitters(benchmark::State& state) {
    OpenScreen();
    auto camera = AddCamera();
    Fill40Emitters();
    PaintScene(state, camera);
}
BENCHMARK(Paint40Emitters)->Unit(benchmark::kMicrosecond);

void Move40Emitters(benchmark::State& state) {
    OpenScreen();
    Fill40Emitters();
    auto emitters = FindComponents<Emitter>();
    // The update is called directly, so the rest of a frame is not in the time.
    for (auto _ : state)
        for (auto& emitter : emitters) emitter->OnLateUpdate();
    CloseScreen();
}
BENCHMARK(Move40Emitters)->Unit(benchmark::kMicrosecond);
}

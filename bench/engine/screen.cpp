/*
 * Sets up and takes down the hidden window for the benchmarks that draw, and holds the painting
 * loop that they share. A benchmark calls OpenScreen, builds its scene, and then either calls
 * PaintScene, which closes the screen, or calls CloseScreen itself.
 */
#include "bench/engine/screen.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include <cstdlib>

using namespace engine;

void OpenScreen(const char* content) {
    // Must come before the window is opened, since SDL reads the variable when its video part
    // starts. The 1 replaces a value that is already set.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ResetEngine();
    Files->SetFolders(SourceDir() + "/" + content, "bench_kept", "bench_temporary");
    Window->Open("Bench");
}
void CloseScreen() {
    Window->Close();
    ResetEngine();
}

Ref<Camera> AddCamera() {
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
        // Taken once, after the first pass, so the allocations of that pass aren't counted.
        if (!allocated) allocated = allocations::Count();
    }
    state.counters["calls"] = double(list.calls.size());
    state.counters["allocations"] = double(allocations::Count() - allocated);
    CloseScreen();
}

#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <cstdlib>

using namespace engine;

namespace {

// A full board: pieces with two attachments each, in cells.
Ref<Camera> FillBoard() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ResetEngine();
    Files->SetFolders(std::string(SOURCE_DIR) + "/tests/engine/render", "bench_kept", "bench_temporary");
    Window->Open("Bench");
    auto camera = SceneObject::Make("Camera")->Add<Camera>();
    camera->Object().SetPosition({0, 0, -10});
    auto look = Material::Make("Piece");
    const char* pictures[] = {"art/Disc", "art/Drop", "art/Leaf"};
    auto board = SceneObject::Make("Board");
    for (int i = 0; i < 120; i++) {
        auto piece = board->AddChild("Piece");
        piece->SetLocalPosition({float(i % 12) * 0.7f - 4, float(i / 12) * 0.7f - 4});
        for (int part = 0; part < 3; part++) {
            auto sprite = (part ? piece->AddChild("Attachment") : piece)->Add<Sprite>();
            sprite->SetImage(Resources->Load<Picture>(pictures[(i + part) % 3]));
            sprite->SetSharedMaterial(look);
            sprite->SetSortingOrder(part);
        }
    }
    RunFrames(10);
    return camera;
}

// What the engine does for a picture before the graphics driver takes over.
void PaintBoard(benchmark::State& state) {
    auto camera = FillBoard();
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
BENCHMARK(PaintBoard)->Unit(benchmark::kMicrosecond);

void WholeFrame(benchmark::State& state) {
    FillBoard();
    for (auto _ : state) RunFrame(1.f / 60);
    Window->Close();
    ResetEngine();
}
BENCHMARK(WholeFrame)->Unit(benchmark::kMicrosecond);
}

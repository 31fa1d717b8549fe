#include "bench/engine/screen.h"
#include "engine/render/renderer.h"
#include "engine/scene/frame.h"

using namespace engine;

namespace {

// A full board: pieces with two attachments each, in cells.
Ref<Camera> FillBoard() {
    OpenScreen();
    auto camera = AddCamera();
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

void PaintBoard(benchmark::State& state) { PaintScene(state, FillBoard()); }
BENCHMARK(PaintBoard)->Unit(benchmark::kMicrosecond);

void WholeFrame(benchmark::State& state) {
    FillBoard();
    for (auto _ : state) RunFrame(1.f / 60);
    CloseScreen();
}
BENCHMARK(WholeFrame)->Unit(benchmark::kMicrosecond);
}

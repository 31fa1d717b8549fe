/*
 * Times painting a board of sprites, running whole frames over it, and building and painting one
 * merged mesh of discs. FillBoard and MergedDiscs make the content. PaintScene closes the screen
 * itself, so only WholeFrame has to do it here.
 */
#include "bench/engine/screen.h"
#include "engine/render/mesh.h"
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
        // The integer division gives the row: piece 25 is in column 1 and row 2, at (-3.3, -2.6).
        piece->SetLocalPosition({float(i % 12) * 0.7f - 4, float(i / 12) * 0.7f - 4});
        for (int part = 0; part < 3; part++) {
            // Part 0 sits on the piece itself, the other two on children of it.
            auto sprite = (part ? piece->AddChild("Attachment") : piece)->Add<Sprite>();
            // Neighbouring parts never share a picture: piece 1 shows Drop, Leaf and Disc.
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

// 600 discs, as the map's mask of its tiles has them.
std::shared_ptr<Mesh> MergedDiscs() {
    auto disc = std::make_shared<Mesh>();
    disc->Positions.push_back({});
    disc->Triangles.resize(1);
    for (int i = 0; i < 24; i++) {
        float angle = float(i) * Pi / 12;
        disc->Positions.push_back({std::cos(angle), std::sin(angle)});
        // Vertex 0 is the centre and the rim is 1 to 24. The remainder closes the fan: for i = 23
        // the triangle is 0, 24, 1.
        disc->Triangles[0].insert(disc->Triangles[0].end(), {0, i + 1, (i + 1) % 24 + 1});
    }
    std::vector<MeshPart> discs;
    for (int i = 0; i < 600; i++)
        discs.push_back({disc, 0, Matrix4::Pose({float(i % 30) * 0.3f - 4, float(i / 30) * 0.3f - 3}, {}, {1, 1, 1})});
    return Merge(discs);
}

void MergeDiscs(benchmark::State& state) {
    // The time includes building the disc and the list of parts, not just Merge.
    for (auto _ : state) benchmark::DoNotOptimize(MergedDiscs());
}
BENCHMARK(MergeDiscs)->Unit(benchmark::kMicrosecond);

void PaintMergedDiscs(benchmark::State& state) {
    OpenScreen();
    auto camera = AddCamera();
    SceneObject::Make("Discs")->Add<MeshView>()->SharedMesh = MergedDiscs();
    PaintScene(state, camera);
}
BENCHMARK(PaintMergedDiscs)->Unit(benchmark::kMicrosecond);
}

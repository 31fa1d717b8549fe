#include "bench/engine/screen.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/mesh.h"
#include "engine/scene/frame.h"
#include <chrono>
#include <set>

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

// What it costs that the pictures of a screen come together, which lie on several pages of the atlas, beside all that the
// world and a level draw ahead. It goes in steps, so the worst frame counts.
void PackAtlas(benchmark::State& state) {
    OpenScreen();
    TheGraphics->IsOpen();
    std::vector<std::uint8_t> pixels(400 * 400 * 4, 255);
    std::vector<Atlas::Place> places;
    for (int i = 0; i < 1600; i++) {
        int size = i % 4 ? 24 : 100 + i % 300;
        places.push_back(TheAtlas->Add(size, size, pixels.data()));
    }
    double worst = 0;
    int frames = 0;
    // A read waits until the chip has done its work.
    auto target = RenderTexture::Make(1, 1);
    auto areTogether = [&] {
        auto start = std::chrono::steady_clock::now();
        TheAtlas->BeginFrame();
        std::set<const Texture*> seen;
        for (std::size_t i = 0; i < places.size(); i += 9)
            seen.insert(LayeredTexture::Of(TheAtlas->Find(places[i]).texture)->whole.get());
        target->ReadPixels();
        worst = std::max(worst,
                         std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        return seen.size() == 1;
    };
    for (auto _ : state)
        while (!areTogether()) frames++;
    state.counters["worst frame in ms"] = worst;
    state.counters["frames"] = frames;
    CloseScreen();
}
BENCHMARK(PackAtlas)->Iterations(1)->Unit(benchmark::kMillisecond);

// 600 discs, as the map's mask of its tiles has them.
std::shared_ptr<Mesh> MergedDiscs() {
    auto disc = std::make_shared<Mesh>();
    disc->Positions.push_back({});
    disc->Triangles.resize(1);
    for (int i = 0; i < 24; i++) {
        float angle = float(i) * Pi / 12;
        disc->Positions.push_back({std::cos(angle), std::sin(angle)});
        disc->Triangles[0].insert(disc->Triangles[0].end(), {0, i + 1, (i + 1) % 24 + 1});
    }
    std::vector<MeshPart> discs;
    for (int i = 0; i < 600; i++)
        discs.push_back({disc, 0, Matrix4::Pose({float(i % 30) * 0.3f - 4, float(i / 30) * 0.3f - 3}, {}, {1, 1, 1})});
    return Merge(discs);
}

void MergeDiscs(benchmark::State& state) {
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

/*
 * Measures the time and the allocations of frames in which a board of nine by nine pieces keeps
 * falling. The pieces are spawned once, and the same function that is measured first warms them
 * up, so that the cost of starting is left out.
 */
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_view.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>

namespace {

// 81 pieces that fall again as soon as they have landed. The time is that of a whole frame.
void FallWithoutEnd(benchmark::State& state) {
    engine::ResetEngine();
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    engine::Instantiate(engine::Resources->Load<Template>("Board/GameResources"));
    engine::RunFrames(2);
    auto* manager = GameResourceManager::instance();
    std::vector<BlockPtr> models;
    std::vector<Ref<BlockView>> pieces;
    for (int i = 0; i < 81; i++) {
        models.push_back(NewBlock(i % 2 ? "red" : "blue"));
        pieces.push_back(manager->SpawnGameObjectWithModel(*models.back())->Find<BlockView>());
        pieces.back()->InitFromBlockModel(*models.back());
    }
    float gravity = BoardUtil::GetGravity();
    auto fall = [&] {
        for (int i = 0; i < 81; i++) {
            // A piece gets a new path only once the last one is done, so falls overlap and begin
            // in different frames.
            if (pieces[std::size_t(i)]->IsMoving()) continue;
            float x = float(i % 9), y = float(i / 9);
            // Three cells down to its own place: piece 40 has x = 4 and y = 4, and goes from
            // height 7 to 4.
            const Vector2 path[] = {{x, y + 3}, {x, y + 2}, {x, y + 1}, {x, y}};
            pieces[std::size_t(i)]->FallTo({x, y, 0}, gravity, 0, 0, path, 0.025f * y);
        }
        engine::RunFrame(1 / 60.f);
    };
    for (int frame = 0; frame < 60; frame++) fall();
    float height = pieces.front()->Object().Position().y;
    auto before = allocations::Count();
    for (auto _ : state) fall();
    // Standing pieces would give a fine but worthless time.
    if (pieces.front()->Object().Position().y == height) state.SkipWithError("nothing falls");
    state.counters["allocations"] =
        benchmark::Counter(double(allocations::Count() - before), benchmark::Counter::kAvgIterations);
    engine::ResetEngine();
}
BENCHMARK(FallWithoutEnd)->Iterations(600);
}

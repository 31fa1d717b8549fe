#include "effects/particle_manager.h"
#include "effects/tendril_effect.h"
#include "engine/base/log.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>

namespace {

// Pieces that break one after the other, so that fewer than ten effects play at a time. Once the pool is filled, no
// object is made any more.
void BreakPieces(benchmark::State& state) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    auto manager = engine::Instantiate("Board/ParticleManager")->Find<ParticleManager>();
    engine::RunFrames(1);
    int color = 0;
    auto breakOne = [&] {
        color = (color + 1) % BlockColorCount;
        manager->CreateBlockBreakEffect({}, BlockColors(color), BlockTypes::MATCH);
        engine::RunFrames(5);
    };
    for (int i = 0; i < 100; i++) breakOne();

    auto newId = [] { return SceneObject::Make("Last")->Id(); };
    int last = newId();
    std::int64_t allocated = allocations::Count();
    for (auto _ : state) breakOne();
    state.counters["allocations"] = {double(allocations::Count() - allocated), benchmark::Counter::kAvgIterations};
    state.counters["objects"] = double(newId() - last - 1);
}
BENCHMARK(BreakPieces)->Iterations(1000)->Unit(benchmark::kMicrosecond);

// 300 effects that are played and stopped in each frame. They look for their particles once.
void PlayAndStopEffects(benchmark::State& state) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    std::vector<Ref<EffectController>> effects;
    for (int i = 0; i < 300; i++) effects.push_back(engine::Instantiate("Effects/Pop")->Find<EffectController>());
    auto playAll = [&] {
        for (auto& effect : effects) {
            effect->PlayEffect();
            effect->StopEffect();
        }
    };
    playAll();
    std::int64_t allocated = allocations::Count();
    for (auto _ : state) playAll();
    state.counters["allocations"] = double(allocations::Count() - allocated);
}
BENCHMARK(PlayAndStopEffects)->Iterations(600)->Unit(benchmark::kMicrosecond);

// A rainbow that reaches the whole board.
void GrowTendrils(benchmark::State& state) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    // Below something hidden they find their chains only later.
    auto board = SceneObject::Make("Board");
    board->SetActive(false);
    for (int i = 0; i < 81; i++) {
        auto chain = engine::Instantiate("Effects/Tendril", board)->Find<TendrilEffect>()->AnimationRoot;
        for (int node = chain->ChildCount(); node < 20; node++)
            chain->AddChild("tendrilLocator" + std::to_string(node + 1));
    }
    board->SetActive(true);
    for (auto& tendril : engine::FindComponents<TendrilEffect>()) tendril->StartTendrilAnimation(6, -1, 0);
    engine::RunFrames(60);
    std::int64_t allocated = allocations::Count();
    for (auto _ : state) engine::RunFrames(1);
    state.counters["allocations"] = {double(allocations::Count() - allocated), benchmark::Counter::kAvgIterations};
}
BENCHMARK(GrowTendrils)->Iterations(600)->Unit(benchmark::kMicrosecond);
}

/*
 * Times the scheduler and the routines with thousands of entries, and the making of owners. The
 * tween benchmarks fill the scheduler and leave the loop to Pass, which advances the clock, runs
 * the scheduler and clears it at the end. ScheduleAndEnd and the routine benchmarks have loops of
 * their own. Scheduler, clock and routines are shared by the whole program, so what a benchmark
 * started is cleared before it returns.
 */
#include "engine/base/clock.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <vector>

using namespace engine;

namespace {

constexpr int Count = 5000;

struct Piece : Owner {
    float place[3] = {};
};
// Reads and writes the three numbers of a Piece through an untyped pointer. That pointer must have
// been made from a Piece*, because the cast back from void* can't correct the address of a base or
// a member.
const Property placeOf{
    3, [](void* piece, float* values) { std::copy_n(static_cast<Piece*>(piece)->place, 3, values); },
    [](void* piece, const float* values) { std::copy_n(values, 3, static_cast<Piece*>(piece)->place); }};

void Pass(benchmark::State& state) {
    Time->BeginFrame(1.f / 60);
    Schedule->Pass();
    std::int64_t before = allocations::Count();
    for (auto _ : state) {
        Time->BeginFrame(1.f / 60);
        Schedule->Pass();
    }
    state.counters["allocations"] = double(allocations::Count() - before);
    // The callbacks refer to pieces that belong to the caller, so they have to go before the
    // caller's vector does.
    Schedule->Clear();
}

void PassOverProperties(benchmark::State& state) {
    std::vector<Piece> pieces(Count);
    constexpr float to[] = {1, 2, 3};
    // At 1/60 of a second per pass, a tween of 1e6 seconds would need 60 million passes, so the
    // number of running tweens stays the same. The easing alternates between three consecutive
    // values, beginning with InQuad.
    for (int i = 0; i < Count; i++)
        Schedule->Move(pieces[std::size_t(i)], placeOf, &pieces[std::size_t(i)], to, 1e6f)
            .With(Ease(i % 3 + int(Ease::InQuad)));
    Pass(state);
}
BENCHMARK(PassOverProperties)->Unit(benchmark::kMicrosecond);

void PassOverCallbacks(benchmark::State& state) {
    std::vector<Piece> pieces(Count);
    for (auto& piece : pieces)
        Schedule->Value(piece, 0.f, 1.f, 1e6f, [&piece](float value) { piece.place[0] = value; }).With(Ease::OutQuad);
    Pass(state);
}
BENCHMARK(PassOverCallbacks)->Unit(benchmark::kMicrosecond);

void PassOverWaitingCalls(benchmark::State& state) {
    std::vector<Piece> pieces(Count);
    // The delay is far longer than the run, so this times calls that are only waiting.
    for (auto& piece : pieces) After(piece, 1e6f, [&piece] { piece.place[0] = 1; });
    Pass(state);
}
BENCHMARK(PassOverWaitingCalls)->Unit(benchmark::kMicrosecond);

// A thousand short tweens come and go in every frame.
void ScheduleAndEnd(benchmark::State& state) {
    std::vector<Piece> pieces(1000);
    std::int64_t before = 0;
    auto frame = [&] {
        for (auto& piece : pieces)
            Schedule->Value(piece, 0.f, 1.f, 0.01f, [&piece](float value) { piece.place[0] = value; }).Then(piece, [] {
            });
        Time->BeginFrame(1.f / 60);
        Schedule->Pass();
    };
    // Ten frames go by uncounted, so that storage which is reused has reached its size.
    for (int i = 0; i < 10; i++) frame();
    before = allocations::Count();
    for (auto _ : state) frame();
    state.counters["allocations"] = double(allocations::Count() - before);
    Schedule->Clear();
}
BENCHMARK(ScheduleAndEnd)->Unit(benchmark::kMicrosecond);

// Nothing is due, and nobody is asked.
void StepOverWaitingRoutines(benchmark::State& state) {
    // The lambda captures nothing. Captures would live in the lambda object and not in the
    // routine, which may outlast it.
    for (int i = 0; i < Count; i++) Start(Nobody, []() -> Routine { co_await Seconds(1e6f); });
    for (auto _ : state) StepRoutines();
    ClearRoutines();
}
BENCHMARK(StepOverWaitingRoutines)->Unit(benchmark::kMicrosecond);

void StepRoutinesEveryFrame(benchmark::State& state) {
    for (int i = 0; i < Count; i++)
        Start(Nobody, []() -> Routine {
            // This routine never ends by itself; ClearRoutines at the end of the benchmark removes
            // it.
            for (;;) co_await NextFrame();
        });
    auto frame = [] {
        Time->BeginFrame(1.f / 60);
        StepRoutines();
    };
    for (int i = 0; i < 10; i++) frame();
    std::int64_t before = allocations::Count();
    for (auto _ : state) frame();
    state.counters["allocations"] = double(allocations::Count() - before);
    ClearRoutines();
}
BENCHMARK(StepRoutinesEveryFrame)->Unit(benchmark::kMicrosecond);

// Board pieces are copied by the ten thousand; most are never referred to.
void MakeOwners(benchmark::State& state) {
    bool referred = state.range(0);
    for (auto _ : state) {
        Piece piece;
        // The difference between the two arguments is the cost of a first reference to an owner.
        if (referred) benchmark::DoNotOptimize(Ref<Piece>(piece));
        benchmark::DoNotOptimize(piece);
    }
}
BENCHMARK(MakeOwners)->Arg(0)->Arg(1)->ArgName("referred");
}

/*
 * Times raising an event, registering with pooled events, ticking state machines and logging a
 * message below the threshold. Each benchmark builds its objects first and then hands the work to
 * Measure, which runs and counts it. The allocation counter is a total over the whole loop, so the
 * fixed iteration counts keep totals comparable between runs.
 */
#include "core/events/event.h"
#include "core/flow/fsm_manager.h"
#include "core/log/log_config.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

using namespace engine;

namespace {

struct Listener : Owner {
    std::int64_t sum = 0;
    void Hear(int number) { sum += number; }
};

void Measure(benchmark::State& state, auto run) {
    // One run goes ahead of the count, so that what is only allocated the first time stays out of
    // the counter.
    run();
    std::int64_t before = allocations::Count();
    for (auto _ : state) run();
    state.counters["allocations"] = double(allocations::Count() - before);
}

void RaiseAnEvent(benchmark::State& state) {
    // The vector has its full size before anything registers, because the event is given addresses
    // of its elements and growing would move them.
    std::vector<Listener> listeners(std::size_t(state.range(0)));
    OzmEvent<int> event;
    for (auto& listener : listeners) event.Register(&listener, &Listener::Hear);
    Measure(state, [&] { event.Invoke(1); });
}
BENCHMARK(RaiseAnEvent)->Arg(0)->Arg(1)->Arg(3)->Iterations(10'000'000);

// What the events of a board piece cost while pieces come and go.
void RegisterWithPooledEvents(benchmark::State& state) {
    Listener listener;
    Measure(state, [&] {
        OzmEventPooled<int> events[10];
        for (auto& event : events) event.Register(&listener, &Listener::Hear);
    });
}
BENCHMARK(RegisterWithPooledEvents)->Iterations(100'000);

class Walking : public FSMBase {};
const Register<Walking> walking("Walking");

void TickSixMachines(benchmark::State& state) {
    ResetEngine();
    auto manager = SceneObject::Make("Machines")->Add<FSMManager>();
    for (int i = 0; i < 6; i++) {
        auto machine = FSMManager::CreateFSM(std::make_shared<Walking>());
        // Two more states are pushed on top of the one the machine was created with.
        for (int covered = 0; covered < 2; covered++) machine->PushState(std::make_shared<Walking>());
    }
    Measure(state, [&] {
        manager->OnUpdate();
        manager->OnLateUpdate();
    });
}
BENCHMARK(TickSixMachines)->Iterations(100'000);

void LogBelowTheThreshold(benchmark::State& state) {
    ResetEngine();
    if (!LogConfig::instance()) return state.SkipWithError("there is no configuration");
    Measure(state,
            [&] { ::Log::Debug(typeid(FSMManager), "{0} of {1}", 3, "a text that would have to be put together"); });
}
BENCHMARK(LogBelowTheThreshold)->Iterations(1'000'000);
}

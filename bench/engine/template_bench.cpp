/*
 * Times making a row of twenty objects in three ways: from a template, as a copy of live objects,
 * and by reading the template from text. The first two go through Measure, which keeps its own
 * time so that clearing up stays out of it. Their benchmarks therefore need UseManualTime.
 */
#include "engine/scene/component.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>
#include <chrono>

using namespace engine;

namespace {

// As much as a plain control has: some numbers, a text, a list, and references to its neighbours.
struct BenchButton : Component {
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Tint, Size, Caption, Interactable, Look, Home, Click);
        fields("Press", &BenchButton::Press);
    }
    void Press() {}
    Color Tint;
    Vector2 Size{100, 40};
    std::string Caption;
    bool Interactable = true;
    int Look = 0;
    Ref<SceneObject> Home;
    std::vector<Binding> Click;
};
const Register<BenchButton> button("BenchButton");

// A row of 19 buttons below a root.
std::shared_ptr<Template> MakeRow() {
    std::string text = R"({"BenchButton": {}, "children": [)";
    for (int i = 1; i < 20; i++) {
        // Button 4 is named "Button4" and stands at [40, 0]. It also gets a Click, as do 8, 12 and
        // 16, so that a few of the buttons carry a binding.
        text += R"({"name": "Button)" + std::to_string(i) + R"(", "position": [)" + std::to_string(i * 10) +
                R"(, 0], "BenchButton": {"Size": [80, 30], )" + R"("Caption": "Play", "Look": 2, "Home": "/")" +
                (i % 4 ? "" : R"(, "Click": [{"target": "/", "operation": "Press"}])") + "}},";
    }
    return Template::Read(text + "]}", "row");
}

template <class F> void Measure(benchmark::State& state, F make) {
    // Has its full size from the start, so storing the results allocates nothing in the timed
    // part.
    std::vector<Ref<SceneObject>> made(100);
    std::int64_t allocated = 0;
    for (auto _ : state) {
        auto before = allocations::Count();
        auto start = std::chrono::steady_clock::now();
        for (auto& object : made) object = make();
        // A round makes 100 objects with their children, and dividing by that number reports the
        // time for one.
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() /
                               double(made.size()));
        allocated += allocations::Count() - before;
        // Destroying the objects and running a frame come after both the time and the allocations
        // are taken, and they keep the scene from growing from round to round.
        for (auto& object : made) Destroy(object);
        RunFrame(0.01f);
    }
    state.counters["allocations"] = double(allocated) / double(state.iterations()) / double(made.size());
}

void InstantiateTwentyObjects(benchmark::State& state) {
    auto row = MakeRow();
    Measure(state, [&] { return Instantiate(row); });
}
BENCHMARK(InstantiateTwentyObjects)->UseManualTime()->Iterations(1000);

void CopyTwentyLiveObjects(benchmark::State& state) {
    // The original stays alive through all rounds, since each copy is made from it, and is
    // destroyed only at the end.
    auto row = Instantiate(MakeRow());
    Measure(state, [&] { return Copy(row); });
    DestroyNow(row);
}
BENCHMARK(CopyTwentyLiveObjects)->UseManualTime()->Iterations(1000);

void ReadTwentyObjects(benchmark::State& state) {
    // Putting the text together is part of the time, as MakeRow does both.
    for (auto _ : state) benchmark::DoNotOptimize(MakeRow());
}
BENCHMARK(ReadTwentyObjects);

}

/*
 * Times the basic work on scene objects: empty updates, searches, messages, building and
 * destroying trees, and moving a parent. Most benchmarks call Fill for a scene of a given size and
 * then create a Round, which counts allocations from that point until the function returns. The
 * order matters, since a Round made before Fill would count the setup too.
 */
#include "engine/base/registry.h"
#include "engine/scene/build.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

using namespace engine;

namespace {

class Idle : public Component {
public:
    void OnUpdate() override {}
    void Press() { presses++; }
    void Describe(Fields& fields) override { fields("Press", &Idle::Press); }
    int presses = 0;
};
class Quiet : public Component {};
const Register<Idle> idle("Idle");
const Register<Quiet> quiet("Quiet");

// Counts allocations per round, beside the time.
struct Round {
    explicit Round(benchmark::State& state) : state(state) {}
    // Runs when the benchmark returns, after its loop. The counter is flagged as an average, so
    // the library divides the total by the iterations.
    ~Round() {
        state.counters["allocations"] =
            benchmark::Counter(double(allocations::Count() - start), benchmark::Counter::kAvgIterations);
    }
    benchmark::State& state;
    std::int64_t start = allocations::Count();
};

void Fill(int objects) {
    ResetEngine();
    Ref<SceneObject> parent;
    for (int i = 0; i < objects; i++) {
        // Starts a new group at every hundredth object, so 1000 objects make 10 groups. The first
        // pass makes one too, so parent is set before it is used; with no objects there is no
        // group at all.
        if (i % 100 == 0) parent = SceneObject::Make("group");
        parent->AddChild("object" + std::to_string(i))->Add<Idle>();
    }
    // These frames take the new components through their first updates before anything is
    // measured.
    RunFrame(0.001f);
    RunFrame(0.001f);
}

void FrameOfEmptyUpdates(benchmark::State& state) {
    Fill(int(state.range(0)));
    Round round(state);
    for (auto _ : state) RunFrame(0.001f);
}
BENCHMARK(FrameOfEmptyUpdates)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void FindByName(benchmark::State& state) {
    Fill(int(state.range(0)));
    Round round(state);
    // The name exists only if Fill made at least 78 objects, which the smallest argument, 100,
    // provides.
    for (auto _ : state) benchmark::DoNotOptimize(FindObject("object77"));
}
BENCHMARK(FindByName)->Arg(100)->Arg(100000);

void FindComponentHere(benchmark::State& state) {
    Fill(100);
    auto object = FindObject("object7");
    Round round(state);
    for (auto _ : state) benchmark::DoNotOptimize(object->Find<Idle>());
}
BENCHMARK(FindComponentHere);

void SendMessage(benchmark::State& state) {
    Fill(100);
    auto object = FindObject("object7");
    Argument none;
    Round round(state);
    // Includes finding the operation by its name, since the object is only given the text.
    for (auto _ : state) object->Send("Press", none);
}
BENCHMARK(SendMessage);

// Built aside, entered, and destroyed: 20 objects with a component each.
void TreeOfTwenty(benchmark::State& state) {
    Fill(1000);
    // The type is looked up once, outside the loop, so the rounds time only the building and
    // destroying.
    const Type& type = *Type::Of<Quiet>();
    Round round(state);
    for (auto _ : state) {
        SceneObject* root = build::Object("root", nullptr);
        build::Part(*root, type);
        // Starts at 1 because the root is the first of the twenty.
        for (int i = 1; i < 20; i++) build::Part(*build::Object("part", root), type);
        // The reference is taken before the tree enters the scene, and DestroyNow is given it
        // afterwards.
        Ref<SceneObject> made = root;
        build::Enter(*root, nullptr);
        DestroyNow(made);
        if (state.iterations() % 64 == 0) RunFrame(0.001f);
    }
}
BENCHMARK(TreeOfTwenty)->Unit(benchmark::kMicrosecond);

void MoveInDeepTree(benchmark::State& state) {
    Fill(0);
    auto top = SceneObject::Make("top"), at = top;
    for (int i = 0; i < 10; i++) at = at->AddChild("deeper");
    float x = 0;
    for (auto _ : state) {
        x++;
        top->SetLocalPosition({x, 0, 0});
        // The position is asked of the object ten levels below the one that moved, so it depends
        // on the whole chain of parents.
        benchmark::DoNotOptimize(at->Position());
    }
}
BENCHMARK(MoveInDeepTree);
}

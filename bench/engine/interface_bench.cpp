/*
 * Times painting, laying out and resizing a canvas full of elements. FillScreen opens the screen,
 * builds the elements and runs some frames, so that the benchmarks start from an interface that
 * has already been through its first frames. Each benchmark closes the screen at its end.
 */
#include "bench/engine/screen.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// 150 elements: panels with rows of pictures, faded and masked, two out of three in the hands of a layout.
Ref<Canvas> FillScreen() {
    OpenScreen();
    auto canvas = SceneObject::Make("Canvas")->Add<Canvas>();
    auto element = [](const Ref<SceneObject>& parent, const char* picture, float size) {
        auto made = parent->AddChild("Element");
        made->Add<Image>()->SetPicture(Resources->Load<Picture>(picture));
        made->Find<UIRect>()->SetSize({size, size});
        return made;
    };
    // 15 panels with 9 pictures each make 15 + 135 = 150 elements.
    for (int i = 0; i < 15; i++) {
        auto panel = element(&canvas->Object(), "art/Panel", 120);
        panel->SetLocalPosition({float(i % 5) * 130 - 260, float(i / 5) * 130 - 130});
        if (i % 5 == 0) panel->Add<CanvasGroup>()->Alpha = 0.9f;
        if (i % 5 == 1) panel->Add<UIMask>();
        // The remainder is zero for 5 of the 15 panels, which leaves 10 with a layout.
        if (i % 3) panel->Add<GridLayout>()->CellSize = {30, 30};
        for (int k = 0; k < 9; k++) element(panel, k % 2 ? "art/Disc" : "art/Leaf", 30);
    }
    RunFrames(10);
    return canvas;
}

void PaintInterface(benchmark::State& state) {
    auto canvas = FillScreen();
    DrawList list;
    // Maps canvas units to the range from -1 to 1: x = 0 becomes -1, 640 becomes 0 and 1280
    // becomes 1.
    Matrix4 toScreen = Matrix4::Pose({-1, -1, 0}, {}, {2 / 1280.f, 2 / 720.f, 1e-5f});
    std::int64_t allocated = 0;
    for (auto _ : state) {
        list.Begin(nullptr, toScreen, {0, 0, 1280, 720});
        canvas->Paint(list);
        // Zero means that the count hasn't been taken yet. It is taken after the first pass, so
        // the counter leaves out what that pass allocates.
        if (!allocated) allocated = allocations::Count();
    }
    state.counters["calls"] = double(list.calls.size());
    state.counters["allocations"] = double(allocations::Count() - allocated);
    CloseScreen();
}
BENCHMARK(PaintInterface)->Unit(benchmark::kMicrosecond);

void LayOutInterface(benchmark::State& state) {
    FillScreen();
    auto before = allocations::Count();
    // Nothing is changed between the passes, so this is the cost of laying out an interface that
    // stays as it is.
    for (auto _ : state) LayOutCanvases();
    state.counters["allocations"] = double(allocations::Count() - before);
    CloseScreen();
}
BENCHMARK(LayOutInterface)->Unit(benchmark::kMicrosecond);

// Every rectangle follows the size of the canvas.
void ResizeInterface(benchmark::State& state) {
    auto canvas = FillScreen();
    // The canvas's own rectangle is skipped, since it is the one that gets resized below.
    for (auto& rect : canvas->Object().FindAllBelow<UIRect>(Self::Skip)) rect->SetAnchors({0, 0}, {1, 1});
    auto rect = canvas->Object().Find<UIRect>();
    float width = 1000;
    for (auto _ : state) {
        // The width alternates because setting the same size again would be no change. Both values
        // are exact as floats, so the comparison is reliable.
        width = width == 1000 ? 1001 : 1000;
        rect->SetSize({width, 720});
    }
    CloseScreen();
}
BENCHMARK(ResizeInterface)->Unit(benchmark::kMicrosecond);
}

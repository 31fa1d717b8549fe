/*
 * Times a frame of a crowded level, and loading that level from the start. BusyLevel loads the
 * scene, tops it up with pieces, emitters and interface slots, and runs it until it is well under
 * way. LevelFrame then runs the frame and paints the scene into a draw list by itself, while
 * ColdStart repeats the opening and loading.
 */
#include "bench/engine/screen.h"
#include "engine/base/random.h"
#include "engine/base/work.h"
#include "engine/render/particles.h"
#include "engine/render/scene_painter.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// The busiest that a level gets: 120 pieces with two attachments each, 40 emitters, the lion, and an interface of 150
// elements.
Ref<Camera> BusyLevel() {
    OpenScreen("content");
    LoadScene("Look");
    RunFrames(2);
    auto pieces = FindObject("Level/FullBoard/Pieces");
    // Counts on from the pieces that the scene already has. Piece 100 goes to column 1 and row 11,
    // at (-3, -1).
    for (int i = pieces->ChildCount(); i < 120; i++)
        Instantiate("Board/Red", pieces)->SetLocalPosition({float(i % 9) - 4, float(i / 9) - 12});
    for (auto& piece : pieces->Children())
        for (auto picture : {"Pictures/Effects/Star", "Pictures/Effects/Leaf"}) {
            auto attachment = piece->AddChild("Attachment")->Add<Sprite>();
            attachment->SetImage(Resources->Load<Picture>(picture));
            // The attachments use the same material object as their piece, not one of their own.
            attachment->SetSharedMaterial(piece->Find<Sprite>()->SharedMaterial());
            attachment->Object().SetLocalPosition({0.2f, -0.2f});
            attachment->Object().SetLocalScale(0.4f);
        }
    for (int i = 0; i < 40; i++) {
        auto emitter = SceneObject::Make("Sparks", FindObject("Level/FullBoard"))->Add<Emitter>();
        emitter->Object().SetLocalPosition({float(i % 8) * 72 - 250, float(i / 8) * 72 - 250});
        emitter->Object().SetLocalScale(72);
        emitter->Images = {Resources->Load<Picture>("Pictures/Effects/Spark")};
        emitter->Looping = true;
        emitter->Rate = 12;
    }
    // The rectangles are counted anew each time, because i counts the instances and not the
    // rectangles that they bring.
    for (int i = 0; FindComponents<UIRect>().size() < 150; i++)
        Instantiate("Interface/BoosterSlot", FindObject("Level"))
            ->Find<UIRect>()
            ->SetPosition({float(i) * 40 - 600, -300});
    RunFrames(150);
    // The workers finish before the last ten frames, so that their jobs don't run into the
    // measurement.
    FinishWorkers();
    RunFrames(10);
    return FindComponent<Camera>();
}

// All that the engine does in a frame, but for the graphics driver.
void LevelFrame(benchmark::State& state) {
    auto camera = BusyLevel();
    // Has to be read before the camera is switched off, while the last frame is still one that was
    // drawn. The counters for draw calls and triangles therefore describe that frame and not the
    // measured ones.
    auto drawn = LastDraw();
    // The frame itself draws nothing, since it is painted below.
    camera->SetEnabled(false);
    ScenePainter painter;
    DrawList list;
    auto frame = [&] {
        RunFrame(1.f / 60);
        list.Begin(camera.Get(), camera->ProjectionMatrix() * camera->ViewMatrix(), {0, 0, 1280, 720});
        painter.Paint(list, camera.Get());
    };
    // The list and the painter are kept between frames, and these rounds let them grow before
    // allocations are counted.
    for (int i = 0; i < 200; i++) frame();
    auto before = allocations::Count();
    for (auto _ : state) frame();
    state.counters["allocations"] = double(allocations::Count() - before);
    state.counters["draw calls"] = double(drawn.drawCalls);
    state.counters["triangles"] = double(drawn.triangles);
    CloseScreen();
}
BENCHMARK(LevelFrame)->Unit(benchmark::kMicrosecond);

// From nothing to a level with all its pictures.
void ColdStart(benchmark::State& state) {
    for (auto _ : state) {
        // OpenScreen resets the engine, so a round doesn't build on the scene of the one before.
        OpenScreen("content");
        LoadScene("Look");
        RunFrames(3);
        FinishWorkers();
        RunFrame(1.f / 60);
    }
    CloseScreen();
}
// Real time is used because the processor time of this thread would leave out the waiting for the
// workers.
BENCHMARK(ColdStart)->Unit(benchmark::kMillisecond)->UseRealTime();
}

/*
 * Paints small scenes through a draw list without a display and checks what was painted and in
 * which order. Marks and panes write the name of their object into the shared journal when the
 * painter calls them. Painted gathers the scene into the list, has the painter go through it and
 * takes the journal, so a single string shows both what was left out and what came first.
 */
#include "engine/render/scene_painter.h"
#include "engine/ui/canvas.h"
#include "tests/engine/scene/probe.h"
#include <stdexcept>

using namespace engine;

namespace {

// Writes down that it was painted.
class Mark : public Renderer {
public:
    // The name picks the fault: "boundless" throws while its bounds are asked for, "broken" only
    // while it paints. Neither may keep the others from being painted.
    Bounds WorldBounds() const override {
        if (Object().Name() == "boundless") throw std::runtime_error("no bounds");
        return {Object().Position(), {1, 1, 1}};
    }
    void Paint(Painter&) override {
        if (Object().Name() == "broken") throw std::runtime_error("no paint");
        journal->Write(Object().Name());
    }
};
class Pane : public Component, public Drawable {
public:
    // This alone decides with which camera the pane is painted. A null Viewer puts it into the
    // pass without a camera.
    std::optional<DrawPlace> Place() const override { return DrawPlace{Viewer, 0, 1}; }
    void Paint(Painter&) override { journal->Write(Object().Name()); }
    const Camera* Viewer = nullptr;
};
const Register<Mark> mark("Mark");
const Register<Pane> pane("Pane");

class ScenePainterTest : public SceneTest {
protected:
    // The first Take throws away what was written before, so the answer holds this one painting.
    // The view is square, 100 by 100.
    std::string Painted(const Camera* seen) {
        journal->Take();
        list.Begin(seen, {}, {0, 0, 100, 100});
        painter.Paint(list, seen);
        return journal->Take();
    }
    Ref<Mark> AddMark(const char* name, Vector3 place = {}, Ref<SceneObject> parent = {}) {
        auto made = Make(name, parent)->Add<Mark>();
        made->Object().SetPosition(place);
        return made;
    }
    ScenePainter painter;
    DrawList list;
};

}

// Each in its place, without a display.
TEST_F(ScenePainterTest, PaintsWhatACameraSees) {
    Log->SetOutput(false);
    auto camera = Make("Camera")->Add<Camera>();
    // The mask has a bit for each layer. 1 is the bit of layer 0, so a mark on layer 1 is not
    // seen.
    camera->Mask = 1;
    // A negative near plane lets the camera see behind itself: the mark at -4 is painted, the one
    // at -6 is not.
    camera->Near = -5;
    AddMark("broken");
    AddMark("boundless");
    AddMark("near", {0, 0, -4});
    AddMark("far", {0, 0, 4});
    AddMark("behind", {0, 0, -6});
    AddMark("beside", {12, 0});
    AddMark("edge", {8.8f, 5});
    AddMark("hidden")->Object().SetActive(false);
    AddMark("off")->SetEnabled(false);
    AddMark("on another layer")->Object().SetLayer(1);
    auto doomed = AddMark("doomed");
    auto canvas = Make("canvas"), overlay = Make("overlay"), inner = Make("inner", overlay);
    canvas->Add<Pane>()->Viewer = camera.Get();
    overlay->Add<Pane>();
    inner->Add<Pane>()->Viewer = camera.Get();
    AddMark("element", {}, canvas);
    AddMark("after");
    Destroy(doomed);
    // The canvas shows until the end of the frame.
    Destroy(canvas);
    // The farthest comes first: z 4, then those at z 0 in the order they were made, then z -4, and
    // the panes last. The pane "inner" goes by its own viewer, not by that of its parent.
    EXPECT_EQ(Painted(camera.Get()), "far, edge, after, near, canvas, inner");
    EXPECT_EQ(Painted(nullptr), "overlay");

    // So it is with masks.
    auto mask = Make("mask")->Add<SpriteMask>();
    mask->Image = Picture::From(Texture::FromPixels(1, 1, {0, 0, 0, 0}));
    auto cut = Make("cut")->Add<Sprite>();
    cut->SetImage(mask->Image);
    cut->Masking = MaskMode::Outside;
    for (int layer : {0, 1}) {
        mask->Object().SetLayer(layer);
        Painted(camera.Get());
        // Only the calls in the list count here, not the journal. The camera sees layer 0 alone,
        // so layer 0 gives 1 - 0 = 1 call and layer 1 gives none.
        EXPECT_EQ(std::ranges::count(list.calls, DrawCall::AddSpriteMask, &DrawCall::kind), 1 - layer);
    }
    Log->SetOutput(true);
}

// Its parts are all as far away as it is, but for the last digit of a float.
TEST_F(ScenePainterTest, AFigureThatFacesTheCameraKeepsItsFaceAtAnyDistance) {
    auto camera = Make("Camera")->Add<Camera>();
    auto figure = Make("figure");
    figure->Add<SortingGroup>();
    // Camera and figure share one rotation, and the parts have a local z of 0, so their depths
    // differ by rounding alone.
    auto view = FromAngles({31.7f, 12.3f, 0});
    camera->Object().SetRotation(view);
    figure->SetRotation(view);
    AddMark("face", {}, figure)->Object().SetLocalPosition({0.1f, 0.62f, 0});
    AddMark("eye", {}, figure)->Object().SetLocalPosition({-0.24f, 0.3f, 0});
    for (int i = 0; i < 200; i++) {
        // The distance runs from 10.0005 to 10.1995 along the view, so that the rounding falls
        // differently each time.
        figure->SetPosition(view * Vector3(0, 0, 10.0005f + 0.001f * float(i)));
        ASSERT_EQ(Painted(camera.Get()), "face, eye") << i;
    }
}

// An effect on a button is lifted over all windows, but goes and fades with its own.
TEST_F(ScenePainterTest, WhatWasGivenASortingLayerLeavesItsCanvas) {
    auto screen = Make("screen"), part = Make("part", screen), window = Make("window");
    for (auto& canvas : {screen, part, window}) canvas->Add<Canvas>();
    window->Find<Canvas>()->SortingOrder = 1;
    auto sparks = AddMark("sparks", {}, part);
    // Without a sorting layer the order counts only within the canvas: 2 does not lift the sparks
    // over the window, whose order is 1.
    sparks->SetSortingOrder(2);
    AddMark("text", {}, part);
    AddMark("button", {}, window);
    RunFrames(2);
    EXPECT_EQ(Painted(nullptr), "sparks, text, button");
    sparks->SetSortingLayer("FTUE");
    EXPECT_EQ(Painted(nullptr), "text, button, sparks");
    auto group = screen->Add<CanvasGroup>();
    group->Alpha = 0;
    EXPECT_EQ(Painted(nullptr), "button");
    group->Alpha = 1;
    part->Find<Canvas>()->SetEnabled(false);
    EXPECT_EQ(Painted(nullptr), "button");
}

#include "engine/render/scene_painter.h"
#include "tests/engine/scene/probe.h"
#include <stdexcept>

using namespace engine;

namespace {

class Mark : public Renderer { // writes down that it was painted
public:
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
    std::optional<DrawPlace> Place() const override { return DrawPlace{Viewer, 0, 1}; }
    void Paint(Painter&) override { journal->Write(Object().Name()); }
    const Camera* Viewer = nullptr;
};
const Register<Mark> mark("Mark");
const Register<Pane> pane("Pane");

using ScenePainterTest = SceneTest;

}

// Each in its place, without a display.
TEST_F(ScenePainterTest, PaintsWhatACameraSees) {
    Log->SetOutput(false);
    auto camera = Make("Camera")->Add<Camera>();
    camera->Mask = 1;
    camera->Near = -5;
    ScenePainter painter;
    DrawList list;
    auto painted = [&](const Camera* seen) {
        journal->Take();
        list.Begin(seen, {}, {0, 0, 100, 100});
        painter.Paint(list, seen);
        return journal->Take();
    };
    auto add = [&](const char* name, Vector3 place = {}, Ref<SceneObject> parent = {}) {
        auto made = Make(name, parent)->Add<Mark>();
        made->Object().SetPosition(place);
        return made;
    };
    add("broken");
    add("boundless");
    add("near", {0, 0, -4});
    add("far", {0, 0, 4});
    add("behind", {0, 0, -6});
    add("beside", {12, 0});
    add("edge", {8.8f, 5});
    add("hidden")->Object().SetActive(false);
    add("off")->SetEnabled(false);
    add("on another layer")->Object().SetLayer(1);
    auto doomed = add("doomed");
    auto canvas = Make("canvas"), overlay = Make("overlay"), inner = Make("inner", overlay);
    canvas->Add<Pane>()->Viewer = camera.Get();
    overlay->Add<Pane>();
    inner->Add<Pane>()->Viewer = camera.Get();
    add("element", {}, canvas);
    add("after");
    Destroy(doomed);
    Destroy(canvas); // shows until the end of the frame
    EXPECT_EQ(painted(camera.Get()), "far, edge, after, near, canvas, inner");
    EXPECT_EQ(painted(nullptr), "overlay");

    // So it is with masks.
    auto mask = Make("mask")->Add<SpriteMask>();
    mask->Image = Picture::From(Texture::FromPixels(1, 1, {0, 0, 0, 0}));
    auto cut = Make("cut")->Add<Sprite>();
    cut->SetImage(mask->Image);
    cut->Masking = MaskMode::Outside;
    for (int layer : {0, 1}) {
        mask->Object().SetLayer(layer);
        painted(camera.Get());
        EXPECT_EQ(std::ranges::count(list.calls, DrawCall::AddSpriteMask, &DrawCall::kind), 1 - layer);
    }
    Log->SetOutput(true);
}

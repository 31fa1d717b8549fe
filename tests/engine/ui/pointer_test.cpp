/*
 * Checks which objects hear which pointer events, and in what order, by playing touches and mouse
 * moves onto a small menu and comparing a journal with an expected string. The fixture builds the
 * menu from a template. Scripted input goes through the engine's frames to the pointer, which
 * calls the listener component, and that writes object name and event into the journal. Selection
 * and the pointer's settings last through a test, so each step starts from what the step before
 * left. One test asks directly which elements lie at a point.
 */
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/render/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// Writes down what it hears, under its object's name.
class PointerEar : public Component, public PointerListener {
public:
    // These names are the keys that the templates below set, as in "PointerEar": {"Drags": true}.
    // An ear without keys still hears down and up, as Menu does.
    void Describe(Fields& fields) override { ENGINE_FIELDS(Clicks, Drags, Selectable); }
    bool Clicks = false, Drags = false, Selectable = false;
    bool TakesClicks() const override { return Clicks; }
    bool TakesDrags() const override { return Drags; }
    bool TakesSelection() const override { return Selectable; }
    void OnPointerEnter(const PointerEvent& event) override { Write("enter", event); }
    void OnPointerLeave(const PointerEvent& event) override { Write("leave", event); }
    void OnPointerDown(const PointerEvent& event) override { Write("down", event); }
    void OnPointerUp(const PointerEvent& event) override { Write("up", event); }
    void OnPointerClick(const PointerEvent& event) override { Write("click", event); }
    void OnDragBegin(const PointerEvent& event) override { Write("drag", event); }
    void OnDragEnd(const PointerEvent& event) override { Write("drop", event); }
    // The two selection calls bring no event, so their lines carry no finger number.
    void OnSelected() override { journal->Write(Object().Name() + " selected"); }
    void OnDeselected() override { journal->Write(Object().Name() + " deselected"); }

private:
    void Write(const std::string& what, const PointerEvent& event) {
        // Finger 0 is written without a number: it gives "A down" where finger 1 gives "A down1".
        journal->Write(Object().Name() + " " + what + (event.finger ? std::to_string(event.finger) : ""));
    }
};
// Makes the component known by this string, through which the templates create it.
const Register<PointerEar> pointerEar("PointerEar");

class PointerTest : public ContentFolderTest {
protected:
    PointerTest() {
        Write("Layers.json", R"({"objectLayers": ["Default", "UI"], "sortingLayers": ["Default", "UI"]})");
        // Buttons of 100 by 100 at 100, 300 and 500 pixels from the left.
        menu = Build(R"({
            "name": "Menu", "Canvas": {}, "PointerEar": {}, "CanvasGroup": {},
            "children": [
                {"name": "List", "UIRect": {"Anchor": "BottomLeft", "Size": [600, 720], "Pivot": [0, 0]}, "PointerEar": {"Drags": true}, "children": [
                    {"name": "A", "UIRect": {"Left": 100, "Bottom": 100}, "PointerEar": {"Clicks": true, "Selectable": true}, "children": [
                        {"name": "Icon", "UIRect": {"Size": [40, 40]}, "Image": {}}
                    ]},
                    {"name": "B", "UIRect": {"Left": 300, "Bottom": 100}, "PointerEar": {"Clicks": true, "Selectable": true}}
                ]},
                {"name": "C", "UIRect": {"Left": 700, "Bottom": 100}, "PointerEar": {"Clicks": true}}
            ]
        })");
        // A canvas just made isn't found at a point until a frame has run, as ElementsAtAPixel
        // shows with its second canvas. These frames bring the menu past that.
        RunFrames(2);
    }
    Ref<SceneObject> Build(std::string_view json) {
        auto read = Template::Read(json, "Menu.template");
        return Instantiate(read, {}, read->Name());
    }
    // Plays a script to its end and answers what was heard meanwhile.
    std::string Play(std::string_view script) {
        // Drops what was written before, so that the answer holds this script alone.
        journal->Take();
        Input->Play(script);
        EXPECT_TRUE(RunUntil([] { return !Input->Playing(); }));
        return journal->Take();
    }
    std::string At(Vector2 point) {
        std::string names;
        // Joined in the order the pointer gives, topmost first, so the string shows the stacking
        // as well as the hits.
        for (auto& element : Pointer->ElementsAt(point)) names += (names.empty() ? "" : " ") + element->Name();
        return names;
    }
    Ref<SceneObject> menu;
};

}

TEST_F(PointerTest, OrderOfEvents) {
    struct Case {
        const char *script, *heard;
    };
    // The cases share one menu and one selection, so their order matters: the second expects no "A
    // selected" because the first left A selected. In the first, the press lands on Icon, which
    // has no ear, and its parent A hears it. C covers 700 to 800, outside List's 600, so a drag
    // from it finds no taker. Going from C to free ground writes no "Menu enter", since Menu is
    // C's parent and the finger was within it already.
    for (auto [script, heard] : std::initializer_list<Case>{
             {"click 150 150", "A down, A selected, A up, A click"},
             // The finger moves less than 25 pixels. The element is still selected.
             {"press 110 110\nwait 0.1\nmove 120 120\nrelease", "A down, A up, A click"},
             {"press 150 150\nmove 160 150\nmove 205 150\nrelease", "A down, A leave, List drag, A up, List drop"},
             {"click 350 150", "A deselected, B down, B selected, B up, B click"},
             // The click lies beside all buttons.
             {"click 650 20", "B deselected, Menu down, Menu up"},
             {"press 750 150\nmove 750 300\nrelease", "C down, C leave, C up"},
             // Nobody takes the drag.
             {"press 750 150\nmove 750 300\nmove 790 110\nrelease", "C down, C leave, C enter, C up, C click"},
             {"press 650 20\nmove 750 150\nrelease", "Menu down, C enter, Menu up, C leave"},
             {"press 750 150\nmove 350 150\nrelease",
              "C down, C leave, B enter, List enter, C up, B leave, List leave"},
         })
        EXPECT_EQ(Play(script), heard) << script;

    // With a threshold of 5, a move of 6 pixels is a drag. The point 116 110 is still inside A, so
    // the leave comes from the start of the drag and not from crossing the edge.
    Pointer->DragThreshold = 5;
    EXPECT_EQ(Play("press 110 110\nmove 116 110\nrelease"), "A down, A selected, A leave, List drag, A up, List drop");
}

TEST_F(PointerTest, SeveralFingers) {
    auto frame = [](std::initializer_list<Touch> touches) {
        journal->Take();
        // The touches of one call are reported together, before the single frame that handles
        // them.
        for (auto& touch : touches) Input->ReportTouch(touch.finger, touch.phase, touch.position);
        RunFrame(1.f / 60);
        return journal->Take();
    };
    // The fingers share one selection: within the frame A gets it from finger 0 and loses it to B
    // under finger 1.
    EXPECT_EQ(frame({{0, TouchPhase::Began, {150, 150}}, {1, TouchPhase::Began, {350, 150}}}),
              "A down, A selected, A deselected, B down1, B selected");
    EXPECT_TRUE(Pointer->IsOverInterface(1));
    EXPECT_FALSE(Pointer->IsOverInterface(2));
    // 150 pixels is far beyond the threshold. The drag of finger 0 leaves the press of finger 1
    // alone, so B can still be clicked in the next step.
    EXPECT_EQ(frame({{0, TouchPhase::Moved, {150, 300}}}), "A leave, List drag");
    EXPECT_EQ(frame({{1, TouchPhase::Ended, {350, 150}}}), "B up1, B click1");
    // A cancelled finger ends its drag like a lifted one: the pressed A gets its up, then List its
    // drop.
    EXPECT_EQ(frame({{0, TouchPhase::Cancelled, {150, 150}}}), "A up, List drop");
    EXPECT_EQ(frame({{1, TouchPhase::Began, {150, 150}}}), "B deselected, A down1, A selected");
    EXPECT_EQ(frame({{1, TouchPhase::Cancelled, {150, 150}}}), "A up1") << "the system took the finger away: no click";
}

TEST_F(PointerTest, WhatGoesWhilePressed) {
    auto a = menu->Child("List/A"), list = menu->Child("List");
    // The act runs while "A down" is being written. A is hidden from then on and gets neither
    // selection, up nor click.
    journal->acts["A down"] = [&] { a->SetActive(false); };
    EXPECT_EQ(Play("click 150 150"), "A down");
    EXPECT_EQ(Pointer->Selected(), nullptr);
    a->SetActive(true);

    // The object goes at the end of the frame, but for the finger it has gone already.
    journal->acts = {{"A up", [&] { Destroy(a); }}};
    // Assigning the whole map dropped the first act, so A is pressed normally again. It is
    // destroyed in its own up, and the click that would follow isn't sent.
    EXPECT_EQ(Play("click 150 150"), "A down, A selected, A up");
    // With A gone the press falls to its parent List, which takes drags but no clicks.
    EXPECT_EQ(Play("click 150 150"), "List down, List up");

    journal->acts = {{"List drag", [&] { DestroyNow(list); }}};
    // B goes together with its parent List in the middle of the drag, so neither "B up" nor "List
    // drop" follows. The finger itself lives on: it enters C, and leaves it when lifted.
    EXPECT_EQ(Play("press 350 150\nmove 400 150\nmove 750 150\nrelease"),
              "B down, B selected, B leave, List drag, C enter, C leave");

    journal->acts = {{"C down", [] { Pointer->Enabled = false; }}};
    EXPECT_EQ(Play("press 750 150\nwait 0.1\nrelease"), "C down, C up") << "whatever is pressed is let go";
    EXPECT_EQ(Play("click 750 150"), "");
    EXPECT_EQ(Logged(), "");
}

// What lies at a pixel counts as it is drawn: by canvas, in the order of the tree, inside its masks.
TEST_F(PointerTest, ElementsAtAPixel) {
    // Icon is 40 wide in the middle of A and covers 130 to 170, so it is hit at 150 but not at
    // 110.
    EXPECT_EQ(At({150, 150}), "Icon A List Menu");
    EXPECT_EQ(At({110, 110}), "A List Menu");
    EXPECT_EQ(At({1300, 110}), "");

    // Window cuts Wide from 300 down to 120 pixels. Veil takes itself and Hint out of the
    // pointer's way, while Own ignores its parents' groups and can be hit from 0, 500 to 100, 600.
    // Through has an ear, but its image catches nothing, so it isn't listed.
    auto over = Build(R"({
        "name": "Over", "Canvas": {"SortingOrder": 1},
        "children": [
            {"name": "Window", "UIRect": {"Anchor": "BottomLeft", "Size": [120, 720], "Pivot": [0, 0]}, "UIMask": {}, "children": [
                {"name": "Wide", "UIRect": {"Anchor": "BottomLeft", "Size": [300, 300], "Pivot": [0, 0]}, "Image": {}}
            ]},
            {"name": "Veil", "CanvasGroup": {"BlocksPointer": false}, "UIRect": {"Anchor": "Stretch"}, "Image": {}, "children": [
                {"name": "Hint", "UIRect": {"Anchor": "Stretch"}, "Image": {}},
                {"name": "Own", "CanvasGroup": {"IgnoreParents": true}, "UIRect": {"Left": 0, "Bottom": 500}, "Image": {}}
            ]},
            {"name": "Through", "UIRect": {"Anchor": "Stretch"}, "Image": {"CatchesPointer": false}, "PointerEar": {}}
        ]
    })");
    EXPECT_EQ(At({110, 110}), "") << "what shows from the next frame on hides already what lies below";
    EXPECT_EQ(At({150, 150}), "Icon A List Menu");
    RunFrames(1);
    EXPECT_EQ(At({110, 110}), "Wide A List Menu");
    EXPECT_EQ(At({150, 150}), "Icon A List Menu") << "outside the mask";
    EXPECT_EQ(At({50, 550}), "Own List Menu");
    // The sorting order counts at once, without a frame in between.
    over->Find<Canvas>()->SortingOrder = -1;
    EXPECT_EQ(At({110, 110}), "A List Menu Wide");

    auto camera = Make("Camera")->Add<Camera>();
    camera->Object().SetPosition({0, 0, -10});
    auto seen = over->Find<Canvas>();
    // The highest order here, and still it doesn't lift a camera's canvas above one drawn without
    // a camera.
    seen->SortingOrder = 5;
    seen->Mode = CanvasMode::Camera;
    seen->Viewer = camera;
    RunFrames(1);
    EXPECT_EQ(At({110, 110}), "A List Menu Wide") << "what a camera shows lies below what is over everything";
    camera->Depth = Camera::OverInterface;
    EXPECT_EQ(At({110, 110}), "Wide A List Menu") << "unless it draws over that, too";
    // The objects of Over name no layer in their template, so a mask of UI alone leaves them out.
    camera->PointerMask = MaskOf({"UI"});
    EXPECT_EQ(At({110, 110}), "A List Menu");
}

TEST_F(PointerTest, AMouseWithoutFingers) {
    Device->IsMobile = false;
    // A mouse hovers: C and its parent Menu are entered before anything is pressed, the inner one
    // first. Moving from C to free ground then writes no second "Menu enter".
    EXPECT_EQ(Play("move 750 150\nwait 0.1\nclick 750 150\nmove 650 20"),
              "C enter, Menu enter, C down, C up, C click, C leave");
    EXPECT_TRUE(Pointer->IsOverInterface());
    Input->ReportMouse({160, 160});
    // These frames work off the new position before counting starts. After them nothing moves, and
    // ten more frames must not allocate.
    RunFrames(3);
    auto before = allocations::Count();
    RunFrames(10);
    EXPECT_EQ(allocations::Count(), before) << "at rest";
}

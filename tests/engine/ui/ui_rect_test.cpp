/*
 * Checks that the numbers describing a rectangle, its anchors, pivot, position, size and offsets,
 * agree with each other and with its corners on the screen. The tests build a small tree under a
 * canvas, change a number, a parent or the screen, and read back either the rectangle's values or
 * its edges as text. Setters take hold at once, so their results are read without a frame, while
 * values written straight into fields wait for the next one. On the fixture's screen of 1280 by
 * 720 the centre is at 640, 360, from which many expected edges can be worked out.
 */
#include "engine/animation/clip_player.h"
#include "engine/render/screen.h"
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"
#include "engine/ui/canvas.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class UIRectTest : public ContentFolderTest {
protected:
    UIRectTest() { Screen->SetSize(1280, 720); }
    Ref<UIRect> MakeRect(std::string name, Ref<SceneObject> parent) {
        // A fresh rectangle is 100 by 100 and hangs by its middle from the middle of its parent,
        // which gives 590 310 690 410 under the canvas.
        return Make(std::move(name), parent)->Add<UIRect>();
    }
    Ref<UIRect> MakeCanvas() {
        Make("Canvas")->Add<Canvas>();
        // Canvas was the one component added, and the rectangle found here came with it.
        return FindObject("Canvas")->Find<UIRect>();
    }
};

// Left, bottom, right and top on the screen, under a canvas of one unit a pixel.
std::string Edges(const Ref<UIRect>& rect) {
    // Corner 0 is the lower left and corner 2 the upper right. The two describe the whole
    // rectangle just as long as it isn't turned.
    Vector3 corners[4];
    rect->WorldCorners(corners);
    std::string text;
    // Rounded to hundredths, so that float noise doesn't spoil a comparison of strings.
    for (float edge : {corners[0].x, corners[0].y, corners[2].x, corners[2].y})
        text += (text.empty() ? "" : " ") + ToText(std::round(edge * 100) / 100);
    return text;
}
void ExpectNear(Vector2 value, Vector2 wanted, const char* what) {
    EXPECT_NEAR(value.x, wanted.x, 1e-3f) << what;
    EXPECT_NEAR(value.y, wanted.y, 1e-3f) << what;
}

}

// Whatever is written, everything else follows on the next line, that of the child too.
TEST_F(UIRectTest, AllNumbersAgreeWhicheverIsWritten) {
    constexpr Vector2 screens[] = {{1280, 720}, {2340, 1080}, {1024, 768}};
    // Each entry writes through one setter and leaves the other numbers to the rectangle. The last
    // two move the object instead, so the way back from object to rectangle is tried as well.
    const std::pair<const char*, void (*)(UIRect&)> writes[] = {
        {"position",
         [](UIRect& rect) {
             rect.SetPosition({-30, 12});
         }},
        {"size difference",
         [](UIRect& rect) {
             rect.SetSizeDelta({-40, 60});
         }},
        {"size",
         [](UIRect& rect) {
             rect.SetSize({300, 200});
         }},
        {"lower left offset",
         [](UIRect& rect) {
             rect.SetOffsetMin({20, 30});
         }},
        {"upper right offset",
         [](UIRect& rect) {
             rect.SetOffsetMax({-25, 45});
         }},
        {"anchors",
         [](UIRect& rect) {
             rect.SetAnchors({0, 0.25f}, {1, 0.75f});
         }},
        {"pivot",
         [](UIRect& rect) {
             rect.SetPivot({0, 1});
         }},
        {"the object's place",
         [](UIRect& rect) {
             rect.Object().SetLocalPosition({77, -5, 3});
         }},
        {"its place in the world",
         [](UIRect& rect) {
             rect.Object().SetPosition({500, 100, 0});
         }},
    };
    auto canvas = MakeCanvas();
    auto rect = MakeRect("Rect", &canvas->Object()), child = MakeRect("Child", &rect->Object());
    // Stretched over its parent with a margin of 10 on each side, so the child's corners show
    // whether it followed.
    child->SetAnchors({0, 0}, {1, 1});
    child->SetOffsetMin({10, 10});
    child->SetOffsetMax({-10, -10});
    for (Vector2 screen : screens) {
        Screen->SetSize(int(screen.x), int(screen.y));
        // The canvas must have the new size already, though no frame has run since the screen
        // changed.
        ExpectNear(canvas->Size(), screen, "the canvas");
        for (auto [what, write] : writes) {
            // The same start for each write, so that no entry builds on the one before. At 1280 by
            // 720 the anchors span 320 by 360, and the size difference of 50, -40 makes that 370
            // by 320.
            rect->SetAnchors({0.25f, 0.5f}, {0.5f, 1});
            rect->SetPivot({0.25f, 0.75f});
            rect->SetPosition({7, 8});
            rect->SetSizeDelta({50, -40});
            write(*rect);

            Vector3 corners[4], inner[4];
            rect->WorldCorners(corners);
            child->WorldCorners(inner);
            // Anchors are fractions of the parent, here the canvas: 0.25 of 1280 is 320. A corner
            // is its anchor's point plus its offset.
            auto at = [&](Vector2 anchor) { return Vector2{anchor.x * screen.x, anchor.y * screen.y}; };
            ExpectNear(corners[0].XY(), at(rect->AnchorMin()) + rect->OffsetMin(), what);
            ExpectNear(corners[2].XY(), at(rect->AnchorMax()) + rect->OffsetMax(), what);
            ExpectNear(corners[2].XY() - corners[0].XY(), rect->Size(), what);
            ExpectNear(rect->OffsetMax() - rect->OffsetMin(), rect->SizeDelta(), what);
            Vector2 pivot = rect->Pivot(), size = rect->Size();
            // The object stands at the pivot. With a pivot of 0.25 and a width of 370 that is 92.5
            // to the right of the left edge.
            ExpectNear(rect->Object().Position().XY(), corners[0].XY() + Vector2{pivot.x * size.x, pivot.y * size.y},
                       what);
            ExpectNear(inner[0].XY(), corners[0].XY() + Vector2{10, 10}, what);
            ExpectNear(inner[2].XY(), corners[2].XY() - Vector2{10, 10}, what);
        }
    }
}

// Compared without tolerance: numbers have to be kept as they were written. Worked out again from
// the edges on a screen of 1023 by 767, values like 0.1 or 33.3 could come back a rounding step
// off.
TEST_F(UIRectTest, WhatIsWrittenIsReadExactly) {
    auto rect = MakeRect("Rect", &MakeCanvas()->Object());
    rect->SetAnchors({0, 0}, {1, 0.3f});
    rect->SetPosition({0.1f, 0.7f});
    rect->SetSizeDelta({-0.3f, 33.3f});
    Screen->SetSize(1023, 767);
    EXPECT_EQ(rect->Position(), Vector2(0.1f, 0.7f));
    EXPECT_EQ(rect->SizeDelta(), Vector2(-0.3f, 33.3f));
}

TEST_F(UIRectTest, ClipsMoveFromTheAnchors) {
    auto panel = MakeRect("Panel", &MakeCanvas()->Object());
    auto icon = MakeRect("Icon", &panel->Object());
    // Hung from the panel's upper right corner. When the panel grows below, the icon moves along
    // with that corner, but its position, measured from there, must stay.
    icon->SetAnchors({1, 1}, {1, 1});
    icon->SetPosition({-20, 5});
    // Both keys hold 3, so the result doesn't depend on the moment. The 3 is added to the -20 that
    // stood there, which gives -17, and further frames don't add it again. There is no curve for
    // y, which stays 5.
    Write("Nudge.clip", R"({"length": 1, "loop": true, "moves": {"Icon": {"position.x": [[0, 3], [1, 3]]}}})");
    auto player = panel->Object().Add<ClipPlayer>();
    player->Clips = {Resources->Load<Clip>("Nudge")};
    player->Play();
    RunFrames(2);
    EXPECT_EQ(icon->Position(), Vector2(-17, 5));
    panel->SetSize({500, 300});
    RunFrames(1);
    EXPECT_EQ(icon->Position(), Vector2(-17, 5));
}

// Clips write into fields without a word.
TEST_F(UIRectTest, WrittenFieldsTakeHoldInTheLayoutPhase) {
    // The next statement finds the field Size by its name and writes into its memory, past the
    // setter.
    auto rect = MakeRect("Rect", &MakeCanvas()->Object());
    *static_cast<Vector2*>(rect->GetType().FindField("Size")->In(rect.Get())) = {300, 200};
    // The layout phase of this frame picks the new Size up. 300 by 200 around the centre begins at
    // 640 - 150 = 490 and 360 - 100 = 260.
    RunFrames(1);
    EXPECT_EQ(Edges(rect), "490 260 790 460");
}

TEST_F(UIRectTest, TemplatesHangRectanglesFromEdgesAndAnchors) {
    // An edge key sets the distance from that edge of the parent, and "position" comes on top of
    // it: Left 40 with a position of 5 begins at 45. Between two anchors Size is added to their
    // span: 640 to 1280 with -20 leaves 10 on each side, so 650 to 1270.
    const std::pair<const char*, const char*> cases[] = {
        {R"("UIRect": {})", "590 310 690 410"},
        {R"("UIRect": {"Size": [300, 200]}, "position": [0, 60])", "490 320 790 520"},
        {R"("UIRect": {"Anchor": "Stretch"})", "0 0 1280 720"},
        {R"("UIRect": {"Anchor": "Stretch", "Top": 80, "Left": 20})", "20 0 1280 640"},
        {R"("UIRect": {"Left": 40, "Top": 36, "Size": [240, 150]})", "40 534 280 684"},
        {R"("UIRect": {"Right": 40, "Bottom": 36, "Size": [240, 150], "Pivot": [1, 0]})", "1000 36 1240 186"},
        {R"("UIRect": {"Left": 0, "Right": 0, "Top": 0, "Size": [0, 80]})", "0 640 1280 720"},
        {R"("UIRect": {"Left": 40, "Size": [100, 100]}, "position": [5, -10])", "45 300 145 400"},
        {R"("UIRect": {"Anchor": "BottomRight", "Size": [32, 32]})", "1264 -16 1296 16"},
        {R"("UIRect": {"Anchor": "Top", "Size": [200, 50], "Pivot": [0.5, 1]}, "position": [0, -10])",
         "540 660 740 710"},
        {R"("UIRect": {"AnchorMin": [0.5, 0], "AnchorMax": [1, 1], "Size": [-20, -20]})", "650 10 1270 710"},
    };
    auto canvas = MakeCanvas();
    for (auto [text, edges] : cases) {
        auto menu = Template::Read(std::string("{") + text + "}", "Menu.template");
        // Taken from the template before an object is made from it, and compared with the made one
        // below.
        auto aside = menu->Root().Find<UIRect>()->SizeDelta();
        auto made = Instantiate(menu, &canvas->Object())->Find<UIRect>();
        EXPECT_EQ(Edges(made), edges) << text;
        EXPECT_EQ(made->SizeDelta(), aside) << "read without making it: " << text;

        // A copy of a live one, and one that was kept as text, lie on it.
        made->SetPosition(made->Position() + Vector2{3, 4});
        // Copied after the shift by 3, 4, so a copy that fell back to the template's numbers would
        // lie off by just that.
        auto copy = Copy(made->Object(), &canvas->Object());
        EXPECT_EQ(Edges(copy->Find<UIRect>()), Edges(made)) << text;
        // From the live object to a template, to text and back through the reader, and the edges
        // must survive the whole round.
        auto again =
            Instantiate(Template::Read(Template::From(made->Object())->Write(), "Kept.template"), &canvas->Object());
        EXPECT_EQ(Edges(again->Find<UIRect>()), Edges(made)) << text;
    }
    EXPECT_EQ(Logged(), "");
}

// Created hooks may already measure: the whole tree is in place, though its canvas stands below other components.
TEST_F(UIRectTest, SizesAreKnownToCreatedHooks) {
    auto menu = Template::Read(R"({
        "Probe": {}, "Canvas": {}, "UIRect": {},
        "children": [{"name": "Bar", "UIRect": {"Anchor": "Stretch", "Left": 100}}]
    })",
                               "Menu.template");
    Vector2 seen;
    // The act runs inside Instantiate, so no frame has passed when Bar is measured. Stretched with
    // 100 off the left, it is 1280 - 100 = 1180 wide.
    journal->acts["Menu(Clone) created"] = [&] { seen = FindObject("Bar")->Find<UIRect>()->Size(); };
    Instantiate(menu);
    EXPECT_EQ(seen, Vector2(1180, 720));
}

TEST_F(UIRectTest, ANewParentGivesANewPlace) {
    auto canvas = MakeCanvas();
    auto panel = MakeRect("Panel", &canvas->Object()), rect = MakeRect("Rect", &canvas->Object());
    // With the position below, the panel's centre is at 740, 410, so it reaches from 540, 310 to
    // 940, 510. Rect hangs from its parent's upper left corner: 0, 720 on the canvas, 540, 510 on
    // the panel.
    panel->SetSize({400, 200});
    panel->SetPosition({100, 50});
    rect->SetAnchors({0, 1}, {0, 1});
    rect->SetPosition({60, -60});
    EXPECT_EQ(Edges(rect), "10 610 110 710");
    // The rectangle stays where it is in the world.
    rect->Object().SetParent(&panel->Object());
    EXPECT_EQ(Edges(rect), "10 610 110 710");
    // The centre of Rect is still at 60, 660. Less the panel's corner at 540, 510 that makes -480,
    // 150.
    ExpectNear(rect->Position(), {-480, 150}, "seen from the panel's corner");
    rect->SetPosition({60, -60});
    // Its own numbers stay.
    rect->Object().SetParent(&canvas->Object(), Keep::LocalValues);
    EXPECT_EQ(Edges(rect), "10 610 110 710");
    // The same 60, -60 now counts from the panel's corner: 540 + 60 and 510 - 60 put the centre at
    // 600, 450.
    rect->Object().SetParent(&panel->Object(), Keep::LocalValues);
    EXPECT_EQ(Edges(rect), "550 400 650 500");
}

// What is hidden follows too, and so do deep children. Nothing of it allocates.
TEST_F(UIRectTest, HiddenChildrenFollowTheirParent) {
    auto canvas = MakeCanvas();
    auto panel = MakeRect("Panel", &canvas->Object());
    auto last = panel;
    // Thirty rectangles inside each other, each 2 smaller than its parent in both directions.
    for (int i = 0; i < 30; i++) {
        last = MakeRect("Inner", &last->Object());
        last->SetAnchors({0, 0}, {1, 1});
        last->SetSizeDelta({-2, -2});
    }
    panel->Object().SetActive(false);
    // The count is taken around the one setter, which has to pass the new size down through thirty
    // hidden levels.
    auto before = allocations::Count();
    panel->SetSize({500, 300});
    EXPECT_EQ(allocations::Count(), before);
    // 500 - 30 * 2 = 440 and 300 - 30 * 2 = 240, known while the panel is still hidden.
    EXPECT_EQ(last->Size(), Vector2(440, 240));
    panel->Object().SetActive(true);
    EXPECT_EQ(Edges(last), "420 240 860 480");
}

TEST_F(UIRectTest, ScreenPointsAreFoundOnTurnedAndDistantRectangles) {
    auto canvas = MakeCanvas();
    auto rect = MakeRect("Rect", &canvas->Object());
    rect->SetSize({200, 20});
    // After a quarter turn the 200 by 20 covers 630 to 650 across and 260 to 460 upwards. So 640,
    // 450 lies inside, and 730, 360, which the unturned rectangle would hold, does not.
    rect->Object().SetLocalAngles({0, 0, 90});
    EXPECT_TRUE(rect->Contains({640, 450}, nullptr));
    EXPECT_FALSE(rect->Contains({730, 360}, nullptr));
    rect->Object().SetLocalScale(0);
    EXPECT_FALSE(rect->Contains({640, 360}, nullptr)) << "scaled to nothing";
    rect->Object().SetLocalScale(1);

    auto camera = Make("Camera")->Add<Camera>();
    camera->Orthographic = false;
    camera->Object().SetPosition({5, 6, -7});
    camera->Object().SetAngles({20, 30, 0});
    auto drawn = canvas->GetCanvas();
    drawn->Mode = CanvasMode::Camera;
    drawn->Viewer = camera;
    // Puts the canvas into the camera's view now, without waiting for a frame. Screen points then
    // map as before, though the camera stands aslant: 100 - 640 = -540 and 620 - 360 = 260.
    drawn->Fit();
    ExpectNear(*canvas->PointAt({100, 620}, camera), {-540, 260}, "on the canvas");
    EXPECT_TRUE(rect->Contains({640, 450}, camera));
    // Half a turn without another Fit: the canvas stays where it was put, now at the camera's
    // back. Even the rectangle's own centre must not be found there.
    camera->Object().SetAngles({20, 210, 0});
    EXPECT_FALSE(rect->Contains({640, 360}, camera)) << "behind the camera";
}

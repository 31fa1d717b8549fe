/*
 * Draws canvases and checks the pixels, places and costs that come out. Menus are written as JSON,
 * read as templates and instantiated; then frames run, and the picture is compared as a whole, by
 * single pixels reduced to their strong colours, or by rows of bytes. Other tests ask the canvas
 * and its rects directly, for instance how a reference size fits a screen or where a tween ends
 * after the screen has changed. A frame has to run between a change and a look at the pixels,
 * because a read sees the last picture drawn.
 */
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class CanvasTest : public DrawnTest {
protected:
    // Without a name of its own the object is called after the file name given here, which is why
    // a later test can wait for "Menu(Clone) start".
    Ref<SceneObject> Build(std::string_view json, Ref<SceneObject> parent = {}, std::string name = {}) {
        return Instantiate(Template::Read(json, "Menu.template"), parent, std::move(name));
    }
    // A menu that fills the screen with one colour.
    Ref<SceneObject> MakeMenu(const std::string& tint, Ref<SceneObject> parent = {}) {
        // The tint is put into the JSON as it stands, so it must be an array in JSON's own form,
        // such as "[1, 0, 0, 1]".
        return Build(R"({"Canvas": {}, "UIRect": {"Anchor": "Stretch"}, "Image": {"Tint": )" + tint + "}}", parent);
    }
    // Answers the strong parts of a colour as "R", "GB" and so on.
    std::string ColorAt(int x, int y) {
        // A part counts as strong above 0.5, so small differences in blending don't matter. Where
        // nothing is drawn the background answers "GB", which the tests below use as the sign of
        // an empty place.
        Color color = PixelAt(x, y);
        return std::string(color.r > 0.5f ? "R" : "") + (color.g > 0.5f ? "G" : "") + (color.b > 0.5f ? "B" : "");
    }
    // A whole row as bytes, for tests that need two pictures to be equal to the last step of a
    // colour, not just alike.
    std::vector<std::array<int, 3>> Bytes(int y) {
        std::vector<std::array<int, 3>> row;
        for (Color color : Row(y))
            row.push_back({RoundToEven(color.r * 255), RoundToEven(color.g * 255), RoundToEven(color.b * 255)});
        return row;
    }
};

}

TEST_F(CanvasTest, Interface) {
    MakeCamera()->Mask = MaskOf({"Default"});
    Build(R"({"Canvas": {}, "children": [
        // Borders that stay, panels without their middle, stretched as a whole, and too narrow for their borders.
        {"UIRect": {"Left": 20, "Top": 20, "Size": [96, 96]}, "Image": {"Picture": "Art/Panel"}},
        {"UIRect": {"Left": 130, "Top": 20, "Size": [300, 120]}, "Image": {"Picture": "Art/Panel"}},
        {"UIRect": {"Left": 450, "Top": 20, "Size": [300, 120]}, "Image": {"Picture": "Art/Panel", "FillCenter": false}},
        {"UIRect": {"Left": 770, "Top": 20, "Size": [300, 120]}, "Image": {"Picture": "Art/Panel", "Mode": "Simple"}},
        {"UIRect": {"Left": 1090, "Top": 20, "Size": [30, 120]}, "Image": {"Picture": "Art/Panel"}},

        {"UIRect": {"Left": 20, "Top": 160, "Size": [300, 150]}, "Image": {"Picture": "Art/Leaf", "Mode": "Tiled"}},
        {"UIRect": {"Left": 340, "Top": 160, "Size": [300, 150]}, "Image": {"Picture": "Art/Panel", "Mode": "Tiled"}},
        {"UIRect": {"Left": 660, "Top": 160, "Size": [300, 150]}, "Image": {"Picture": "Art/Disc", "KeepAspect": true, "Tint": [1, 0.6, 0.6, 1]}},
        {"UIRect": {"Left": 980, "Top": 160, "Size": [100, 150]}, "Image": {"Tint": [0.2, 0.2, 0.6, 0.5]}},
        {"UIRect": {"Left": 1100, "Top": 160, "Size": [160, 150]}, "RawImage": {"Source": "Art/Drop", "Part": [0, 0, 2, 0.5]}},

        {"name": "Bars", "UIRect": {"Left": 20, "Top": 330, "Size": [520, 150]}, "GridLayout": {"CellSize": [160, 40], "Spacing": [15, 15]}, "children": [
            {"UIRect": {}, "Image": {"Picture": "Art/Panel", "Mode": "Filled", "FillAmount": 0.4}},
            {"UIRect": {}, "Image": {"Picture": "Art/Panel", "Mode": "Filled", "FillAmount": 0.95, "Fill": "RightToLeft"}},
            {"UIRect": {}, "Image": {"Mode": "Filled", "FillAmount": 0.5, "Fill": "BottomToTop"}},
            {"UIRect": {}, "Image": {"Mode": "Filled", "FillAmount": 0.25, "Fill": "TopToBottom"}},
            {"UIRect": {}, "Image": {"Mode": "Filled", "FillAmount": 0}}
        ]},
        {"name": "Clocks", "UIRect": {"Left": 560, "Top": 330, "Size": [700, 110]}, "LineLayout": {"Spacing": 10}, "children": [
            {"UIRect": {}, "Image": {"Picture": "Art/Disc", "Mode": "Filled", "Fill": "Clockwise", "FillAmount": 0.1}},
            {"UIRect": {}, "Image": {"Picture": "Art/Disc", "Mode": "Filled", "Fill": "Clockwise", "FillAmount": 0.7}},
            {"UIRect": {}, "Image": {"Picture": "Art/Disc", "Mode": "Filled", "Fill": "CounterClockwise", "FillAmount": 0.7}},
            {"UIRect": {}, "Image": {"Picture": "Art/Disc", "Mode": "Filled", "Fill": "Clockwise", "FillAmount": 1}},
            {"angles": [0, 0, 30], "UIRect": {"Size": [80, 80]}, "Image": {"Picture": "Art/Panel"}},
            {"scale": [1, -1], "UIRect": {}, "Image": {"Picture": "Art/Drop"}}
        ]},

        // Masks: by rectangle, by shape, one in the other, and one whose picture stays unseen.
        {"UIRect": {"Left": 20, "Top": 500, "Size": [200, 100]}, "Image": {"Tint": [0, 0, 0, 0.2]}, "UIMask": {}, "children": [
            {"position": [-80, 0], "UIRect": {"Size": [160, 160]}, "Image": {"Picture": "Art/Leaf"}}
        ]},
        {"UIRect": {"Left": 240, "Top": 500, "Size": [200, 200]}, "Image": {"Picture": "Art/Drop", "Tint": [1, 1, 1, 0]}, "UIMask": {"ByShape": true}, "children": [
            {"UIRect": {"Anchor": "Stretch", "Top": 40}, "Image": {"Tint": [1, 0.8, 0.2, 1]}},
            {"UIRect": {"Size": [100, 60]}, "UIMask": {}, "children": [{"UIRect": {"Size": [150, 150]}, "Image": {"Picture": "Art/Disc"}}]},
            {"position": [0, -80], "UIRect": {"Size": [200, 20]}, "Image": {"Tint": [0.4, 0.2, 0.1, 1]}}
        ]},
        {"UIRect": {"Left": 460, "Top": 500, "Size": [150, 150]}, "Image": {"Picture": "Art/Disc"}, "UIMask": {"ByShape": true, "ShowImage": false}, "children": [
            {"UIRect": {"Anchor": "Stretch"}, "Image": {"Picture": "Art/Panel"}}
        ]},

        // Alpha goes down through groups, unless one of them stands for itself. What is transparent or hidden shows
        // nothing.
        {"UIRect": {"Left": 640, "Top": 500, "Size": [280, 110]}, "Image": {"Picture": "Art/Panel"}, "CanvasGroup": {"Alpha": 0.5}, "children": [
            {"position": [-80, 0], "UIRect": {"Size": [70, 70]}, "Image": {"Picture": "Art/Disc"}},
            {"UIRect": {"Size": [70, 70]}, "Image": {"Picture": "Art/Disc"}, "CanvasGroup": {"Alpha": 0.5}},
            {"position": [80, 0], "UIRect": {"Size": [70, 70]}, "Image": {"Picture": "Art/Disc"}, "CanvasGroup": {"IgnoreParents": true}},
            {"UIRect": {"Size": [300, 30]}, "Image": {}, "CanvasGroup": {"Alpha": 0}},
            {"UIRect": {"Size": [300, 30]}, "Image": {"enabled": false}},
            {"active": false, "UIRect": {"Size": [300, 30]}, "Image": {}}
        ]},

        // An inner canvas that sorts on its own lies over what comes later; one that doesn't is a part of the tree.
        {"UIRect": {"Left": 960, "Top": 500, "Size": [100, 100]}, "Canvas": {"OwnSorting": true, "SortingOrder": 1}, "Image": {"Picture": "Art/Disc"}},
        {"UIRect": {"Left": 1000, "Top": 540, "Size": [100, 100]}, "Canvas": {}, "Image": {"Picture": "Art/Leaf"}},
        {"UIRect": {"Left": 1040, "Top": 580, "Size": [100, 100]}, "Image": {"Picture": "Art/Drop"}}
    ]})");
    // The world lies below the interface.
    MakeSprite("Tile", {0, 0}, "AboveFTUE")->Size = {12.8f, 0.1f};
    RunFrames(2);
    // A picture or field that can't be read might only leave a gap in the picture; an empty log
    // rules out that something was reported on the way.
    EXPECT_EQ(Logged(), "");
    ExpectPicture("Interface");
}

// 150 elements with masks, fading groups and layouts: few draw calls, and at rest a frame allocates nothing.
TEST_F(CanvasTest, AnInterfaceAtRestCostsNoMemory) {
    MakeCamera();
    auto canvas = Make("Canvas")->Add<Canvas>();
    for (int i = 0; i < 15; i++) {
        auto panel = Build(R"({"UIRect": {}, "Image": {"Picture": "Art/Panel"}, "GridLayout": {"CellSize": [30, 30]}})",
                           &canvas->Object());
        // The panels stand 70 apart, from x = 100 for the first to 1080 for the last, so they
        // share one row of the screen.
        panel->SetPosition({100.f + float(i) * 70, 360});
        // Panel 3 gets a mask and, being odd, a fading group as well; the other odd panels have
        // the group alone. So masked, faded and plain panels come in turns, which is what makes it
        // hard to draw them together.
        if (i == 3) panel->Add<UIMask>();
        if (i % 2) panel->Add<CanvasGroup>()->Alpha = 0.8f;
        for (int k = 0; k < 9; k++) Build(R"({"UIRect": {}, "Image": {"Picture": "Art/Disc"}})", panel);
    }
    // Ten frames let layouts settle and buffers grow to their size, so that what is counted
    // afterwards is the cost of a frame at rest.
    RunFrames(10);
    EXPECT_LE(LastDraw().drawCalls, 3);
    // Count and frame stand side by side with nothing between them, as an allocation made by the
    // test itself would be counted too.
    auto before = allocations::Count();
    RunFrame(1.f / 60);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(CanvasTest, ScalesToItsReferenceSize) {
    struct Case {
        int width, height;
        float match;
        bool showAll;
        Vector2 size;
    };
    // With 2340 x 1080 and match 1 the scale is 1080 / 720 = 1.5, and the width becomes 2340 / 1.5
    // = 1560. Match 0 goes by the width: 1024 / 1280 = 0.8, and 768 / 0.8 = 960. Halfway, the
    // scales 2 and 1 of 2560 x 720 give their geometric mean 1.414, hence 1810.2 x 509.1. ShowAll
    // takes the smaller of both scales and pays no heed to the match: 1024 x 768 gets 0.8 although
    // its match is 1.
    const Case cases[] = {
        {1280, 720, 1, false, {1280, 720}},          {2340, 1080, 1, false, {1560, 720}},
        {1024, 768, 1, false, {960, 720}},           {1024, 768, 0, false, {1280, 960}},
        {2560, 720, 0.5f, false, {1810.2f, 509.1f}}, {1024, 768, 1, true, {1280, 960}},
        {2340, 1080, 0, true, {1560, 720}},
    };
    auto canvas = Make("Canvas")->Add<Canvas>();
    canvas->ReferenceSize = {1280, 720};
    for (auto& [width, height, match, showAll, size] : cases) {
        canvas->MatchHeight = match;
        canvas->ShowAll = showAll;
        Screen->SetSize(width, height);
        // Fit works at once, so the size can be read without running a frame for each case.
        canvas->Fit();
        Vector2 seen = canvas->Object().Find<UIRect>()->Size();
        EXPECT_NEAR(seen.x, size.x, 0.1f) << width << " x " << height;
        EXPECT_NEAR(seen.y, size.y, 0.1f) << width << " x " << height;
        // Whatever the case, the canvas has to cover the screen: its height in units times the
        // scale is the height in pixels.
        EXPECT_NEAR(canvas->ScaleFactor() * size.y, float(height), 0.5f);
    }
}

// One menu replaces another in the same frame: no frame shows neither, both, or the new one before its start hooks.
TEST_F(CanvasTest, ANewCanvasTakesOverInTheNextFrame) {
    MakeCamera();
    // The swap is tried with canvases that stand alone and with canvases inside another one, since
    // both have to wait in the same way.
    for (bool isInner : {false, true}) {
        auto outer = isInner ? Make("Outer")->Add<Canvas>()->Object() : Ref<SceneObject>();
        auto old = MakeMenu("[1, 0, 0, 1]", outer);
        RunFrames(1);
        Ref<SceneObject> next;
        std::string during;
        // The swap happens in the middle of a frame, not between two, so that frame still has its
        // drawing before it when the old menu goes.
        After(Nobody, 0, [&] {
            Destroy(old);
            next = MakeMenu("[0, 1, 0, 1]", outer);
            next->Add<Probe>();
        });
        // The new menu is made green and turns blue in its start hook. Green on the screen would
        // mean that it was drawn before that hook had run.
        journal->acts["Menu(Clone) start"] = [&] { next->Find<Image>()->SetTint({0, 0, 1, 1}); };
        // The routine looks at the end of the very frame in which the swap took place, which can't
        // be seen from outside once RunFrames has returned.
        Start(Nobody, [&]() -> Routine {
            co_await EndOfFrame();
            during = ColorAt(640, 360);
        });
        RunFrames(1);
        EXPECT_EQ(during, "R") << isInner;
        EXPECT_EQ(ColorAt(640, 360), "R") << "between the frames the old one shows still";
        RunFrames(1);
        // One frame later the new menu is there, and in blue, so its start hook came before its
        // first drawing.
        EXPECT_EQ(ColorAt(640, 360), "B") << isInner;
        // The second round needs an empty screen, or this menu could cover the one under test.
        Destroy(next);
        RunFrames(1);
    }
}

TEST_F(CanvasTest, AnEmptyMaskLeavesNothingBehind) {
    MakeCamera();
    Build(R"({"Canvas": {}, "children": [
        {"UIRect": {"Left": 0, "Size": [100, 100]}, "Image": {"Tint": [1, 0, 0, 1]}},
        {"UIRect": {"Size": [300, 300]}, "UIMask": {}},
        {"UIRect": {"Right": 0, "Size": [100, 100]}, "Image": {"Tint": [1, 0, 0, 1]}}]})");
    RunFrames(2);
    // The images are centred at x = 50 and 1280 - 50 = 1230, with the mask between them in the
    // tree. The right one would be missing if the mask still clipped what follows, and the middle
    // would not be background if the mask drew itself.
    EXPECT_EQ(ColorAt(50, 360) + " " + ColorAt(640, 360) + " " + ColorAt(1230, 360), "R GB R");
}

TEST_F(CanvasTest, SwitchedOffItHidesAllThatItHolds) {
    // This camera would see what the canvas holds.
    MakeCamera()->Size = 360;
    auto menu = MakeMenu("[1, 0, 0, 1]");
    MakeMenu("[1, 0, 0, 1]", menu);
    // One inner canvas is part of its parent's tree and the other sorts on its own. Both have to
    // go when the outer one is switched off, although the second is drawn apart.
    MakeMenu("[1, 0, 0, 1]", menu)->Find<Canvas>()->OwnSorting = true;
    RunFrames(1);
    EXPECT_EQ(ColorAt(640, 360), "R");
    menu->Find<Canvas>()->SetEnabled(false);
    RunFrames(1);
    EXPECT_EQ(ColorAt(640, 360), "GB");
}

// Things fly between the board and the interface: where a camera sees the canvas, both are places in one world.
TEST_F(CanvasTest, WhatFliesFromTheInterfaceToTheBoardLandsOnThePixel) {
    auto camera = MakeCamera();
    camera->Object().SetPosition({3, 1, -10});
    auto sprite = MakeSprite("Leaf", {4.1f, 0.3f, 2});
    auto canvas = Make("Canvas")->Add<Canvas>();
    canvas->Mode = CanvasMode::Camera;
    canvas->Viewer = camera;
    canvas->PlaneDistance = 5;
    // Fitted before anything is put on it, because the place of the count is read below in world
    // units before the first frame has run.
    canvas->Fit();
    // Its centre lies 100 + 50 = 150 from the right edge and 60 + 50 = 110 from the top, so row
    // 110 runs through its middle.
    auto count = Build(R"({"UIRect": {"Right": 100, "Top": 60, "Size": [100, 100]}, "Image": {"Picture": "Art/Leaf"}})",
                       &canvas->Object());
    auto flying = Build(R"({"UIRect": {}, "Image": {"Picture": "Art/Leaf"}})", &canvas->Object());
    flying->SetPosition(count->Position());
    flying->SetActive(false);
    RunFrames(1);
    // Row 430 runs through the sprite, which lies 0.7 below the camera: at 100 pixels a unit that
    // is 70 rows below the middle row, 360.
    auto atCount = Bytes(110), atSprite = Bytes(430);

    count->SetActive(false);
    flying->SetActive(true);
    RunFrames(1);
    // A copy at the same world position has to give the same bytes as the element that was
    // anchored there.
    EXPECT_EQ(Bytes(110), atCount);
    // With the sprite gone, only the flying image can bring its pixels back to row 430.
    sprite->Object().SetActive(false);
    // The target is a place in the world at depth 2, while the canvas plane lies at -10 + 5 = -5.
    // The image leaves the plane on its way and still has to end at the sprite's size and pixel.
    Move(flying, sprite->Object().Position(), 0.3f);
    RunSeconds(0.5f);
    EXPECT_EQ(Bytes(430), atSprite);
    EXPECT_NE(Bytes(110), atCount);

    // In perspective the sizes differ, but the places don't, wherever the camera looks.
    camera->Orthographic = false;
    camera->Object().SetAngles({10, 20, 5});
    for (Vector2 screen : {Vector2{1280, 720}, Vector2{2340, 1080}, Vector2{1024, 768}}) {
        Screen->SetSize(int(screen.x), int(screen.y));
        RunFrames(1);
        // The count is inactive by now, but its place still follows the canvas. One unit is one
        // pixel here, so it stays 150 and 110 from the corner on each screen, and its depth is the
        // plane's distance of 5.
        Vector3 seen = camera->WorldToScreen(count->Position());
        EXPECT_NEAR(seen.x, screen.x - 150, 0.01f);
        EXPECT_NEAR(seen.y, screen.y - 110, 0.01f);
        EXPECT_NEAR(seen.z, 5, 1e-4f);
    }
}

TEST_F(CanvasTest, TweensOfTheInterface) {
    auto menu = MakeMenu("[1, 1, 1, 1]");
    auto rect = Make("Bar", menu)->Add<UIRect>();
    auto group = rect->Object().Add<CanvasGroup>();
    // Anchored to the whole right edge, so its place depends on the width of the screen and on the
    // middle of its height.
    rect->SetAnchors({1, 0}, {1, 1});
    MoveAnchored(rect, {-50, 20}, 1);
    Fade(group, 0, 1);
    RunSeconds(0.5f);
    // Halfway from 0 to -50; the tolerance of 1 allows for the frame in which the half second
    // ends.
    EXPECT_NEAR(rect->Position().x, -25, 1);
    EXPECT_NEAR(group->Alpha, 0.5f, 0.02f);
    // The tween goes on towards the same anchor.
    Screen->SetSize(2000, 720);
    RunSeconds(1);
    EXPECT_EQ(rect->Position(), Vector2(-50, 20));
    // The anchored place is the same as planned, but in the world it follows the new edge: 2000 -
    // 50 = 1950, and 720 / 2 + 20 = 380.
    EXPECT_EQ(rect->Object().Position(), Vector3(1950, 380));
}

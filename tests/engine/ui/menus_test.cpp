/*
 * Draws menus into a texture of 1280 by 720 and reads pixels back after single frames, to check
 * that a menu appears whole or not at all. The fixture writes pictures and templates in plain red
 * and green, and Seen reduces a frame to the colours at two places. Several tests hold up workers
 * with tasks that wait on a flag, so that drawing falls behind; they release the flag and finish
 * the workers before they end. Others look at drawing ahead, at the cost of long lists and at one
 * menu replacing another.
 */
#include "engine/base/work.h"
#include "engine/input/input.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/draw_ahead.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "engine/ui/scroll_view.h"
#include "tests/engine/render/drawn.h"

using namespace engine;

namespace {

// A menu over the whole screen, and a popup with a button that is a canvas of its own. They look at each frame as a
// player sees it.
class MenusTest : public DrawnTest {
protected:
    MenusTest() : screen(RenderTexture::Make(1280, 720)) {
        Time->SetStepped(true);
        TheGraphics->SetScreen(screen.get());
        Write("Art/Sky.svg", R"(<svg width="1280" height="720"><rect width="1280" height="720" fill="#0f0"/></svg>)");
        Write("Art/Red.svg", R"(<svg width="40" height="40"><rect width="40" height="40" fill="#f00"/></svg>)");
        Write("Menus/Shop.template", R"({"Canvas": {"ReferenceSize": [1280, 720]}, "children": [
            {"UIRect": {"Anchor": "Stretch"}, "Image": {"Picture": "Art/Sky"}},
            {"UIRect": {"Size": [400, 400]}, "Image": {"Picture": "Art/Red"}}
        ]})");
        // The red button sits on a canvas of its own inside the popup's, so the popup is whole
        // only when both canvases show in the same frame.
        Write("Menus/Popup.template", R"({"Canvas": {}, "children": [
            {"UIRect": {"Size": [600, 600]}, "Image": {"Picture": "Art/Sky"}},
            {"UIRect": {"Size": [400, 400]}, "Canvas": {"OwnSorting": true, "SortingOrder": 1}, "Image": {"Picture": "Art/Red"}}
        ]})");
    }
    // The graphics hold a bare pointer to the texture. This body runs before the members are
    // released, so the pointer is cleared while the texture still exists.
    ~MenusTest() override { TheGraphics->SetScreen(nullptr); }

    // What is seen in the middle, of red and green, and a little beside it.
    std::string Seen() {
        auto pixels = TheGraphics->Read(screen.get());
        std::string seen;
        // In both menus the red square reaches from x 440 to 840, so 640 is red and 360 is green.
        // The popup's green starts at 340, just left of the second place.
        for (int x : {640, 360}) {
            // Four bytes a pixel, row by row: the middle is at (360 * 1280 + 640) * 4 = 1845760.
            // Red is the first byte and green the second.
            auto* pixel = &pixels[std::size_t(360 * 1280 + x) * 4];
            seen += pixel[0] > 128 ? "red " : "";
            seen += pixel[1] > 128 ? "green " : "";
        }
        return seen;
    }

    std::shared_ptr<RenderTexture> screen;
};

constexpr auto whole = "red green ";

// Counts what a canvas asks for.
class Counter : public DrawList {
public:
    // Counts the request and passes it on, so the list is still filled as usual.
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel) override {
        pictures++;
        return DrawList::Prepare(picture, pixelsPerDesignPixel);
    }
    int pictures = 0;
};
}

TEST_F(MenusTest, EachFrameShowsAllOfAMenuOrNothing) {
    for (auto path : {"Menus/Shop", "Menus/Popup"})
        for (int times = 0; times < 20; times++) {
            auto menu = Instantiate(path);
            int unseen = 0;
            // A frame runs before each look. Up to two frames may show nothing; the third fails
            // the test, and so does a frame with just a part of the menu.
            for (RunFrames(1); Seen() != whole; RunFrames(1)) {
                ASSERT_EQ(Seen(), "") << path;
                ASSERT_LT(++unseen, 3) << path;
                EXPECT_TRUE(Pointer->ElementsAt({640, 360}).empty()) << "what isn't seen takes no press";
            }
            EXPECT_FALSE(Pointer->ElementsAt({640, 360}).empty());
            Destroy(menu);
            // After the eleventh round the menu stays away for 1000 frames, so the twelfth opening
            // follows a long absence and the others a short one.
            RunFrames(times == 10 ? 1000 : 2);
        }
}

TEST_F(MenusTest, WhatWasDrawnAheadIsThereInTheNextFrame) {
    auto ahead = DrawAhead("Menus/Shop");
    EXPECT_FALSE(ahead->Done());
    EXPECT_TRUE(RunUntil([&] { return ahead->Done(); }, 1));
    // The menu has to be whole after a single frame, both right away and after 1000 frames, almost
    // 17 seconds. The handle from DrawAhead stays in scope through both rounds.
    for (int closed : {0, 1000}) {
        for (int i = 0; i < closed; i++) RunFrame(1.f / 60);
        auto menu = Instantiate("Menus/Shop");
        RunFrame(1.f / 60);
        EXPECT_EQ(Seen(), whole) << closed;
        Destroy(menu);
        RunFrame(1.f / 60);
    }
}

// What lies outside of a list's mask costs no triangles and no pictures, whatever shape the mask has.
TEST_F(MenusTest, ALongListCostsAsMuchAsAShortOne) {
    Write("Menus/Row.template", R"({"UIRect": {"Size": [300, 40]}, "Image": {"Picture": "Art/Panel"}, "children": [
        {"UIRect": {"Left": 10, "Size": [30, 30]}, "UIMask": {"ByShape": true}, "Image": {"Picture": "Art/Disc"}},
        {"UIRect": {"Size": [200, 40]}, "Label": {"Text": "A bag of leaves", "Size": 20}}
    ]})");
    for (auto byShape : {"false", "true"}) {
        std::pair<std::size_t, int> cost[2];
        for (int rows : {30, 300}) {
            auto menu = Instantiate(Template::Read(std::string(R"({"Canvas": {}, "children": [{
                "UIRect": {"Size": [320, 400]}, "ScrollView": {"Content": "View/Content"},
                "children": [{"name": "View", "UIRect": {"Anchor": "Stretch"}, "Image": {"Picture": "Art/Tile"}, "UIMask": {"ByShape": )") +
                                                       byShape + R"(},
                    "children": [{"name": "Content", "UIRect": {"Top": 0, "Pivot": [0.5, 1]}, "LineLayout": {"Vertical": true, "FitHeight": true}}]}]}]})",
                                                   "List.template"));
            for (int i = 0; i < rows; i++) Instantiate("Menus/Row", FindObject("Content"));
            RunFrames(5);
            // Halfway down, rows are cut off above and below in both lists. 30 rows are 1200 high
            // and 300 are 12000, so 400 or 5800 units lie above the view of 400. Both are
            // multiples of the row height of 40, so the view cuts both lists at the same place
            // within a row and the costs can be equal.
            FindComponent<ScrollView>()->SetVerticalPosition(0.5f);
            RunFrames(5);
            Counter counter;
            // Maps pixels to the range from -1 to 1: x 0 becomes -1, 640 becomes 0 and 1280
            // becomes 1.
            Matrix4 toScreen = Matrix4::Pose({-1, -1, 0}, {}, {2 / 1280.f, 2 / 720.f, 1e-5f});
            counter.Begin(nullptr, toScreen, {0, 0, 1280, 720});
            menu->Find<Canvas>()->Paint(counter);
            // The comparison serves as the index: 0 for 30 rows, 1 for 300. Three indices make a
            // triangle.
            cost[rows == 300] = {counter.indices.size() / 3, counter.pictures};
            // Two empty lists would cost the same too, so this makes sure that something was
            // painted.
            EXPECT_GT(counter.pictures, 20);
            // Gone at once, because the next round looks up its content and scroll view without
            // naming a menu.
            DestroyNow(menu);
        }
        EXPECT_EQ(cost[1], cost[0]) << byShape;
    }
}

// A device may be too busy to draw. Meanwhile nobody presses the button that has opened the menu once more.
TEST_F(MenusTest, AMenuWaitsAQuarterOfASecondAtMost) {
    Instantiate(Template::Read(
        R"({"Canvas": {}, "children": [{"name": "Below", "UIRect": {"Anchor": "Stretch"}, "Image": {}}]})", "Below"));
    RunFrames(2);
    auto at = [](Vector2 place) {
        auto found = Pointer->ElementsAt(place);
        return found.empty() ? "" : found[0]->Name();
    };
    EXPECT_EQ(at({640, 360}), "Below");
    std::atomic<bool> busy = true;
    // Each task blocks until the flag is false and a notification comes. The tasks refer to a
    // local, so they have to finish before the test returns.
    for (int i = 0; i < 4; i++) RunOnWorker(Nobody, [&] { busy.wait(true); }, {});
    auto menu = Instantiate("Menus/Popup");
    auto canvas = menu->Find<Canvas>();
    // Closed and opened again, it waits anew.
    for (int frame = 0; frame < 60; frame++) {
        // It stays closed for 55 frames, far more than the wait itself. Had that time counted, the
        // loop below would end too early.
        if (frame == 5) menu->SetActive(false);
        RunFrame(1.f / 60);
    }
    menu->SetActive(true);
    Input->ReportTouch(0, TouchPhase::Began, {640, 360});
    int frames = 0;
    for (; !canvas->Shows() && frames < 100; frames++) {
        EXPECT_EQ(at({640, 360}), "");
        EXPECT_EQ(at({100, 360}), "Below") << "beside the menu";
        // The touch is reported before any frame has run, so the first pass can't expect the
        // pointer to know of it.
        EXPECT_TRUE(!frames || Pointer->IsOverInterface()) << "nor does a tap reach the board behind it";
        RunFrame(1.f / 60);
    }
    EXPECT_NE(at({640, 360}), "");
    // A quarter of a second is 15 frames at 60 a second; 15 to 17 are accepted.
    EXPECT_NEAR(frames, 16, 1);
    busy = false;
    busy.notify_all();
    FinishWorkers();
    RunFrames(2);
    EXPECT_EQ(Seen(), whole);
}

// A tab that is pressed shows its rows with their pictures.
TEST_F(MenusTest, WhatAppearsInAnOpenMenuIsWholeAtOnce) {
    auto menu = Instantiate(Template::Read(R"({"Canvas": {}})", "Menu"));
    RunFrames(3);
    std::atomic<bool> busy = true;
    for (int i = 0; i < 4; i++) RunOnWorker(Nobody, [&] { busy.wait(true); }, {});
    // The row is 100 wide and covers x 590 to 690, so the middle turns red and the place at 360
    // stays without colour.
    Instantiate(Template::Read(R"({"UIRect": {"Size": [100, 100]}, "Image": {"Picture": "Art/Red"}})", "Row"), menu);
    RunFrame(1.f / 60);
    EXPECT_EQ(Seen(), "red ");
    busy = false;
    busy.notify_all();
    FinishWorkers();
}

// As a crate of presents falls from above.
TEST_F(MenusTest, WhatComesIntoAMenuFromOutsideIsThere) {
    *WorkLag = 3;
    // The picture's lower edge is 800 - 300 = 500 above the middle, beyond the screen's upper edge
    // at 360. The canvas therefore shows while the picture is still out of sight.
    auto menu = Instantiate(Template::Read(R"({"Canvas": {}, "children": [
        {"position": [0, 800], "UIRect": {"Size": [600, 600]}, "Image": {"Picture": "Art/Sky"}}
    ]})",
                                           "Menu"));
    while (!menu->Find<Canvas>()->Shows()) {
        RunFrame(1.f / 60);
        FinishWorkers();
    }
    menu->Child(0)->Find<UIRect>()->SetPosition({0, 0});
    // One frame has to be enough, with no call to finish the workers after the move.
    RunFrame(1.f / 60);
    EXPECT_EQ(Seen(), "green green ");
}

// One menu goes, another comes: a player sees the old one until the new one is whole. The world behind goes on.
TEST_F(MenusTest, AMenuThatReplacesAnotherLeavesNoGap) {
    // The colours are the other way round from the shop's, with green in the middle and red beside
    // it, so the two menus can be told apart.
    Write("Menus/Map.template", R"({"Canvas": {"Mode": "Camera"}, "children": [
        {"UIRect": {"Size": [800, 600]}, "Image": {"Picture": "Art/Red"}},
        {"UIRect": {"Size": [400, 400]}, "Image": {"Picture": "Art/Sky"}}
    ]})");
    auto camera = MakeCamera();
    // Black counts as neither red nor green, so a gap between two menus would read as an empty
    // text and fail.
    camera->Background = {0, 0, 0, 1};
    auto open = [&](const char* path) {
        auto menu = Instantiate(path);
        menu->Find<Canvas>()->Viewer = camera;
        return menu;
    };
    constexpr auto map = "green red ";
    auto menu = open("Menus/Shop");
    RunFrames(10);
    int kept = 0;
    for (auto [path, before, after] : {std::tuple("Menus/Map", whole, map), std::tuple("Menus/Popup", map, whole)})
        for (int times = 0; times < 2; times++) {
            Destroy(menu);
            menu = open(times ? "Menus/Shop" : path);
            // Read before the next frame runs, so this is still the picture that the closed menu
            // left behind.
            std::string last = Seen();
            for (int frame = 0; frame < 30; frame++) {
                RunFrame(1.f / 60);
                EXPECT_TRUE(Seen() == before || Seen() == after || Seen() == last) << path << frame << Seen();
                kept += frame && Seen() == last;
            }
        }
    EXPECT_GT(kept, 2);
    // With no menu to follow, the old one must not linger.
    Destroy(menu);
    RunFrames(2);
    EXPECT_EQ(Seen(), "");
}

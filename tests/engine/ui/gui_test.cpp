/*
 * Draws a box, a window and a button through a registered callback, then checks the labels, bounds
 * and clicks that come of it. The callback reads the number of boxes from a local of the test, so
 * a new number shows in the next frame. Ending the owner's life ends the drawing.
 */
#include "engine/input/input.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/gui.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

class GuiTest : public ContentFolderTest, public Owner {
protected:
    GuiTest() { Write("Layers.json", R"({"objectLayers": ["Default"], "sortingLayers": ["Default", "Top"]})"); }

    // Clicks a place, counted from the upper left corner.
    void Click(int x, int y) {
        // Played clicks count y from the bottom: on a screen 720 high, 85 becomes 635.
        Input->Play("click " + std::to_string(x) + " " + std::to_string(Screen->Height() - y));
        EXPECT_TRUE(RunUntil([] { return !Input->Playing(); }));
        RunFrames(2);
    }
};

TEST_F(GuiTest, ControlsLastAsLongAsTheyAreNamed) {
    int clicks = 0, boxes = 1;
    Gui->Drawing.Register(this, [&] {
        for (int i = 0; i < boxes; i++) Gui->Box({0, 0, 300, 300}, "ab");
        Gui->Window({100, 50, 200, 100}, [&] { clicks += Gui->Button({10, 20, 40, 30}, "Press"); });
    });
    RunFrames(3);
    auto Texts = [] {
        std::string texts;
        for (auto& label : FindComponents<Label>()) texts += label->Text() + " ";
        return texts;
    };
    EXPECT_EQ(Texts(), "ab  Press ");
    auto button = FindComponents<Image>().back()->WorldBounds();
    EXPECT_EQ(button.size, Vector3(40, 30, 0));
    // Window and button offsets add up: 100 + 10 + 20 is 130 across, 50 + 20 + 15 is 85 down.
    EXPECT_EQ(button.center, Vector3(130, float(Screen->Height()) - 85, 0));

    Click(130, 85);
    EXPECT_EQ(clicks, 1);
    // Left of the button, which begins at 110, but inside the window, which begins at 100.
    Click(105, 60);
    EXPECT_EQ(clicks, 1) << "that is the window";
    EXPECT_TRUE(Pointer->ElementsAt({10, float(Screen->Height()) - 10}).empty()) << "a box leaves the pointer alone";

    boxes = 0;
    RunFrames(1);
    EXPECT_EQ(Texts(), " Press ");
    EndLife();
    RunFrames(1);
    EXPECT_EQ(Texts(), "");
}
}

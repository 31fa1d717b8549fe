#pragma once
#include "engine/platform/window.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "tests/support/film_strip.h"
#include "tests/support/game_test.h"
#include "tests/support/rounds.h"

// The screens around a level as players see them. The pictures lie in the folder for temporary files.
class ScreensTest : public GameTest {
protected:
    ScreensTest() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 160;
        engine::Device->ScreenHeight = 90;
        engine::Window->Open("Test");
        // Only pictures are drawn. All other frames pass unseen, which takes a tenth of the time. To count what a screen
        // costs, use ShownScreen.
        engine::Screen->SetShown(false);
    }

    // The places that fingers touch count on this size.
    static void Small() { engine::Screen->SetSize(160, 90); }

    // Whether a text stands whole on the screen, and no other menu lies over it.
    static bool CanBeRead(std::string_view text) {
        return std::ranges::any_of(engine::FindComponents<engine::Label>(), [&](auto& label) {
            auto canvas = label->Object().template FindAbove<engine::Canvas>();
            if (!canvas || label->Text().find(text) == std::string::npos) return false;
            auto camera = canvas->SeenBy();
            engine::Vector3 corners[4];
            label->Object().template Find<engine::UIRect>()->WorldCorners(corners);
            for (auto& corner : corners) {
                if (camera) corner = camera->WorldToScreen(corner);
                if (corner.x < 0 || corner.x > float(engine::Device->ScreenWidth)) return false;
                if (corner.y < 0 || corner.y > float(engine::Device->ScreenHeight)) return false;
            }
            auto touched = engine::Pointer->ElementsAt((corners[0] + corners[2]).XY() / 2);
            return touched.empty() || touched.front()->template FindAbove<engine::Canvas>()->Root() == canvas->Root();
        });
    }

    // A picture of the present screen, on both shapes of phones. Where it should show a text, that can be read.
    static void Take(const std::string& name, std::string_view text = {}) {
        constexpr std::pair<int, int> shapes[] = {{1280, 720}, {1560, 720}};
        for (int shape = 0; shape < Rounds(2); shape++) {
            auto [width, height] = shapes[shape];
            engine::Screen->SetSize(width, height);
            engine::RunFrames(2);
            EXPECT_TRUE(engine::SaveScreenshot(testing::TempDir() + name + "_" + std::to_string(width) + ".png"));
            EXPECT_TRUE(text.empty() || CanBeRead(text)) << name << " doesn't show \"" << text << "\" at " << width;
        }
        Small();
    }
    static void Film(const std::string& name, int frames, float apart) {
        engine::Screen->SetSize(480, 270);
        engine::RunFrames(1);
        EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + name + ".png", {0, 0, 480, 270}, frames, apart, 6));
        Small();
    }
};

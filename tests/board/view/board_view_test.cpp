/*
 * Loads the Board scene for one seed after another, off the screen, and waits for the first swap
 * of each game. Without SEED it prints how many cascades follow and how long they take. With SEED
 * it writes a film strip of that one move and stops, and STRIP, SKIP, APART and AREA set the file,
 * the frames to leave out, the time between pictures and the part shown.
 */
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/in_game_root.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/scene/scenes.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/film_strip.h"

namespace {

TEST_F(FolderTest, Strip) {
    // Has to be set before the window opens, as SDL picks its video driver then.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Device->ScreenWidth = std::getenv("AREA") ? 1280 : 640;
    engine::Device->ScreenHeight = std::getenv("AREA") ? 720 : 360;
    engine::Window->Open("Test");
    auto* chosen = std::getenv("SEED");
    for (int seed = chosen ? atoi(chosen) : 1; seed < 60; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        engine::LoadScene("Board");
        engine::RunFrames(3);
        auto* board = BoardUtil::BoardModel();
        // -1 stands for "not finished", since a move may end with 0 cascades.
        int swaps = 0, cascades = -1;
        board->SwapEvent.Register(engine::Nobody, [&](int, int, int, int) { swaps++; });
        board->CascadeFinishedEvent.Register(engine::Nobody, [&](int n) { cascades = n; });
        engine::RunUntil([&] { return swaps > 0; }, 10);
        if (chosen) {
            std::string path = std::getenv("STRIP") ? std::getenv("STRIP") : testing::TempDir() + "strip.png";
            for (int skip = std::getenv("SKIP") ? atoi(std::getenv("SKIP")) : 0; skip > 0; skip--) engine::RunFrames(1);
            float apart = std::getenv("APART") ? float(atof(std::getenv("APART"))) : 0.05f;
            // Fits the small window of 640 by 360: 164 + 337 = 501 and 12 + 337 = 349.
            engine::Rect area{164, 12, 337, 337};
            if (auto* text = std::getenv("AREA"))
                sscanf(text, "%f,%f,%f,%f", &area.x, &area.y, &area.width, &area.height);
            EXPECT_TRUE(WriteFilmStrip(path, area, 24, apart, 6));
            return;
        }
        cascades = -1;
        double began = engine::Time->GameTime();
        engine::RunUntil([&] { return cascades >= 0; }, 10);
        printf("seed %d: %d cascades in %.2f s\n", seed, cascades, engine::Time->GameTime() - began);
    }
}
}

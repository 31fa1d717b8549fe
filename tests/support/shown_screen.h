#pragma once
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/screen.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <GLES3/gl3.h>
#include <gtest/gtest.h>

// A screen on which every frame is painted, as on a phone. Frames that pass unseen would leave the pictures of a screen
// in another place than a player has them, and it would cost less than it does.
class ShownScreen {
public:
    ShownScreen() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = Width;
        engine::Device->ScreenHeight = Height;
        engine::Window->Open("Test");
        // The chip gets all that a phone's would get, but fills no pixels, which takes most of the time here.
        EXPECT_TRUE(engine::TheGraphics->IsOpen());
        glEnable(GL_RASTERIZER_DISCARD);
    }

    // The most that a frame costs within a second or so, and the least memory that one asks for: somebody may begin to
    // walk just then.
    struct Cost {
        int drawCalls = 0;
        std::int64_t allocations = 1'000'000;
    };
    static Cost Watch(const std::string& screen, int frames = 60) {
        Settle();
        Cost cost;
        std::vector<double> times;
        for (int i = 0; i < frames; i++) {
            auto before = allocations::Count();
            double start = Clock ? Clock() : 0;
            engine::RunFrames(1);
            if (Clock) times.push_back(Clock() - start);
            cost.allocations = std::min(cost.allocations, allocations::Count() - before);
            cost.drawCalls = std::max(cost.drawCalls, engine::LastDraw().drawCalls);
        }
        EXPECT_EQ(cost.allocations, 0) << screen;
        if (Clock) {
            std::ranges::sort(times);
            std::printf("%-24s %5.2f ms, %3d draw calls, %lld allocations, ", screen.c_str(), times[times.size() / 2],
                        cost.drawCalls, static_cast<long long>(cost.allocations));
            Weigh();
            std::printf("\n");
        }
        return cost;
    }

    // Until all pictures are there at the size at which they show.
    static void Settle() {
        for (int i = 0; i < 4; i++) {
            engine::RunFrames(20);
            engine::FinishWorkers();
        }
        engine::RunFrames(2);
    }

    static inline int Width = 1280, Height = 720;

    // Set by bench/screens, which prints what a screen asks of a phone. The clock answers milliseconds.
    static inline double (*Clock)() = nullptr;
    static inline void (*Weigh)() = nullptr;
};

#pragma once
#include "engine/platform/files.h"
#include "engine/render/photo.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"

// Lets the scene play on and writes a film strip of it: so many frames, so far apart, side by side in one PNG, each with
// its time. The area is a part of the screen, in pixels from the upper left. With fewer frames in a row there are several
// rows, for whoever looks at it on a small screen. False without a display.
//     WriteFilmStrip(testing::TempDir() + "cascade.png", {328, 24, 674, 674});
inline bool WriteFilmStrip(const std::string& path, engine::Rect area, int frames = 24, float secondsApart = 0.05f,
                           int framesInARow = 0) {
    auto canvas = engine::SceneObject::Make("FilmStrip")->Add<engine::Canvas>();
    auto clock = canvas->Object().AddChild("Time")->Add<engine::UIRect>();
    clock->SetAnchors({0, 1}, {0, 1});
    clock->SetPivot({0, 1});
    clock->SetPosition({area.x + 6, -area.y - 2});
    clock->SetSize({120, 24});
    auto label = clock->Object().Add<engine::Label>();
    label->SetFont(engine::Resources->Load<engine::Font>("Fonts/Quicksand"));
    label->SetSize(20);

    int columns = framesInARow > 0 ? framesInARow : frames, rows = (frames + columns - 1) / columns;
    int width = int(area.width), height = int(area.height), gap = 4;
    int wholeWidth = (width + gap) * columns, wholeHeight = (height + gap) * rows;
    std::vector<std::uint8_t> strip(std::size_t(wholeWidth * wholeHeight) * 4, 255);
    for (int frame = 0; frame < frames; frame++) {
        long time = std::lround(float(frame) * secondsApart * 100);
        label->SetText(std::to_string(time / 100) + "." + std::to_string(time % 100 / 10) + std::to_string(time % 10));
        auto picture = engine::CaptureFrame();
        if (!picture) return false;
        auto pixels = picture->ReadPixels();
        int left = frame % columns * (width + gap), top = frame / columns * (height + gap);
        for (int y = 0; y < height; y++) {
            auto from = pixels.begin() + ((int(area.y) + y) * picture->Width() + int(area.x)) * 4;
            std::copy(from, from + width * 4, strip.begin() + ((top + y) * wholeWidth + left) * 4);
        }
        engine::RunFrames(std::max(1, int(std::lround(secondsApart * 60))));
    }
    engine::Destroy(&canvas->Object());
    auto whole = engine::Texture::FromPixels(wholeWidth, wholeHeight, std::move(strip));
    return engine::Files->Write(path, engine::EncodePng(*whole));
}

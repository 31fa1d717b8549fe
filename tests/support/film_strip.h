#pragma once
#include "effects/standing_picture.h"
#include "engine/platform/files.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "tests/support/rounds.h"

// Shots of a part of the screen, in pixels from the upper left, while the scene plays on. They make a film strip that
// somebody can look at, and can be measured. Needs a display, which may be one that nobody sees.
//     Film film({328, 24, 674, 674});
//     film.Shoot(24);
//     film.Write(testing::TempDir() + "cascade.png");
class Film {
public:
    explicit Film(engine::Rect area) : _area(area) {
        _canvas = engine::SceneObject::Make("Film")->Add<engine::Canvas>();
        _canvas->Object().SetPersistent(true);
        auto clock = _canvas->Object().AddChild("Time")->Add<engine::UIRect>();
        clock->SetAnchors({0, 1}, {0, 1});
        clock->SetPivot({0, 1});
        clock->SetPosition({area.x + 6, -area.y - 2});
        clock->SetSize({ClockWidth, ClockHeight});
        _time = clock->Object().Add<engine::Label>();
        _time->SetFont(engine::Resources->Load<engine::Font>("Fonts/Quicksand"));
        _time->SetSize(20);
        _time->Style().wrap = false;
        _time->Style().align = engine::TextAlign::Left;
        _time->OutlineColor = {0, 0, 0, 1};
        _time->OutlineWidth = 2;
    }
    ~Film() { engine::Destroy(&_canvas->Object()); }

    // Each shot bears its time. Between them nothing is drawn. False without a display.
    bool Shoot(int shots = 1, float secondsApart = 0.1f) {
        for (int i = 0; i < shots; i++) {
            long time = std::lround(_seconds * 100);
            auto text = std::to_string(time / 100) + "." + std::to_string(time % 100 / 10) + std::to_string(time % 10);
            if (!ShootAs(text)) return false;
            auto cameras = engine::FindComponents<engine::Camera>();
            std::erase_if(cameras, [](auto& camera) { return !camera->Enabled(); });
            for (auto& camera : cameras) camera->SetEnabled(false);
            engine::RunFrames(std::max(1, int(std::lround(secondsApart * 60))));
            for (auto& camera : cameras)
                if (camera) camera->SetEnabled(true);
            // Without a camera they had none to turn to.
            StandingPicture::TurnAll();
            _seconds += secondsApart;
        }
        return true;
    }

    // One that bears a name. Whoever films several scenes needs it, each of which begins anew.
    bool ShootAs(const std::string& name) {
        _time->SetText(name);
        auto picture = engine::CaptureFrame();
        if (picture) _shots.push_back(Cut(*picture));
        return bool(picture);
    }
    int Shots() const { return int(_shots.size()); }

    // The shares of a shot that differ clearly from the one before, and that are white. The clock doesn't count.
    float Changed(int shot) const {
        auto &now = _shots[std::size_t(shot)], &before = _shots[std::size_t(shot - 1)];
        return Share([&](std::size_t at) {
            int difference = 0;
            for (std::size_t i = 0; i < 3; i++) difference += std::abs(now[at + i] - before[at + i]);
            return difference > 90;
        });
    }
    float White(int shot) const {
        auto& now = _shots[std::size_t(shot)];
        return Share([&](std::size_t at) { return std::min({now[at], now[at + 1], now[at + 2]}) > 240; });
    }

    // Side by side in one PNG. With fewer shots in a row there are several rows, for whoever has a small screen.
    bool Write(const std::string& path, int shotsInARow = 0) const {
        int columns = shotsInARow > 0 ? shotsInARow : Shots(), rows = (Shots() + columns - 1) / columns;
        int width = int(_area.width), height = int(_area.height), gap = 4;
        int wholeWidth = (width + gap) * columns, wholeHeight = (height + gap) * rows;
        std::vector<std::uint8_t> strip(std::size_t(wholeWidth * wholeHeight) * 4, 255);
        for (int shot = 0; shot < Shots(); shot++) {
            int left = shot % columns * (width + gap), top = shot / columns * (height + gap);
            for (int y = 0; y < height; y++) {
                auto from = _shots[std::size_t(shot)].begin() + y * width * 4;
                std::copy(from, from + width * 4, strip.begin() + ((top + y) * wholeWidth + left) * 4);
            }
        }
        auto whole = engine::Texture::FromPixels(wholeWidth, wholeHeight, std::move(strip));
        return engine::Files->Write(path, engine::EncodePng(*whole));
    }

private:
    using Pixels = std::vector<std::uint8_t>;
    static constexpr float ClockWidth = 60, ClockHeight = 24;

    Pixels Cut(const engine::Texture& picture) const {
        auto all = picture.ReadPixels();
        Pixels part;
        for (int y = 0; y < int(_area.height); y++) {
            auto from = all.begin() + ((int(_area.y) + y) * picture.Width() + int(_area.x)) * 4;
            part.insert(part.end(), from, from + int(_area.width) * 4);
        }
        return part;
    }
    template <class F> float Share(F&& counts) const {
        int found = 0, width = int(_area.width), height = int(_area.height);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                bool isClock = x < 6 + int(ClockWidth) && y < 2 + int(ClockHeight);
                if (!isClock) found += counts(std::size_t(y * width + x) * 4);
            }
        return float(found) / float(width * height);
    }

    engine::Rect _area;
    engine::Ref<engine::Canvas> _canvas;
    engine::Ref<engine::Label> _time;
    std::vector<Pixels> _shots;
    float _seconds = 0;
};

// So many shots at once. False without a display.
inline bool WriteFilmStrip(const std::string& path, engine::Rect area, int shots = 24, float secondsApart = 0.05f,
                           int shotsInARow = 0) {
    Film film(area);
    // Fewer shots are further apart, since whoever asks goes on when the film has ended.
    float seconds = float(shots) * secondsApart;
    int taken = Rounds(shots);
    return film.Shoot(taken, seconds / float(taken)) && film.Write(path, shotsInARow);
}

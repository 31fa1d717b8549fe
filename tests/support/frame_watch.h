#pragma once
#include "engine/base/clock.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/scene/frame.h"
#include <array>
#include <deque>
#include <gtest/gtest.h>

// Watches every frame for flashes: something comes and goes within a few frames, and nothing near it moves before,
// meanwhile or after. So what flies by, fades or bursts is none. On a new screen, what comes late is one, too. Workers are
// always late here, as on a slow phone, and never by chance.
//     FrameWatch watch;             from the first frame on
//     watch.Name("the settings");   what a flash is named by
// Each flash fails the test and leaves a strip of its frames among the temporary files.
class FrameWatch {
public:
    FrameWatch() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = Width;
        engine::Device->ScreenHeight = Height;
        engine::Window->Open("Test");
        EXPECT_TRUE(engine::TheGraphics->IsOpen());
        _picture = engine::RenderTexture::Make(Width, Height);
        *engine::WorkLag = 3;
        _present = this;
    }
    ~FrameWatch() { _present = nullptr; }
    void Name(std::string place) {
        _place = std::move(place);
        _leap = 0;
    }

    // The most that has changed at once amid stillness since the place has its name, as a part of the screen that turns
    // from black to white. What opens softly stays below a hundredth.
    float Leap() const { return _leap; }

    // Frames pass unseen, which takes a tenth of the time.
    static void LookAway() { engine::Screen->SetShown(false); }
    void LookAgain(std::string place) {
        Name(std::move(place));
        engine::Screen->SetShown(true);
        // What nobody saw has no pictures yet.
        engine::RunSeconds(0.5f);
        _frames.clear();
    }

private:
    static constexpr int Width = 192, Height = 108;

    // Frames are compared in blocks of so many pixels by so many.
    static constexpr int Block = 4, Across = Width / Block, Up = Height / Block, Blocks = Across * Up;

    // A flash lasts so many frames at most. Before and after it, all stands still for so many.
    static constexpr int Longest = 8, Still = 3;

    // A change that can be seen, from 0 to 255. And how much a flash is at least: as if so much of the screen had turned
    // from black to white.
    static constexpr float Visible = 5, Least = 0.0006f;

    struct Frame {
        std::vector<std::uint8_t> pixels;

        // How much each block has changed since the frame before, and the most that one near it has.
        std::array<float, Blocks> change{}, nearby{};
    };

    static void Begin() {
        if (_present) engine::TheGraphics->SetScreen(_present->_picture.get());
    }
    static void End() {
        if (!_present) return;
        if (engine::Screen->Shown()) _present->Add(engine::TheGraphics->Read(_present->_picture.get()));
        engine::TheGraphics->SetScreen(nullptr);
    }

    void Add(std::vector<std::uint8_t> pixels) {
        Frame frame{std::move(pixels)};
        if (!_frames.empty()) Compare(_frames.back(), frame);
        _frames.push_back(std::move(frame));
        if (_frames.size() <= Still + Longest + Still) return;
        float leap = 0;
        for (int i = 0; i < Blocks; i++) leap += std::max(0.f, Change(i, Still + 1, Still + 1)) / 255 / Blocks;
        _leap = std::max(_leap, leap);
        for (std::size_t length = 1; length <= Longest; length++)
            if (Judge(Still + 1, Still + 1 + length)) return _frames.clear();
        _frames.pop_front();
    }

    static float Difference(const Frame& one, const Frame& other, int block) {
        int sum = 0, left = block % Across * Block, top = block / Across * Block;
        for (int y = top; y < top + Block; y++)
            for (int x = left; x < left + Block; x++)
                for (int color = 0; color < 3; color++) {
                    auto at = std::size_t((y * Width + x) * 4 + color);
                    sum += std::abs(one.pixels[at] - other.pixels[at]);
                }
        return float(sum) / (3 * Block * Block);
    }
    static void Compare(const Frame& before, Frame& frame) {
        for (int i = 0; i < Blocks; i++) frame.change[std::size_t(i)] = Difference(before, frame, i);
        constexpr int near = 2;
        for (int i = 0; i < Blocks; i++)
            for (int y = std::max(i / Across - near, 0); y <= std::min(i / Across + near, Up - 1); y++)
                for (int x = std::max(i % Across - near, 0); x <= std::min(i % Across + near, Across - 1); x++) {
                    float& most = frame.nearby[std::size_t(i)];
                    most = std::max(most, frame.change[std::size_t(y * Across + x)]);
                }
    }

    // How much a block changes in both frames, while nothing near it moves.
    float Change(int block, std::size_t came, std::size_t went) const {
        auto at = std::size_t(block);
        float change = std::min(_frames[came].change[at], _frames[went].change[at]), motion = 0;
        if (change < Visible) return 0;
        for (std::size_t frame = came - Still; frame < went + Still; frame++)
            if (frame != came && frame != went) motion = std::max(motion, _frames[frame].nearby[at]);
        return change - 3 * motion - Visible;
    }

    // Whether something came in one frame and went in another.
    bool Judge(std::size_t came, std::size_t went) {
        auto hasChanged = [](float change) { return change >= Visible; };
        bool isNewScreen = std::ranges::count_if(_frames[came].change, hasChanged) > Blocks / 2;
        float sum = 0, strongest = 0;
        int where = 0;
        for (int i = 0; i < Blocks; i++) {
            float flash = Change(i, came, went);
            if (flash <= 0) continue;
            // Afterwards all is as before.
            if (!isNewScreen) flash -= Difference(_frames[came - 1], _frames[went], i);
            if (flash <= 0) continue;
            sum += flash / 255 / Blocks;
            if (flash > strongest) where = i;
            strongest = std::max(strongest, flash);
        }
        if (sum < Least) return false;
        auto number = engine::Time->Frame() - std::int64_t(_frames.size() - 1 - came);
        auto strip = testing::TempDir() + "flash_" + std::to_string(number) + ".png";
        WriteStrip(strip, came - 2, went + 2);
        ADD_FAILURE() << _place << ": something flashes in frame " << number << " for " << went - came << ", "
                      << where % Across * 100 / Across << " % from the left and " << where / Across * 100 / Up
                      << " % from the top. See " << strip;
        return true;
    }

    // Side by side.
    void WriteStrip(const std::string& path, std::size_t from, std::size_t to) const {
        constexpr std::ptrdiff_t row = Width * 4;
        std::vector<std::uint8_t> strip;
        for (int y = 0; y < Height; y++)
            for (std::size_t frame = from; frame < to; frame++) {
                auto begin = _frames[frame].pixels.begin() + y * row;
                strip.insert(strip.end(), begin, begin + row);
            }
        auto whole = engine::Texture::FromPixels(Width * int(to - from), Height, std::move(strip));
        engine::Files->Write(path, engine::EncodePng(*whole));
    }

    std::shared_ptr<engine::RenderTexture> _picture;
    std::string _place = "the start";
    float _leap = 0;
    std::deque<Frame> _frames;

    inline static FrameWatch* _present = nullptr;
    inline static const engine::FrameStep _steps[] = {{engine::Phase::Draw, 0, &Begin},
                                                      {engine::Phase::FrameEnd, 190, &End}};
};

#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include "engine/base/math.h"
#include <vector>

namespace engine {

ENGINE_ENUM(QualityLevel, Low, Medium, High, UltraHigh)

// The screen as the game sees it. Headless it has the size it was given.
class ScreenState {
public:
    // It begins as large as the device's screen.
    ScreenState();

    int Width() const { return _width; }
    int Height() const { return _height; }
    void SetSize(int width, int height);
    int FrameRate() const { return _frameRate; }
    void SetFrameRate(int framesPerSecond) { _frameRate = framesPerSecond > 0 ? framesPerSecond : 60; }
    bool VerticalSync() const { return _verticalSync; }
    void SetVerticalSync(bool on) { _verticalSync = on; }
    QualityLevel Quality() const { return _quality; }
    void SetQuality(QualityLevel quality) { _quality = quality; }
    Handlers<> SizeChanged;

    // A frame that isn't shown draws only what cameras draw into textures. So several frames can pass for each picture.
    bool Shown() const { return _shown; }
    void SetShown(bool shown) { _shown = shown; }

private:
    int _width, _height, _frameRate = 60;
    bool _verticalSync = true, _shown = true;
    QualityLevel _quality = QualityLevel::High;
};
inline constinit Global<ScreenState> Screen;

// What the last frame cost. Pictures count when workers have drawn them anew, new textures when they came to the
// graphics chip.
struct DrawCounts {
    int drawCalls = 0, triangles = 0, textures = 0, pictures = 0, newTextures = 0;
};
DrawCounts LastDraw();
}

#include "engine/render/screen.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/chip/graphics.h"
#include "engine/scene/frame.h"

namespace engine {

// The device's screen is the one that counts: the window changes it, and so may a test.
static const FrameStep followDevice(Phase::Input, 0,
                                    [] { Screen->SetSize(Device->ScreenWidth, Device->ScreenHeight); });

ScreenState::ScreenState() : _width(Device->ScreenWidth), _height(Device->ScreenHeight) {}

void ScreenState::SetSize(int width, int height) {
    if (width <= 0 || height <= 0 || (width == _width && height == _height)) return;
    _width = Device->ScreenWidth = width;
    _height = Device->ScreenHeight = height;
    Window->SetSize(width, height);
    SizeChanged.Invoke();
}

DrawCounts LastDraw() { return TheGraphics->counts; }
}

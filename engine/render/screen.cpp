#include "engine/render/screen.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/atlas.h"
#include "engine/render/graphics.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"

#include <SDL_image.h>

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

bool SaveScreenshot(const std::string& path) {
    if (!TheGraphics->IsOpen()) return false;
    int width = Screen->Width(), height = Screen->Height();
    // The picture is drawn aside, since a window may be covered or not yet have its new size.
    auto picture = RenderTexture::Make(width, height);
    TheGraphics->SetScreen(picture.get());
    TheAtlas->Exact = true;
    DrawCameras();
    TheAtlas->Exact = false;
    TheGraphics->SetScreen(nullptr);
    auto pixels = TheGraphics->Read(picture.get());
    for (std::size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
    bool saved = surface && IMG_SavePNG(surface, path.c_str()) == 0;
    SDL_FreeSurface(surface);
    return saved;
}
}

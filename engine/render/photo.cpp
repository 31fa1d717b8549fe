/*
 * Captures the current frame as a texture and turns textures into PNG or JPEG bytes. A capture
 * redirects the screen to a texture, draws all cameras once and reads the pixels back. Both
 * encoders go through Encode, which lets the image library write into a growing string, and
 * SaveScreenshot chains the two halves.
 */
#include "engine/render/photo.h"
#include "engine/platform/files.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/drawing.h"
#include "engine/render/scene_painter.h"

#include <SDL_image.h>

namespace engine {

std::shared_ptr<Texture> CaptureFrame() {
    if (!TheGraphics->IsOpen()) return nullptr;
    // The picture is drawn aside, since a window may be covered or not yet have its new size.
    auto picture = RenderTexture::Make(Screen->Width(), Screen->Height());
    TheGraphics->SetScreen(picture.get());
    TheAtlas->Exact = true;
    bool shown = Screen->Shown();
    // Marked as shown just for this drawing; the former state comes back right after it.
    Screen->SetShown(true);
    DrawCameras();
    Screen->SetShown(shown);
    TheAtlas->Exact = false;
    TheGraphics->SetScreen(nullptr);
    auto pixels = TheGraphics->Read(picture.get());
    // Makes every pixel opaque, whatever alpha the drawing left behind.
    for (std::size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
    return Texture::FromPixels(picture->Width(), picture->Height(), std::move(pixels));
}

namespace {

// A file in memory that only grows.
struct Written : SDL_RWops {
    std::string bytes;

    Written() : SDL_RWops() {
        type = SDL_RWOPS_UNKNOWN;
        size = [](SDL_RWops* self) { return Sint64(static_cast<Written*>(self)->bytes.size()); };
        seek = [](SDL_RWops* self, Sint64, int) { return Sint64(static_cast<Written*>(self)->bytes.size()); };
        // SDL expects the number of items written, not of bytes.
        write = [](SDL_RWops* self, const void* from, std::size_t length, std::size_t count) {
            static_cast<Written*>(self)->bytes.append(static_cast<const char*>(from), length * count);
            return count;
        };
        close = [](SDL_RWops*) { return 0; };
    }
};

// The surface uses the pixels without copying them, so they are held here until it is freed. The
// result is empty when the surface can't be made or saving fails.
template <class Save> std::string Encode(const Texture& texture, std::vector<std::uint8_t> pixels, Save save) {
    Written file;
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), texture.Width(), texture.Height(), 32,
                                                              texture.Width() * 4, SDL_PIXELFORMAT_RGBA32);
    bool saved = surface && save(surface, &file) == 0;
    SDL_FreeSurface(surface);
    return saved ? std::move(file.bytes) : std::string();
}
}

bool SaveScreenshot(const std::string& path) {
    auto frame = CaptureFrame();
    return frame && Files->Write(path, EncodePng(*frame));
}

std::string EncodePng(const Texture& texture) {
    // The 0 leaves the stream open, since it lives on the stack of Encode.
    return Encode(texture, texture.ReadPixels(),
                  [](SDL_Surface* surface, SDL_RWops* file) { return IMG_SavePNG_RW(surface, file, 0); });
}

std::string EncodeJpeg(const Texture& texture, int quality) {
    auto pixels = texture.ReadPixels();
    // JPEG has no alpha, so the colours are multiplied by it beforehand. The count is in pixels of
    // four bytes.
    MultiplyByAlpha(pixels.data(), pixels.size() / 4);
    return Encode(texture, std::move(pixels), [quality](SDL_Surface* surface, SDL_RWops* file) {
        return IMG_SaveJPG_RW(surface, file, 0, quality);
    });
}
}

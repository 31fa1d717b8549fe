/*
 * Makes textures from drawings or raw pixels, reads them back and runs full-screen passes. Given
 * pixels are multiplied by their alpha on the way in, and reading divides them again. Short-lived
 * render targets come from a list of spares and go back to it when their last holder lets go; a
 * step at the end of the frame drops those that lay unused too long.
 */
#include "engine/render/texture.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/draw_list.h"
#include "engine/render/drawing.h"
#include "engine/scene/frame.h"

namespace engine {

static const AssetLoader textures(typeid(Texture), ".svg .png .jpg",
                                  [](std::string bytes, std::string_view file) -> std::shared_ptr<Asset> {
                                      return Texture::FromDrawing(std::make_shared<Drawing>(std::move(bytes), file));
                                  });

std::shared_ptr<Texture> Texture::FromDrawing(std::shared_ptr<const Drawing> drawing) {
    auto texture = std::make_shared<Texture>();
    // Rounds up, so that a drawing 31.2 wide gets 32 pixels and loses nothing at its edge.
    texture->_width = int(std::ceil(drawing->size.x));
    texture->_height = int(std::ceil(drawing->size.y));
    if (drawing->repeats) texture->Wrap = TextureWrap::Repeat;
    texture->_source = std::move(drawing);
    // Comes last, as the drawing needs the size and source set above.
    TheGraphics->DrawAhead(*texture);
    return texture;
}

// Without graphics there is nothing to wait for, so it counts as drawn.
bool Texture::IsDrawn() const { return !TheGraphics.Made() || TheGraphics->IsDrawn(*this); }

std::shared_ptr<Texture> Texture::FromPixels(int width, int height, std::vector<std::uint8_t> rgba) {
    // Dividing avoids the overflow that multiplying large sizes could bring, and the checks before
    // it rule out a zero width. For 4 by 2 pixels, 32 bytes give 32 / 4 / 4 = 2 rows and pass; 31
    // bytes give 1 and fail.
    if (width <= 0 || height <= 0 || rgba.size() / 4 / std::size_t(width) < std::size_t(height)) return nullptr;
    auto texture = std::make_shared<Texture>();
    texture->_width = width;
    texture->_height = height;
    texture->_pixels = std::move(rgba);
    MultiplyByAlpha(texture->_pixels.data(), std::size_t(width) * std::size_t(height));
    return texture;
}

// Colours as they were before they were multiplied by their alpha.
static std::vector<std::uint8_t> Divided(std::vector<std::uint8_t> pixels) {
    // Alpha 0 is skipped, as nothing can be divided by it. Half the alpha is added to round: 64 at
    // alpha 128 gives (16320 + 64) / 128 = 128.
    for (std::size_t i = 0; i < pixels.size(); i += 4)
        for (std::size_t c = i; c < i + 3 && pixels[i + 3]; c++)
            pixels[c] = std::uint8_t(std::min(255, (pixels[c] * 255 + pixels[i + 3] / 2) / pixels[i + 3]));
    return pixels;
}

std::vector<std::uint8_t> Texture::ReadPixels() const {
    if (!_pixels.empty()) return Divided(_pixels);
    // With no pixels kept, the picture is drawn anew from its source, but not once it was freed.
    if (_source && !_freed) return Divided(_source->Draw(_width, _height).rgba);
    // The chip only reads what it can draw into.
    auto copy = RenderTexture::Make(_width, _height);
    if (_id) TheGraphics->Copy(*this, 0, 0, _width, _height, *copy, 0, 0);
    return copy->ReadPixels();
}

void Texture::Free() {
    _freed = true;
    _pixels = {};
    if (TheGraphics.Made()) TheGraphics->Release(*this);
}
Texture::~Texture() {
    if (TheGraphics.Made()) TheGraphics->Release(*this);
}

// The base destructor runs next and calls Release again, so Release has to bear a second call for
// the same texture.
RenderTexture::~RenderTexture() {
    // This happens here, as long as it is known to be more than a texture.
    if (TheGraphics.Made()) TheGraphics->Release(*this);
}
std::shared_ptr<RenderTexture> RenderTexture::Make(int width, int height, bool depth) {
    auto texture = std::make_shared<RenderTexture>();
    texture->_width = std::clamp(width, 1, 8192);
    texture->_height = std::clamp(height, 1, 8192);
    texture->_depth = depth;
    return texture;
}

// ---- Temporary textures

namespace {

struct SpareTextures {
    struct Spare {
        std::shared_ptr<RenderTexture> texture;
        std::int64_t since;
    };
    std::vector<Spare> all;

    std::shared_ptr<RenderTexture> Take(int width, int height, bool depth) {
        auto fits = std::ranges::find_if(all, [&](const Spare& spare) {
            return spare.texture->Width() == width && spare.texture->Height() == height &&
                   spare.texture->HasDepth() == depth;
        });
        if (fits == all.end()) return RenderTexture::Make(width, height, depth);
        // Moved out and then erased, so that no two holders ever share one spare.
        auto texture = std::move(fits->texture);
        all.erase(fits);
        return texture;
    }

    // Filter and wrap go back to their defaults, so the next holder finds them as in a new
    // texture. The pixels stay.
    void GiveBack(std::shared_ptr<RenderTexture> texture) {
        if (texture->Freed()) return;
        texture->Filter = TextureFilter::Smooth;
        texture->Wrap = TextureWrap::Clamp;
        all.push_back({std::move(texture), Time->Frame()});
    }
};
constinit Global<SpareTextures> Spares;

// An effect that is over, or a screen of another size, leaves no memory behind.
constexpr int framesKept = 60;
const FrameStep dropSpares(Phase::FrameEnd, 210, [] {
    if (!Spares.Made()) return;
    // One given back in frame 100 is still there in frame 160 and goes at the end of frame 161.
    std::erase_if(Spares->all, [](auto& spare) { return spare.since + framesKept < Time->Frame(); });
});

}

std::shared_ptr<RenderTexture> RenderTexture::Temporary(int width, int height, bool depth) {
    // Clamped as in Make, or a request for 10000 would never match the spare of 8192 that it got
    // before.
    auto texture = Spares->Take(std::clamp(width, 1, 8192), std::clamp(height, 1, 8192), depth);
    RenderTexture* plain = texture.get();
    // The real owner lives inside the deleter, so the last holder's release hands the texture back
    // instead of destroying it.
    return {plain, [texture = std::move(texture)](RenderTexture*) mutable {
                if (Spares.Made()) Spares->GiveBack(std::move(texture));
                // Without a list of spares this lets the texture go at once, even if weak pointers
                // still keep the deleter alive.
                texture = nullptr;
            }};
}

namespace {
constinit Global<DrawList> PassList;
}

void DrawPass(const Texture& from, const RenderTexture* target, const Material* through) {
    if (&from == target) return Log->Error("A texture cannot be drawn into itself");
    int width = target ? target->Width() : Screen->Width(), height = target ? target->Height() : Screen->Height();
    PassList->Begin(nullptr, {}, {0, 0, width, height});
    PassList->replaces = true;
    // Corners from -1 to 1 span any target whatever its size, and 0 to 1 takes in the whole
    // texture.
    PassList->Quad(through, &from, {{{-1, -1}, 0, 0}, {{1, -1}, 1, 0}, {{1, 1}, 1, 1}, {{-1, 1}, 0, 1}});
    if (target)
        TheGraphics->Draw(*PassList, target, Graphics::Nothing, {});
    else
        TheGraphics->DrawLater(*PassList, Graphics::Nothing, {});
}

void RenderTexture::Clear(Color color) { TheGraphics->Clear(this, color); }
std::vector<std::uint8_t> RenderTexture::ReadPixels() const { return Divided(TheGraphics->Read(this)); }
}

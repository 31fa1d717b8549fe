#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/scene/resources.h"
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

ENGINE_ENUM(TextureFilter, Point, Smooth)
ENGINE_ENUM(TextureWrap, Clamp, Repeat)

// Pixels that can be drawn with. Without a display they exist as numbers only. Also a picture file as a texture of its
// own, at its design size.
class Texture : public Asset {
public:
    // Rows come from the top. Answers null when there are too few pixels.
    static std::shared_ptr<Texture> FromPixels(int width, int height, std::vector<std::uint8_t> rgba);

    // A worker begins to draw it at once. A frame that shows it earlier waits for that.
    static std::shared_ptr<Texture> FromDrawing(std::shared_ptr<const class Drawing> drawing);
    bool IsDrawn() const;

    int Width() const { return _width; }
    int Height() const { return _height; }
    TextureFilter Filter = TextureFilter::Smooth;
    TextureWrap Wrap = TextureWrap::Clamp;

    // Gives the memory back at once. What still draws with it shows nothing.
    void Free();

    bool Freed() const { return _freed; }
    ~Texture() override;

    // As rgba, rows from the top. Transparent when it is freed.
    virtual std::vector<std::uint8_t> ReadPixels() const;

protected:
    friend class Graphics;
    int _width = 0, _height = 0;

    // Kept until they are on the graphics chip. Colours are multiplied by their alpha.
    mutable std::vector<std::uint8_t> _pixels;

    std::shared_ptr<const class Drawing> _source;

    // Its name on the graphics chip.
    mutable std::uint32_t _id = 0;

    // The filter and wrap that the chip knows of.
    mutable int _look = -1;

    // A page of the atlas holds many pictures.
    bool _freed = false, _isPage = false;
};

// A texture that cameras draw into.
class RenderTexture final : public Texture {
public:
    static std::shared_ptr<RenderTexture> Make(int width, int height, bool depth = true);

    // A texture for a short while, such as a step of a blur. Once nobody holds it any more, the next one of that size
    // is made of it. So fill it before you read it: it shows what was drawn last.
    static std::shared_ptr<RenderTexture> Temporary(int width, int height, bool depth = false);

    ~RenderTexture() override;
    bool HasDepth() const { return _depth; }
    void Clear(Color color);

    // Transparent without a display.
    std::vector<std::uint8_t> ReadPixels() const override;

private:
    friend class Graphics;
    mutable std::uint32_t _frame = 0, _depthBuffer = 0;
    bool _depth = false;
};

// A full-screen pass: draws a texture over all of a target, as it is or through a material. It replaces what was there,
// however the material blends. Null stands for the screen; then the material has to stay until the frame is drawn.
void DrawPass(const Texture& from, const RenderTexture* target, const class Material* through = nullptr);
}

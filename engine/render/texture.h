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

// Pixels that can be drawn with. Without a display they exist as numbers only. Also a picture file as a texture of its own, at its design size.
class Texture : public Asset {
public:
    static std::shared_ptr<Texture> FromPixels(int width, int height, std::vector<std::uint8_t> rgba); // rows from the top; null when they are too few
    static std::shared_ptr<Texture> FromDrawing(std::shared_ptr<const class Drawing> drawing);         // drawn when it is first shown
    int Width() const { return _width; }
    int Height() const { return _height; }
    TextureFilter Filter = TextureFilter::Smooth;
    TextureWrap Wrap = TextureWrap::Clamp;
    void Free(); // gives the memory back at once; what still draws with it shows nothing
    bool Freed() const { return _freed; }
    ~Texture() override;

protected:
    friend class Graphics;
    int _width = 0, _height = 0;
    mutable std::vector<std::uint8_t> _pixels; // until they are on the graphics chip, multiplied by their alpha
    std::shared_ptr<const class Drawing> _source;
    mutable std::uint32_t _id = 0;        // on the graphics chip
    mutable int _look = -1;               // filter and wrap that the chip knows of
    bool _freed = false, _isPage = false; // a page holds many pictures
};

// A texture that cameras draw into.
class RenderTexture final : public Texture {
public:
    static std::shared_ptr<RenderTexture> Make(int width, int height, bool depth = true);
    ~RenderTexture() override;
    bool HasDepth() const { return _depth; }
    void Clear(Color color);
    std::vector<std::uint8_t> ReadPixels() const; // rgba, rows from the top; transparent without a display

private:
    friend class Graphics;
    mutable std::uint32_t _frame = 0, _depthBuffer = 0;
    bool _depth = false;
};
}

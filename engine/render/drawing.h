#pragma once
#include "engine/base/math.h"
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Colours multiplied by their alpha, rows from the top.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;
};
void MultiplyByAlpha(std::uint8_t* rgba, std::size_t pixels);

// The content of a picture file, SVG, PNG or JPEG, which can be drawn at any size.
class Drawing {
public:
    // Throws with a text that names the file. Reads no more than the head.
    Drawing(std::string bytes, std::string_view file);
    // in design pixels
    Vector2 size;
    Vector2 pivot{0.5f, 0.5f};
    // left, bottom, right, top, in design pixels
    Vector4 border;
    // as a texture
    bool repeats = false;

    bool AnySize() const { return _isSvg; }
    // on any thread; empty when the file is broken
    Pixels Draw(int width, int height) const;

private:
    std::string _bytes;
    bool _isSvg = false;
    void ReadSvgHead(std::string_view file);
    void ReadPngHead(std::string_view file);
    void ReadJpegHead(std::string_view file);
};
}

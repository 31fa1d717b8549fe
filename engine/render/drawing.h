#pragma once
#include "engine/base/math.h"
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Design pixels for a unit of the world.
constexpr float PixelsPerUnit = 100;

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

    // In design pixels.
    Vector2 size;

    // From the lower left, in shares.
    Vector2 pivot{0.5f, 0.5f};

    // Left, bottom, right and top, in design pixels.
    Vector4 border;

    // Width and depth of the ground that it covers, in design pixels.
    Vector2 foot;

    // Whether it repeats when it is used as a texture.
    bool repeats = false;

    // Whether one drawing at its own size serves all, since it has no sharp edges.
    bool isSoft = false;

    // Whether it takes so long that the build draws it, for the screens of most phones.
    bool isDrawnAhead = false;

    bool AnySize() const { return _isSvg; }

    // The same without the group of shapes that has this id. None when there is no such group.
    std::shared_ptr<Drawing> Without(std::string_view id) const;

    // May run on any thread. Answers no pixels when the file is broken.
    Pixels Draw(int width, int height) const;

    // For the build: writes what Draw reads then, unless it is there already. Answers the file.
    std::string DrawAhead(int width, int height) const;
    static std::string FolderAhead();

private:
    std::string _bytes;
    bool _isSvg = false;
    std::string FileAhead(int width, int height) const;
    void ReadSvgHead(std::string_view file);
    void ReadPngHead(std::string_view file);
    void ReadJpegHead(std::string_view file);
};
}

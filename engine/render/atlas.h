#pragma once
#include "engine/base/global.h"
#include "engine/render/painter.h"
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// Pictures and letters, packed into few large textures, so that what is drawn together costs few draw calls.
// Only for use while something is being painted. What was not shown for a while makes room for others.
class Atlas {
public:
    using Place = std::uint64_t; // 0 is none

    // Keeps pixels: rgba, rows from the top, colours multiplied by their alpha.
    Place Add(int width, int height, const std::uint8_t* pixels);
    PictureOnChip Find(Place place); // without a texture: it had to make room. Add it again
};
inline constinit Global<Atlas> TheAtlas;
}

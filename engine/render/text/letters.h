#pragma once
#include "engine/base/global.h"
#include "engine/render/atlas.h"
#include "engine/render/text/typeface.h"
#include <unordered_map>

namespace engine {

// A typeface at one size, with its letters on the graphics chip.
class LetterSize {
public:
    struct Letter {
        // Has no texture when there is nothing to show.
        PictureOnChip picture;

        // Counted from its origin, in pixels, y up.
        float left = 0, top = 0, width = 0, height = 0;
    };

    // The shift is the part of a pixel by which the letter stands further to the right.
    Letter Find(std::uint32_t shape, float shift);

    const Typeface* face = nullptr;
    float pixels = 0, outline = 0;

private:
    friend class LetterSizes;
    struct Kept {
        Atlas::Place place = 0;
        int left = 0, top = 0, width = 0, height = 0;
    };
    std::unordered_map<std::uint64_t, Kept> _letters;

    // The last frame that wanted this size, and the last one that showed it.
    std::int64_t _asked = 0, _used = 0;

    // In how many frames in a row it was wanted.
    int _times = 0;
};

// Letters are drawn at the very size that the screen shows. While a text grows or shrinks, it makes do with a size near
// by.
class LetterSizes {
public:
    // The answer is valid while the present picture is painted.
    LetterSize& For(const Typeface& face, float pixels, float outline = 0);

private:
    std::vector<std::unique_ptr<LetterSize>> _sizes;
};
inline constinit Global<LetterSizes> Letters;
}

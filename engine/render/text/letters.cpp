/*
 * Picks the size at which letters are painted and supplies their pictures from the atlas.
 * LetterSizes::For chooses or makes a LetterSize once the asked size is rounded; Find on that
 * answer draws a shape when its picture is lacking and remembers its place. A new size stays
 * without letters until For hands it out, which is how For tells a size that can stand in from one
 * that can't.
 */
#include "engine/render/text/letters.h"
#include "engine/base/clock.h"

namespace engine {

// The shift is cut to quarters of a pixel, so 0.3 is drawn at 0.25. The quarter fills the upper
// half of the key and the shape the lower.
LetterSize::Letter LetterSize::Find(std::uint32_t shape, float shift) {
    if (!shape) return {};
    int quarters = std::clamp(int(shift * 4), 0, 3);
    auto [found, isNew] = _letters.try_emplace(std::uint64_t(quarters) << 32 | shape);
    Kept& kept = found->second;
    auto answer = [&] {
        return Letter{TheAtlas->Find(kept.place), float(kept.left), float(kept.top), float(kept.width),
                      float(kept.height)};
    };
    // A width of 0 records that the shape was drawn before and came out empty.
    if (!isNew && !kept.width) return {};
    // Without a texture at the kept place, the letter is drawn and added again below.
    if (!isNew)
        if (Letter letter = answer(); letter.picture.texture) return letter;

    auto drawn = face->Draw(shape, pixels, float(quarters) / 4, outline);
    if (drawn.width <= 0) return {};
    // An empty pixel around it keeps its edges smooth.
    kept = {0, drawn.left - 1, drawn.top + 1, drawn.width + 2, drawn.height + 2};
    std::vector<std::uint8_t> rgba(std::size_t(kept.width) * std::size_t(kept.height) * 4);
    for (int y = 0; y < drawn.height; y++)
        for (int x = 0; x < drawn.width; x++)
            std::memset(&rgba[std::size_t((y + 1) * kept.width + x + 1) * 4],
                        drawn.cover[std::size_t(y * drawn.width + x)], 4);
    kept.place = TheAtlas->Add(kept.width, kept.height, rgba.data());
    return answer();
}

LetterSize& LetterSizes::For(const Typeface& face, float pixels, float outline) {
    constexpr std::int64_t keptFrames = 600;
    // Sixteenths are exact in a float, so sizes can be compared with == below: 20.03 becomes 20.
    pixels = std::clamp(std::round(pixels * 16) / 16, 1.f, 700.f);
    outline = std::round(outline * 16) / 16;
    std::int64_t frame = Time->Frame();

    // The nearest size is the smallest that is large enough, or else the largest.
    LetterSize* wanted = nullptr;
    LetterSize* near = nullptr;
    for (auto& size : _sizes) {
        if (size->face != &face) continue;
        if (size->pixels == pixels && size->outline == outline) wanted = size.get();
        bool isLike = std::abs(size->outline / size->pixels - outline / pixels) < 0.01f &&
                      size->pixels > 0.75f * pixels && size->pixels < 2 * pixels;
        if (!isLike || size->_letters.empty()) continue;
        bool isNearer = !near;
        if (near && near->pixels < pixels)
            isNearer = size->pixels > near->pixels;
        else if (near)
            isNearer = size->pixels >= pixels && size->pixels < near->pixels;
        if (isNearer) near = size.get();
    }
    // Marked before old sizes are thrown out, so that near survives the erasing below.
    if (near) near->_used = frame;
    if (!wanted) {
        std::erase_if(_sizes, [&](auto& size) { return size->_used + keptFrames < frame; });
        wanted = _sizes.emplace_back(std::make_unique<LetterSize>()).get();
        wanted->face = &face;
        wanted->pixels = pixels;
        wanted->outline = outline;
    }
    // Counts a frame once, however often it asks. Asked for in frames 10, 11 and 12, a size
    // reaches 3 in the last and is then drawn even if another is near.
    if (wanted->_asked != frame) wanted->_times = wanted->_asked + 1 == frame ? wanted->_times + 1 : 1;
    wanted->_asked = wanted->_used = frame;
    bool isDue = !near || TheAtlas->Exact || wanted->_times >= 3 || !wanted->_letters.empty();
    return isDue ? *wanted : *near;
}
}

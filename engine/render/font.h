#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/scene/resources.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

ENGINE_ENUM(TextAlign, Left, Center, Right)
ENGINE_ENUM(TextPlace, Top, Middle, Bottom)

// A typeface: a .font file names an installed one, its weight and its fall-backs for characters it lacks. Measured without a display too.
class Font : public Asset {
public:
    static std::shared_ptr<Font> BuiltIn(); // stands in for a missing one
    bool Has(char32_t character) const;     // itself, without fall-backs
    float LineHeight(float size) const;
    float Ascent(float size) const;
    float Advance(char32_t character, float size) const;

private:
    friend struct FontReader;
    friend class GlyphCache;
    std::vector<std::string> _files;
    int _id = 0;
};

struct TextStyle {
    std::shared_ptr<Font> font;
    float size = 32;
    float lineSpacing = 1, letterSpacing = 0;
    TextAlign align = TextAlign::Center;
    TextPlace place = TextPlace::Middle;
    bool wrap = true;  // across: wrap, or overflow
    bool cut = false;  // down: cut what does not fit, or overflow
    bool tags = true;  // <color=#ff8800> or <color="red"> … </color>, <b>
    float fitFrom = 0; // above 0: shrinks from `size` down to this until the text fits
    Color color;
    bool operator==(const TextStyle&) const = default;
};

// Text set into a box: where each character stands. Characters run from left to right in the order given.
struct TextLayout {
    struct Glyph {
        char32_t character;
        float x, y; // of its origin on the base line, from the box's upper left corner, y up
        float size;
        Color color;
        int line;
        const Font* font;
    };
    std::vector<Glyph> glyphs; // line feeds included, without extent
    std::vector<int> lineStarts;
    Vector2 size;
    int Lines() const { return int(lineStarts.size()); }
};
TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 box);
Vector2 PreferredSize(std::string_view text, const TextStyle& style, float width = 0); // 0: no wrapping
}

#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/scene/resources.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Typeface;

ENGINE_ENUM(TextAlign, Left, Center, Right)
ENGINE_ENUM(TextPlace, Top, Middle, Bottom)

// A font file that is installed on the device, by name, with others for the characters that it lacks. Measured without
// a display too, and everywhere alike. A .font file reads {"file": "Garuda-Bold.ttf"}, and may name "fallbacks" that
// come before the common ones. Digits are equally wide.
class Font : public Asset {
public:
    // stands in for a missing one
    static std::shared_ptr<Font> BuiltIn();
    // itself, without fall-backs
    bool Has(char32_t character) const;
    float LineHeight(float size) const;
    // from the base line up to the top of the line
    float Ascent(float size) const;
    float Advance(char32_t character, float size) const;

    // the first that has it
    const Typeface* FaceFor(char32_t character) const;
    const Typeface& Face() const { return *FaceAt(0); }

private:
    friend struct FontReader;
    const Typeface* FaceAt(std::size_t index) const;
    std::vector<std::string> _files;
    // opened when they are first needed
    mutable std::vector<std::shared_ptr<const Typeface>> _faces;
};

struct TextStyle {
    // none: the built-in one
    std::shared_ptr<Font> font;
    // in design pixels, as all lengths here
    float size = 32;
    // times the font's own
    float lineSpacing = 1;
    float letterSpacing = 0;
    TextAlign align = TextAlign::Center;
    TextPlace place = TextPlace::Middle;
    // across: wrap, or overflow
    bool wrap = true;
    // down: cut what does not fit, or overflow
    bool cut = false;
    // <color=#ff8800> or <color="red"> … </color>; <b> and <i> are left out
    bool tags = true;
    // above 0: shrinks from `size` down to this until the text fits
    float fitFrom = 0;
    bool operator==(const TextStyle&) const = default;
};

// Text set into a box: where each character stands. Characters run from left to right in the order given.
struct TextLayout {
    struct Glyph {
        char32_t character = 0;
        // of its origin on the base line, from the box's upper left corner, y up
        float x = 0, y = 0;
        // to the next one. Marks have none: they stand on the character before
        float advance = 0;
        int line = 0;
        // by a tag
        bool colored = false;
        Color color;
        const Typeface* face = nullptr;
        // what the face draws for it; 0: nothing
        std::uint32_t shape = 0;
    };
    // all characters that show, in order; spaces and line feeds included, tags not
    std::vector<Glyph> glyphs;
    std::vector<int> lineStarts;
    // of the whole text
    Vector2 size;
    float fontSize = 0;
    std::shared_ptr<const Font> font;
    int Lines() const { return int(lineStarts.size()); }
};
// a width or height of 0 is no limit
TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 box);
// 0: no wrapping
Vector2 PreferredSize(std::string_view text, const TextStyle& style, float width = 0);
}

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

// A font file that is installed on the device, by name, with others for the characters that it lacks. Measured without a display too, and everywhere alike.
// A .font file reads {"file": "Garuda-Bold.ttf"}, and may name "fallbacks" that come before the common ones. Digits are equally wide.
class Font : public Asset {
public:
    static std::shared_ptr<Font> BuiltIn(); // stands in for a missing one
    bool Has(char32_t character) const;     // itself, without fall-backs
    float LineHeight(float size) const;
    float Ascent(float size) const; // from the base line up to the top of the line
    float Advance(char32_t character, float size) const;

    const Typeface* FaceFor(char32_t character) const; // the first that has it
    const Typeface& Face() const { return *FaceAt(0); }

private:
    friend struct FontReader;
    const Typeface* FaceAt(std::size_t index) const;
    std::vector<std::string> _files;
    mutable std::vector<std::shared_ptr<const Typeface>> _faces; // opened when they are first needed
};

struct TextStyle {
    std::shared_ptr<Font> font; // none: the built-in one
    float size = 32;            // in design pixels, as all lengths here
    float lineSpacing = 1;      // times the font's own
    float letterSpacing = 0;
    TextAlign align = TextAlign::Center;
    TextPlace place = TextPlace::Middle;
    bool wrap = true;  // across: wrap, or overflow
    bool cut = false;  // down: cut what does not fit, or overflow
    bool tags = true;  // <color=#ff8800> or <color="red"> … </color>; <b> and <i> are left out
    float fitFrom = 0; // above 0: shrinks from `size` down to this until the text fits
    bool operator==(const TextStyle&) const = default;
};

// Text set into a box: where each character stands. Characters run from left to right in the order given.
struct TextLayout {
    struct Glyph {
        char32_t character = 0;
        float x = 0, y = 0; // of its origin on the base line, from the box's upper left corner, y up
        float advance = 0;  // to the next one. Marks have none: they stand on the character before
        int line = 0;
        bool colored = false; // by a tag
        Color color;
        const Typeface* face = nullptr;
        std::uint32_t shape = 0; // what the face draws for it; 0: nothing
    };
    std::vector<Glyph> glyphs; // all characters that show, in order; spaces and line feeds included, tags not
    std::vector<int> lineStarts;
    Vector2 size; // of the whole text
    float fontSize = 0;
    std::shared_ptr<const Font> font;
    int Lines() const { return int(lineStarts.size()); }
};
TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 box);         // a width or height of 0 is no limit
Vector2 PreferredSize(std::string_view text, const TextStyle& style, float width = 0); // 0: no wrapping
}

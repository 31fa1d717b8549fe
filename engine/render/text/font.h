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
    // Stands in for a missing font.
    static std::shared_ptr<Font> BuiltIn();

    // Whether the font itself has it, without its fallbacks.
    bool Has(char32_t character) const;

    float LineHeight(float size) const;

    // From the base line up to the top of the line.
    float Ascent(float size) const;

    float Advance(char32_t character, float size) const;

    // The first typeface that has the character; the font itself comes before its fallbacks.
    const Typeface* FaceFor(char32_t character) const;

    const Typeface& Face() const { return *FaceAt(0); }

private:
    friend struct FontReader;
    const Typeface* FaceAt(std::size_t index) const;
    std::vector<std::string> _files;

    // Opened when they are first needed.
    mutable std::vector<std::shared_ptr<const Typeface>> _faces;
};

struct TextStyle {
    // None takes the built-in one.
    std::shared_ptr<Font> font;

    // In design pixels, as all lengths here.
    float size = 32;

    // Multiplies the font's own line height.
    float lineSpacing = 1;

    float letterSpacing = 0;
    TextAlign align = TextAlign::Center;
    TextPlace place = TextPlace::Middle;

    // Whether long lines wrap or run over the side.
    bool wrap = true;

    // Whether lines that wrap are about equally long, so that no word stands alone in the last one.
    bool balance = false;

    // Whether text that is too high for the box is cut or runs over the edge.
    bool cut = false;

    // Whether tags count: <color=#ff8800> or <color="red"> … </color>. Tags for <b> and <i> are left out.
    bool tags = true;

    // Above 0, the text shrinks from `size` down to this until it fits.
    float fitFrom = 0;

    bool operator==(const TextStyle&) const = default;
};

// Text set into a box: where each character stands. Characters run from left to right in the order given.
struct TextLayout {
    struct Glyph {
        char32_t character = 0;

        // Its origin on the base line, counted from the box's upper left corner, y up.
        float x = 0, y = 0;

        // The way to the next one. Marks have none, since they stand on the character before.
        float advance = 0;

        int line = 0;

        // Whether a tag gives it a colour.
        bool colored = false;
        Color color;

        const Typeface* face = nullptr;

        // What the face draws for it; 0 for nothing.
        std::uint32_t shape = 0;
    };

    // All characters that show, in order. Spaces and line feeds are included, tags are not.
    std::vector<Glyph> glyphs;

    std::vector<int> lineStarts;

    // The size of the whole text.
    Vector2 size;

    float fontSize = 0;
    std::shared_ptr<const Font> font;
    int Lines() const { return int(lineStarts.size()); }
};

// A width or height of 0 is no limit.
TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 box);

// With a width of 0 nothing wraps.
Vector2 PreferredSize(std::string_view text, const TextStyle& style, float width = 0);
}

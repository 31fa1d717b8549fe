#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

// One font file. It measures in shares of the font size and without hinting, so that text is equally wide on every
// device, and draws letters at any size. Each is opened once and stays open.
class Typeface {
public:
    // Finds a file by its name; "Name.ttc#2" is the third face in a collection. Null when it is not installed.
    static std::shared_ptr<const Typeface> Find(std::string_view file);

    // For a device without any font. Each character is an empty box.
    static std::shared_ptr<const Typeface> Boxes();

    float ascent = 0.95f, lineHeight = 1.2f;
    bool Has(char32_t character) const;

    struct Shaped {
        float advance = 0;

        // 0 draws nothing.
        std::uint32_t shape = 0;

        // A mark, which is drawn with the character before.
        bool isJoined = false;
    };

    // Writes one result for each character.
    void Shape(std::span<const char32_t> characters, Shaped* shaped) const;

    // What a letter covers of each pixel, rows from the top. Left and top tell where that lies from the letter's
    // origin, y up.
    struct Drawn {
        int left = 0, top = 0, width = 0, height = 0;
        std::vector<std::uint8_t> cover;
    };

    // Draws a letter moved to the right by a part of a pixel, and widened to all sides by the outline.
    Drawn Draw(std::uint32_t shape, float pixels, float shift, float outline) const;

    ~Typeface();

private:
    // One of the glyphs that make up a letter with its marks.
    struct Part {
        std::uint32_t glyph = 0;

        // In font units.
        int x = 0, y = 0;

        auto operator<=>(const Part&) const = default;
    };

    struct File;
    Typeface();
    void ShapeRun(std::span<const char32_t> characters, std::uint32_t script, Shaped* shaped) const;
    std::uint32_t ShapeOf(std::vector<Part> parts) const;

    // Null when it draws boxes.
    std::unique_ptr<File> _file;

    int _unitsPerSize = 1000, _digitWidth = 0;
    mutable std::map<std::vector<Part>, std::uint32_t> _shapes;

    // The parts of each shape; the first shape has the number 1.
    mutable std::vector<const std::vector<Part>*> _partsOf;
};
}

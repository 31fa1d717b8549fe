/*
 * Opens the device's fonts, shapes text with HarfBuzz and draws it with FreeType. Find opens a
 * typeface and keeps it for later calls. Shape cuts characters into runs of one script, and
 * ShapeRun turns each letter with its marks into a list of placed glyphs, which ShapeOf gives a
 * number. Draw takes that number, so it must come from the same typeface. Measures are shares of
 * the font size, while drawings are in pixels.
 */
#include "engine/render/text/typeface.h"
#include "engine/base/global.h"
#include "engine/base/math.h"
#include "engine/base/text.h"

#include <filesystem>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>

namespace engine {

namespace {

// Each open file shares it, so FreeType is closed after the last face that needs it.
struct Library {
    FT_Library handle = nullptr;
    Library() { FT_Init_FreeType(&handle); }
    ~Library() { FT_Done_FreeType(handle); }
};

// The device's font files and those of them that are open.
struct InstalledFonts {
    std::map<std::string, std::string, std::less<>> paths;
    std::map<std::string, std::shared_ptr<const Typeface>, std::less<>> open;
    std::shared_ptr<Library> library = std::make_shared<Library>();

    // Searches the folders once, when the object is made, so fonts installed later aren't found. A
    // folder that can't be read is passed over. Of files with the same name in different folders
    // the first one met is kept.
    InstalledFonts() {
        for (auto* folder : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
            std::error_code fault;
            std::filesystem::recursive_directory_iterator end;
            std::filesystem::recursive_directory_iterator file(
                folder, std::filesystem::directory_options::skip_permission_denied, fault);
            for (; !fault && file != end; file.increment(fault))
                paths.emplace(file->path().filename().string(), file->path().string());
        }
    }
};
constinit Global<InstalledFonts> Installed;

bool IsDigit(char32_t character) { return character >= '0' && character <= '9'; }

}

struct Typeface::File {
    std::shared_ptr<Library> library;
    FT_Face face = nullptr;
    hb_font_t* font = nullptr;
    hb_buffer_t* buffer = nullptr;
    // The body runs before the members are destroyed, so the face is closed while its library
    // still exists. When Find gives up early, font and buffer are still null, which HarfBuzz
    // accepts here.
    ~File() {
        hb_buffer_destroy(buffer);
        hb_font_destroy(font);
        FT_Done_Face(face);
    }
};

Typeface::Typeface() = default;
Typeface::~Typeface() = default;

// This typeface has no _file, and by that the other methods know it: Has finds nothing, Shape
// gives fixed widths and Draw makes boxes.
std::shared_ptr<const Typeface> Typeface::Boxes() {
    auto& boxes = Installed->open[""];
    if (!boxes) boxes.reset(new Typeface);
    return boxes;
}

std::shared_ptr<const Typeface> Typeface::Find(std::string_view name) {
    // Typefaces are kept under the whole name, number included. Failures aren't kept, so a missing
    // font is looked up again at each call.
    if (auto open = Installed->open.find(name); open != Installed->open.end()) return open->second;
    auto mark = name.find('#');
    auto path = Installed->paths.find(name.substr(0, mark));
    if (path == Installed->paths.end()) return nullptr;
    // The number behind '#' picks a face in a file that holds several: "a.ttc#2" is the face with
    // index 2. Without a readable number it is 0.
    int index = mark == name.npos ? 0 : int(ToInteger(name.substr(mark + 1)).value_or(0));

    auto file = std::make_unique<File>();
    file->library = Installed->library;
    // Fonts made of fixed bitmaps are refused, since Draw needs outlines for any size.
    if (FT_New_Face(file->library->handle, path->second.c_str(), index, &file->face) || !FT_IS_SCALABLE(file->face))
        return nullptr;
    hb_blob_t* blob = hb_blob_create_from_file(path->second.c_str());
    hb_face_t* data = hb_face_create(blob, unsigned(index));
    file->font = hb_font_create(data);
    file->buffer = hb_buffer_create();
    // The font holds its own reference to the face, and the face to the blob, so these two can be
    // let go.
    hb_face_destroy(data);
    hb_blob_destroy(blob);

    std::shared_ptr<Typeface> face(new Typeface);
    face->_unitsPerSize = std::max<int>(1, file->face->units_per_EM);
    // HarfBuzz measures in the font's own units here. With 2000 units to the size, an ascender of
    // 1500 becomes 0.75. The descender is negative, hence the minus below.
    float unit = 1 / float(face->_unitsPerSize);
    hb_font_extents_t extents{};
    hb_font_get_h_extents(file->font, &extents);
    face->ascent = float(extents.ascender) * unit;
    face->lineHeight = float(extents.ascender - extents.descender + extents.line_gap) * unit;
    for (char32_t digit = '0'; digit <= '9'; digit++) {
        hb_codepoint_t glyph = 0;
        hb_glyph_extents_t ink{};
        // The place for a digit is as wide as the ink of the widest one and a 25th of the size: at
        // 1000 units, ink of 500 gives 540. ShapeRun sets digits by it, so that changing numbers
        // don't jitter.
        if (hb_font_get_nominal_glyph(file->font, digit, &glyph) && hb_font_get_glyph_extents(file->font, glyph, &ink))
            face->_digitWidth = std::max(face->_digitWidth, int(ink.width) + face->_unitsPerSize / 25);
    }
    face->_file = std::move(file);
    Installed->open[std::string(name)] = face;
    return face;
}

bool Typeface::Has(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return _file && hb_font_get_nominal_glyph(_file->font, character, &glyph);
}

// ---- Measuring

std::uint32_t Typeface::ShapeOf(std::vector<Part> parts) const {
    // Numbers begin at 1, as 0 stands for nothing to draw. Equal lists share a number and thereby
    // their pictures. _partsOf points at the keys in _shapes, so these must stay where they are
    // and never be erased.
    if (parts.empty()) return 0;
    auto [shape, isNew] = _shapes.try_emplace(std::move(parts), std::uint32_t(_partsOf.size() + 1));
    if (isNew) _partsOf.push_back(&shape->first);
    return shape->second;
}

void Typeface::Shape(std::span<const char32_t> characters, Shaped* shaped) const {
    if (!_file) {
        for (std::size_t i = 0; i < characters.size(); i++)
            shaped[i] = {0.6f, characters[i] > ' ' ? ShapeOf({{characters[i]}}) : 0};
        return;
    }
    auto* unicode = hb_unicode_funcs_get_default();
    auto isNeutral = [](hb_script_t script) {
        return script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
    };
    std::size_t begin = 0;
    // The script decides by which rules marks are placed.
    hb_script_t script = HB_SCRIPT_COMMON;
    for (std::size_t i = 0; i < characters.size(); i++) {
        hb_script_t next = hb_unicode_script(unicode, characters[i]);
        // Spaces, digits and marks belong to no script and stay in the run that they are in. Those
        // at the very beginning join the first script that follows: "1 ab" is one Latin run.
        if (isNeutral(next) || next == script) continue;
        if (!isNeutral(script)) {
            ShapeRun(characters.subspan(begin, i - begin), script, shaped + begin);
            begin = i;
        }
        script = next;
    }
    ShapeRun(characters.subspan(begin), script, shaped + begin);
}

void Typeface::ShapeRun(std::span<const char32_t> characters, std::uint32_t script, Shaped* shaped) const {
    auto* buffer = _file->buffer;
    hb_buffer_clear_contents(buffer);
    static_assert(sizeof(char32_t) == sizeof(hb_codepoint_t));
    hb_buffer_add_codepoints(buffer, reinterpret_cast<const hb_codepoint_t*>(characters.data()), int(characters.size()),
                             0, int(characters.size()));
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    // Letters of scripts that run to the left come joined and in the order in which they are seen. Under their own
    // rules they would be joined again.
    bool runsLeft = hb_script_get_horizontal_direction(hb_script_t(script)) == HB_DIRECTION_RTL;
    hb_buffer_set_script(buffer, runsLeft ? HB_SCRIPT_COMMON : hb_script_t(script));
    // Otherwise the language would be the device's.
    hb_buffer_set_language(buffer, hb_language_from_string("en", -1));
    // These features are off, so that each character keeps a shape of its own.
    hb_feature_t features[3] = {};
    const hb_tag_t unwanted[] = {HB_TAG('l', 'i', 'g', 'a'), HB_TAG('c', 'l', 'i', 'g'), HB_TAG('c', 'a', 'l', 't')};
    for (int i = 0; i < 3; i++) features[i] = {unwanted[i], 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    hb_shape(_file->font, buffer, features, 3);

    unsigned count = 0;
    auto* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer, &count);
    float unit = 1 / float(_unitsPerSize);
    // Each character counts as joined until a cluster begins at it. For an e with a separate
    // accent, the e gets the shape and width of both, and the accent stays joined with a width of
    // 0.
    for (std::size_t i = 0; i < characters.size(); i++) shaped[i] = {0, 0, true};
    for (unsigned i = 0; i < count;) {
        // Each round takes a letter with its marks.
        unsigned cluster = glyphs[i].cluster;
        std::vector<Part> parts;
        int x = 0;
        for (; i < count && glyphs[i].cluster == cluster; i++) {
            hb_glyph_extents_t ink{};
            // A space has no ink and thus no part, but its advance still counts. A glyph whose
            // extents can't be read is kept.
            bool isEmpty = hb_font_get_glyph_extents(_file->font, glyphs[i].codepoint, &ink) && !ink.width;
            if (!isEmpty) parts.push_back({glyphs[i].codepoint, x + places[i].x_offset, places[i].y_offset});
            x += places[i].x_advance;
        }
        hb_glyph_extents_t ink{};
        if (IsDigit(characters[cluster]) && parts.size() == 1 &&
            hb_font_get_glyph_extents(_file->font, parts[0].glyph, &ink)) {
            // A digit stands in the middle of a place that is equally wide for all.
            parts[0].x = (_digitWidth - ink.width) / 2 - ink.x_bearing;
            x = _digitWidth;
        }
        shaped[cluster] = {float(x) * unit, ShapeOf(std::move(parts)), false};
    }
}

// ---- Drawing

// An empty box, for a device without any font.
static Typeface::Drawn DrawBox(float pixels) {
    // At 20 pixels the box is 10 wide and 14 high with a line of 1. The lower limits keep a hole
    // in the middle at tiny sizes.
    int width = std::max(3, int(pixels * 0.5f));
    int height = std::max(3, int(pixels * 0.7f));
    int line = std::max(1, int(pixels * 0.06f));
    Typeface::Drawn drawn{0, height, width, height, std::vector<std::uint8_t>(std::size_t(width * height))};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            if (std::min({x, y, width - 1 - x, height - 1 - y}) < line) drawn.cover[std::size_t(y * width + x)] = 255;
    return drawn;
}

Typeface::Drawn Typeface::Draw(std::uint32_t shape, float pixels, float shift, float outline) const {
    Drawn drawn;
    // An empty drawing, with a width of 0, is the answer for an unknown shape and for one without
    // ink.
    if (!shape || shape > _partsOf.size()) return drawn;
    if (!_file) return DrawBox(pixels);

    // The face is shared by all sizes, so each call sets its own. FreeType counts in 64ths of a
    // point, and at 72 dots per inch a point is a pixel.
    FT_Set_Char_Size(_file->face, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
    // Turns font units into 64ths of a pixel: at 32 pixels and 2048 units it is 1.
    float unit = pixels * 64 / float(_unitsPerSize);
    struct Bitmap {
        FT_Glyph glyph;
        ~Bitmap() { FT_Done_Glyph(glyph); }
        // The cast holds because a glyph gets in here only after FT_Glyph_To_Bitmap has succeeded.
        const FT_BitmapGlyphRec& operator*() const { return *reinterpret_cast<FT_BitmapGlyph>(glyph); }
    };
    std::vector<std::unique_ptr<Bitmap>> bitmaps;
    int left = 0, top = 0, right = 0, bottom = 0;
    for (const Part& part : *_partsOf[shape - 1]) {
        FT_Glyph glyph = nullptr;
        if (FT_Load_Glyph(_file->face, part.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
            FT_Get_Glyph(_file->face->glyph, &glyph))
            continue;
        if (outline > 0) {
            FT_Stroker stroker = nullptr;
            FT_Stroker_New(_file->library->handle, &stroker);
            FT_Stroker_Set(stroker, FT_Fixed(std::lround(outline * 64)), FT_STROKER_LINECAP_ROUND,
                           FT_STROKER_LINEJOIN_ROUND, 0);
            // Replaces the glyph by its outer border, which is filled when drawn. The result is
            // the whole letter grown by the outline, not a hollow line.
            FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
            FT_Stroker_Done(stroker);
        }
        FT_Vector place{FT_Pos(std::lround(shift * 64 + float(part.x) * unit)),
                        FT_Pos(std::lround(float(part.y) * unit))};
        if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &place, true)) {
            // On failure the glyph was not replaced and still belongs to this loop. On success the
            // old one is already freed, and Bitmap owns the new one.
            FT_Done_Glyph(glyph);
            continue;
        }
        auto& made = *bitmaps.emplace_back(new Bitmap{glyph});
        auto& image = *made;
        int imageRight = image.left + int(image.bitmap.width);
        int imageBottom = image.top - int(image.bitmap.rows);
        // The first bitmap sets the bounds; starting from 0 would wrongly include the origin. y
        // runs up here, so the bottom is the top less the rows.
        bool isFirst = bitmaps.size() == 1;
        left = isFirst ? image.left : std::min(left, image.left);
        right = isFirst ? imageRight : std::max(right, imageRight);
        top = isFirst ? image.top : std::max(top, image.top);
        bottom = isFirst ? imageBottom : std::min(bottom, imageBottom);
    }
    if (right <= left || top <= bottom) return drawn;
    drawn = {left, top, right - left, top - bottom,
             std::vector<std::uint8_t>(std::size_t(right - left) * std::size_t(top - bottom))};
    for (auto& made : bitmaps) {
        auto& image = **made;
        for (int y = 0; y < int(image.bitmap.rows); y++)
            for (int x = 0; x < int(image.bitmap.width); x++) {
                // Rows run down from the common top: with top at 20, a letter whose image begins
                // at 15 starts in row 5 below its accent.
                auto& cover = drawn.cover[std::size_t(top - image.top + y) * std::size_t(drawn.width) +
                                          std::size_t(image.left - left + x)];
                // Where parts overlap the stronger cover wins, as a sum could overflow the byte.
                // Rows are pitch bytes apart, which may be more than the width.
                cover = std::max(cover, image.bitmap.buffer[y * image.bitmap.pitch + x]);
            }
    }
    return drawn;
}
}

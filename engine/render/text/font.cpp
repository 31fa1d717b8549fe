/*
 * Builds fonts as lists of file names and opens those files only when a character or a measure
 * first needs them. FontReader puts the font's own file first, then its fallbacks, then the common
 * files. FaceAt fills _faces in step with _files, so one index serves both, and FaceFor walks them
 * in that order. Line measures come from the first face alone.
 */
#include "engine/render/text/font.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/render/text/typeface.h"

namespace engine {

// Every font falls back to these. The Debian packages that scripts/setup.sh installs contain them.
static constexpr const char* commonFiles[] = {"Quicksand-Bold.ttf",     "Garuda-Bold.ttf",
                                              "NotoSans-Bold.ttf",      "NotoSansArabic-Bold.ttf",
                                              "NotoSansCJK-Bold.ttc#2", "NotoSansSymbols2-Regular.ttf"};

struct FontReader {
    static std::shared_ptr<Font> Make(std::vector<std::string> files) {
        auto font = std::make_shared<Font>();
        font->_files = std::move(files);
        // A common file that is already named keeps its earlier place: with "Garuda-Bold.ttf" as
        // the font's own, only the other five are added.
        for (auto* file : commonFiles)
            if (std::ranges::find(font->_files, file) == font->_files.end()) font->_files.push_back(file);
        return font;
    }
    static std::shared_ptr<Asset> Read(std::string bytes, std::string_view name) {
        Json json = Json::Parse(bytes, name);
        auto fault = [&](int line, const char* what) {
            return JsonError(std::string(name) + ":" + ToText(std::int64_t(line)) + ": " + what);
        };
        if (json.kind != Json::Object) throw fault(json.line, "expected { }");
        std::vector<std::string> files;
        const Json* own = json.Find("file");
        if (!own || own->kind != Json::Text) throw fault(json.line, "a font needs the name of its \"file\"");
        files.push_back(own->text);
        if (const Json* others = json.Find("fallbacks"))
            for (const Json& other : others->items)
                if (other.kind == Json::Text) files.push_back(other.text);
        return Make(std::move(files));
    }
};
static const AssetLoader fonts(typeid(Font), ".font", FontReader::Read);

namespace {
struct BuiltInFont {
    // With no names given, the first common file becomes the font itself.
    std::shared_ptr<Font> font = FontReader::Make({});
};
constinit Global<BuiltInFont> TheBuiltInFont;
}
std::shared_ptr<Font> Font::BuiltIn() { return TheBuiltInFont->font; }

// The first is always there. Null: a fall-back that is not installed.
const Typeface* Font::FaceAt(std::size_t index) const {
    // The index must be below the size of _files. A missing face is stored as null, so its error
    // is logged once for each font.
    while (_faces.size() <= index) {
        auto& file = _files[_faces.size()];
        auto face = Typeface::Find(file);
        if (!face) Log->Error("The font '" + file + "' is not installed: run scripts/setup.sh");
        // Only the first face needs a substitute, since Face() dereferences it. If files 0 and 1
        // are missing, file 2 serves as face 0 and again as face 2.
        for (std::size_t other = 1; !face && _faces.empty() && other < _files.size(); other++)
            face = Typeface::Find(_files[other]);
        if (!face && _faces.empty()) face = Typeface::Boxes();
        _faces.push_back(std::move(face));
    }
    return _faces[index].get();
}

const Typeface* Font::FaceFor(char32_t character) const {
    for (std::size_t i = 0; i < _files.size(); i++)
        if (auto* face = FaceAt(i); face && face->Has(character)) return face;
    // No face has the character, so the first one must deal with it.
    return &Face();
}

bool Font::Has(char32_t character) const { return Face().Has(character); }
float Font::LineHeight(float size) const { return Face().lineHeight * size; }
float Font::Ascent(float size) const { return Face().ascent * size; }
float Font::Advance(char32_t character, float size) const {
    Typeface::Shaped shaped;
    FaceFor(character)->Shape({&character, 1}, &shaped);
    return shaped.advance * size;
}
}

/*
 * Reads the head of an SVG, PNG or JPEG picture for its size and, in an SVG, for layout hints, and
 * later turns the kept bytes into pixels multiplied by their alpha. The constructor picks a reader
 * by the first bytes and throws when no usable size comes out. Draw first looks for pixels that
 * DrawAhead stored, if the picture is marked for that, and otherwise decodes the bytes through
 * SDL. Both find the stored file by the same name, made from the content's checksum and the asked
 * size.
 */
#include "engine/render/drawing.h"
#include "engine/base/text.h"
#include "engine/bundles/bundle.h"
#include "engine/platform/files.h"

#include <SDL_image.h>
#include <stdexcept>
#include <zlib.h>

namespace engine {

// Opaque pixels are left as they are. Adding 127 rounds to the nearest: 200 at alpha 128 gives
// (25600 + 127) / 255 = 100.
void MultiplyByAlpha(std::uint8_t* rgba, std::size_t pixels) {
    for (std::uint8_t *pixel = rgba, *end = rgba + pixels * 4; pixel != end; pixel += 4)
        for (int i = 0; i < 3 && pixel[3] < 255; i++) pixel[i] = std::uint8_t((pixel[i] * pixel[3] + 127) / 255);
}

namespace {

[[noreturn]] void Fail(std::string_view file, const char* fault) {
    throw std::runtime_error(std::string(file) + ": " + fault);
}

unsigned BigEndian(std::string_view bytes, std::size_t at, int count) {
    unsigned number = 0;
    // Without the cast a byte above 127 could be negative and set all higher bits. The bytes 1 and
    // 2 give 258. Callers must make sure that the range exists.
    for (int i = 0; i < count; i++) number = number << 8 | std::uint8_t(bytes[at + std::size_t(i)]);
    return number;
}

// The text of an attribute of an element.
std::string_view Attribute(std::string_view tag, std::string_view name) {
    for (std::size_t at = 0; (at = tag.find(name, at)) != tag.npos; at += name.size()) {
        std::size_t equals = at + name.size();
        // White space before and an equals sign right after are required, so "width" isn't found
        // inside "stroke-width".
        if (at == 0 || !std::isspace(std::uint8_t(tag[at - 1])) || equals + 1 >= tag.size() || tag[equals] != '=')
            continue;
        std::size_t end = tag.find(tag[equals + 1], equals + 2);
        if (end != tag.npos) return tag.substr(equals + 2, end - equals - 2);
    }
    return {};
}

// "24 10" or "24,10"; what follows a number, as in "24px", is left out.
std::vector<float> Numbers(std::string_view text) {
    std::vector<float> numbers;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = std::min(text.find_first_of(" ,", at), text.size());
        std::string_view word = text.substr(at, end - at);
        word = word.substr(0, word.find_first_not_of("+-.0123456789"));
        if (auto number = ToNumber(word)) numbers.push_back(float(*number));
        at = end + 1;
    }
    return numbers;
}

// A gradient in the box of its shape may write its ends as shares, "0.5" for "50%". The reader knows only the latter.
std::string WithGradientsInPercent(std::string_view svg) {
    constexpr std::string_view ends[] = {"x1", "y1", "x2", "y2", "cx", "cy", "r"};
    std::string written;
    while (true) {
        // When no gradient is left, the search for '>' starts at npos and fails too, so one check
        // covers both.
        std::size_t at = svg.find("Gradient "), end = svg.find('>', at);
        if (end == svg.npos) return written.append(svg);
        std::string tag(svg.substr(at, end - at));
        bool isInBox = Attribute(tag, "gradientUnits") != "userSpaceOnUse";
        for (auto name : ends) {
            auto value = Attribute(tag, name);
            auto share = isInBox ? ToNumber(value) : std::nullopt;
            // The value is a view into the tag, which gives the place to replace. Replacing makes
            // such views stale, so each name is looked up afresh.
            if (share) tag.replace(std::size_t(value.data() - tag.data()), value.size(), ToText(*share * 100) + "%");
        }
        written.append(svg.substr(0, at)).append(tag);
        svg.remove_prefix(end);
    }
}

}

Drawing::Drawing(std::string bytes, std::string_view file) : _bytes(std::move(bytes)) {
    if (_bytes.starts_with("\x89PNG"))
        ReadPngHead(file);
    else if (_bytes.starts_with("\xff\xd8"))
        ReadJpegHead(file);
    else
        ReadSvgHead(file);
    // Written as a negation so that a size that is not a number fails as well.
    if (!(size.x > 0 && size.y > 0 && size.x <= 16384 && size.y <= 16384))
        Fail(file, "a picture needs a width and a height, of at most 16384 pixels");
}

void Drawing::ReadSvgHead(std::string_view file) {
    _isSvg = true;
    std::size_t begin = _bytes.find("<svg"), end = _bytes.find('>', begin);
    if (begin == _bytes.npos || end == _bytes.npos) Fail(file, "this is no picture that can be read");
    std::string_view tag = std::string_view(_bytes).substr(begin, end - begin);
    auto width = Numbers(Attribute(tag, "width"));
    auto height = Numbers(Attribute(tag, "height"));
    auto box = Numbers(Attribute(tag, "viewBox"));
    // Width and height count only as a pair. Otherwise the last two numbers of the viewBox do: "0
    // 0 24 10" gives 24 by 10.
    if (width.size() == 1 && height.size() == 1)
        size = {width[0], height[0]};
    else if (box.size() == 4)
        size = {box[2], box[3]};
    if (auto shares = Numbers(Attribute(tag, "data-pivot")); shares.size() == 2) pivot = {shares[0], shares[1]};
    repeats = Attribute(tag, "data-wrap") == "repeat";
    isSoft = Attribute(tag, "data-edges") == "soft";
    isDrawnAhead = Attribute(tag, "data-drawn") == "ahead";
    if (auto covered = Numbers(Attribute(tag, "data-foot")); covered.size() == 2) foot = {covered[0], covered[1]};
    auto edges = Numbers(Attribute(tag, "data-border"));
    if (edges.size() == 1) border = {edges[0], edges[0], edges[0], edges[0]};
    if (edges.size() == 4) border = {edges[0], edges[1], edges[2], edges[3]};
}

void Drawing::ReadPngHead(std::string_view file) {
    if (_bytes.size() < 24) Fail(file, "the file is cut off");
    size = {float(BigEndian(_bytes, 16, 4)), float(BigEndian(_bytes, 20, 4))};
}

void Drawing::ReadJpegHead(std::string_view file) {
    // After the two opening bytes come segments: two bytes of marker, then a length that includes
    // its own two bytes. The step is at least 2, so the loop ends even on a length of 0.
    for (std::size_t at = 2; at + 9 < _bytes.size(); at += 2 + BigEndian(_bytes, at + 2, 2)) {
        unsigned kind = std::uint8_t(_bytes[at + 1]);
        bool isFrame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
        if (!isFrame) continue;
        // A frame header stores the height before the width.
        size = {float(BigEndian(_bytes, at + 7, 2)), float(BigEndian(_bytes, at + 5, 2))};
        return;
    }
    Fail(file, "the file is cut off");
}

std::shared_ptr<Drawing> Drawing::Without(std::string_view id) const {
    std::size_t begin = _isSvg ? _bytes.find("<g id=\"" + std::string(id) + '"') : _bytes.npos;
    std::size_t end = begin;
    // Counts nested groups: the group itself makes it 1, and the tag that brings it back to 0 is
    // its end. As npos is the largest number, min picks whichever tag is still found.
    for (int open = 0; end != _bytes.npos; end = std::min(_bytes.find("<g", end + 1), _bytes.find("</g>", end + 1))) {
        open += _bytes[end + 1] == '/' ? -1 : 1;
        if (open > 0) continue;
        auto rest = std::make_shared<Drawing>(*this);
        rest->_bytes.erase(begin, end - begin + std::string_view("</g>").size());
        return rest;
    }
    return nullptr;
}

std::string Drawing::FolderAhead() { return Files->Content() + "/Drawn"; }

std::string Drawing::FileAhead(int width, int height) const {
    return FolderAhead() + "/" + std::to_string(ChecksumOf(_bytes)) + "-" + std::to_string(width) + "x" +
           std::to_string(height) + ".pixels";
}

std::string Drawing::DrawAhead(int width, int height) const {
    std::string file = FileAhead(width, height);
    if (Files->Exists(file)) return file;
    Pixels drawn = Draw(width, height);
    // The bound is only the room needed at worst. compress2 puts the true length in its place, and
    // the text is cut to that.
    uLongf length = compressBound(drawn.rgba.size());
    std::string packed(length, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &length, drawn.rgba.data(), drawn.rgba.size(), 9);
    packed.resize(length);
    Files->Replace(file, packed);
    return file;
}

Pixels Drawing::Draw(int width, int height) const {
    if (auto packed = isDrawnAhead ? Files->Read(FileAhead(width, height)) : std::nullopt) {
        // The stored file holds bare pixels without a size, so the length follows from the asked
        // one. If unpacking fails, the picture is drawn below.
        uLongf length = uLongf(width) * uLongf(height) * 4;
        Pixels ready{width, height, std::vector<std::uint8_t>(length)};
        auto* bytes = reinterpret_cast<const Bytef*>(packed->data());
        if (uncompress(ready.rgba.data(), &length, bytes, packed->size()) == Z_OK) return ready;
    }
    auto free = [](SDL_Surface* surface) { SDL_FreeSurface(surface); };
    using Surface = std::unique_ptr<SDL_Surface, decltype(free)>;
    // SDL reads this memory without copying it, so the text must outlive the reader.
    std::string svg = _isSvg ? WithGradientsInPercent(_bytes) : "";
    auto& bytes = _isSvg ? svg : _bytes;
    SDL_RWops* reader = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    // The reader keeps the shape and fits it in, so rounded sizes would leave a row or column empty.
    float scale = std::max(float(width) / size.x, float(height) / size.y) - 1e-5f;
    // For a 100 by 50 picture asked at 200 by 120, the scale is just under 2.4 and this gives 240
    // by 120; the copy below drops the 40 columns on the right. The small deduction keeps a
    // rounding error from adding a row.
    auto covering = [scale](float length) { return int(std::ceil(length * scale)); };
    Surface drawn(_isSvg ? IMG_LoadSizedSVG_RW(reader, covering(size.x), covering(size.y)) : IMG_Load_RW(reader, 0));
    SDL_RWclose(reader);
    // This format has the bytes in the order red, green, blue, alpha on every machine, as
    // MultiplyByAlpha needs.
    Surface plain(drawn ? SDL_ConvertSurfaceFormat(drawn.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
    if (!plain) return {};
    // PNG and JPEG come out at their own size whatever was asked, so callers must take the size
    // from the answer.
    if (!_isSvg) {
        width = plain->w;
        height = plain->h;
    }
    // The reader rounds up, so there may be a row or column too much.
    if (plain->w < width || plain->h < height) return {};
    Pixels pixels{width, height, {}};
    pixels.rgba.reserve(std::size_t(width) * std::size_t(height) * 4);
    for (int y = 0; y < height; y++) {
        // A surface's rows may be padded, so each starts at a multiple of the pitch, not of the
        // width.
        auto* row = static_cast<const std::uint8_t*>(plain->pixels) + y * plain->pitch;
        pixels.rgba.insert(pixels.rgba.end(), row, row + width * 4);
    }
    MultiplyByAlpha(pixels.rgba.data(), std::size_t(width) * std::size_t(height));
    return pixels;
}
}

/*
 * Turns a text with colour tags into lines of placed glyphs. A Setter takes out the tags, finds
 * typefaces for the characters and measures them once, in shares of the font size, so that trying
 * another size needs no new shaping. Its Place looks for the size, has a Breaker part the text
 * into lines, balances or cuts these and then sets the glyphs. LayOut goes this whole way, while
 * PreferredSize stops once the lines are broken and measured.
 */
#include "engine/base/text.h"
#include "engine/render/text/font.h"
#include "engine/render/text/typeface.h"

namespace engine {

namespace {

// ---- Colour tags

struct NamedColor {
    const char* name;
    std::uint32_t rgb;
};
constexpr NamedColor namedColors[] = {
    {"aqua", 0x00ffff},      {"black", 0x000000},   {"blue", 0x0000ff},    {"brown", 0xa52a2a},  {"cyan", 0x00ffff},
    {"darkblue", 0x00008b},  {"fuchsia", 0xff00ff}, {"gray", 0x808080},    {"green", 0x008000},  {"grey", 0x808080},
    {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},    {"magenta", 0xff00ff}, {"maroon", 0x800000}, {"navy", 0x000080},
    {"olive", 0x808000},     {"orange", 0xffa500},  {"pink", 0xffc0cb},    {"purple", 0x800080}, {"red", 0xff0000},
    {"silver", 0xc0c0c0},    {"teal", 0x008080},    {"white", 0xffffff},   {"yellow", 0xffff00}};

int HexDigit(char letter) {
    if (letter >= '0' && letter <= '9') return letter - '0';
    int small = letter | 32;
    return small >= 'a' && small <= 'f' ? small - 'a' + 10 : -1;
}

std::optional<Color> ColorFrom(std::string_view text) {
    // The value may stand in quotes of either kind, if both ends have the same.
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        text = text.substr(1, text.size() - 2);
    std::uint32_t rgba = 0;
    if (text.starts_with('#')) {
        text.remove_prefix(1);
        for (char letter : text) {
            int digit = HexDigit(letter);
            if (digit < 0) return {};
            // The short form #f80 means #ff8800.
            for (std::size_t times = text.size() <= 4 ? 2 : 1; times; times--) rgba = rgba << 4 | std::uint32_t(digit);
        }
        // Without an alpha of its own the colour is opaque: both #f80 and #ff8800 end as ff8800ff.
        // Other lengths than 3, 4, 6 and 8 digits are refused here, after the loop, so what they
        // shifted out of rgba doesn't matter.
        if (text.size() == 3 || text.size() == 6)
            rgba = rgba << 8 | 0xff;
        else if (text.size() != 4 && text.size() != 8)
            return {};
    } else {
        auto* named =
            std::ranges::find_if(namedColors, [&](auto& named) { return EqualsIgnoringCase(named.name, text); });
        if (named == std::end(namedColors)) return {};
        rgba = named->rgb << 8 | 0xff;
    }
    auto share = [&](int shift) { return float(rgba >> shift & 0xff) / 255; };
    return Color{share(24), share(16), share(8), share(0)};
}

struct Character {
    char32_t character = 0;

    // Its place among the colours of the tags, or -1.
    int color = -1;

    const Typeface* face = nullptr;
    Typeface::Shaped shaped{};
};

struct Parsed {
    std::vector<Character> characters;
    std::vector<Color> colors;
};

// How long the tag is that begins here; 0: it is none. A colour that is not known changes nothing.
std::size_t ReadTag(std::string_view text, Parsed& parsed, std::vector<int>& open) {
    // The end is sought in the first 64 bytes, so a lone '<' in a long text costs little and is
    // shown as it is.
    std::size_t end = text.substr(0, 64).find('>');
    if (end == text.npos) return 0;
    std::string_view tag = text.substr(1, end - 1);
    if (EqualsIgnoringCase(tag.substr(0, 6), "color=")) {
        auto color = ColorFrom(Trimmed(tag.substr(6)));
        int around = open.empty() ? -1 : open.back();
        // An unknown colour is opened too, as a repeat of the one around it, so that its end tag
        // closes the right one. In "<color=red>a<color=foo>b</color>c</color>" the stack goes from
        // 0 to 0, 0 and back to 0, and c is still red.
        open.push_back(color ? int(parsed.colors.size()) : around);
        if (color) parsed.colors.push_back(*color);
    } else if (EqualsIgnoringCase(tag, "/color")) {
        // An end tag without a beginning is taken out of the text and changes nothing.
        if (!open.empty()) open.pop_back();
    } else if (!EqualsIgnoringCase(tag, "b") && !EqualsIgnoringCase(tag, "/b") && !EqualsIgnoringCase(tag, "i") &&
               !EqualsIgnoringCase(tag, "/i")) {
        // Tags for bold and italic get past this and vanish without effect. Anything else in angle
        // brackets stays visible text.
        return 0;
    }
    return end + 1;
}

Parsed Parse(std::string_view text, bool tags) {
    Parsed parsed;
    parsed.characters.reserve(text.size());
    std::vector<int> open;
    for (std::size_t at = 0; at < text.size();) {
        if (std::size_t length = tags && text[at] == '<' ? ReadTag(text.substr(at), parsed, open) : 0) {
            at += length;
            continue;
        }
        parsed.characters.push_back({NextCharacter(text, at), open.empty() ? -1 : open.back()});
    }
    return parsed;
}

// ---- Lines

bool IsSpace(char32_t c) {
    // 0x2007 is left out because Unicode forbids a break at this space, which is as wide as a
    // digit. The no-break space 0xa0 is missing for the same reason.
    return c == ' ' || c == '\t' || c == 0x200b || c == 0x3000 || (c >= 0x2000 && c <= 0x200a && c != 0x2007);
}
bool IsThai(char32_t c) { return c >= 0xe00 && c < 0xe80; }

// Also true for Japanese. Both are written without spaces.
bool IsChinese(char32_t c) {
    return (c >= 0x2e80 && c < 0xa000) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xff00 && c < 0xff61) ||
           (c >= 0x20000 && c < 0x40000);
}
bool IsOneOf(char32_t c, std::u32string_view list) { return list.find(c) != list.npos; }

// Whether a new sentence begins there, behind a space.
bool IsSentence(const std::vector<Character>& text, std::size_t at) {
    // Only the first character behind the spaces can begin a sentence, not a further space.
    if (at < 2 || at >= text.size() || !IsSpace(text[at - 1].character) || IsSpace(text[at].character)) return false;
    std::size_t last = at - 1;
    while (last && (IsSpace(text[last].character) || IsOneOf(text[last].character, U"\"”“’»)"))) last--;
    char32_t first = text[at].character;
    bool isSmall = first >= 'a' && first <= 'z';
    // In "Go! 3 left" a sentence begins at the 3, for the character before the space ends one. In
    // "Wait... no" the small letter speaks against it. Small letters outside a to z are not
    // recognised.
    return !isSmall && IsOneOf(text[last].character, U".!?…");
}

// Whether a line may end between two characters that no space parts.
bool MayPart(char32_t before, const Character& after) {
    // A joined character is part of the shape before it and can't be drawn on another line.
    if (after.shaped.isJoined) return false;
    // Opening brackets and the Thai vowels written before their consonant must not end a line. The
    // list below holds what must not begin one, such as closing marks and small Japanese letters.
    if (IsOneOf(before, U"([{“‘（「『【〔〈《เแโใไ")) return false;
    return !IsOneOf(after.character,
                    U")]},.!?:;%”’…、。，．・：；？！）」』】〕〉》ーぁぃぅぇぉっゃゅょァィゥェォッャュョะาำๅๆฯ");
}

struct Line {
    std::size_t begin = 0, end = 0;
    float width = 0;
};

class Breaker {
public:
    // Text and style are kept as references and must outlive the breaker. A width of 0 or less
    // means no limit.
    Breaker(const std::vector<Character>& text, const TextStyle& style, float size, float width)
        : _text(text), _style(style), _size(size), _width(width) {}

    std::vector<Line> lines;
    // Set once a line had to end inside a word. Fits and BalancedLines then reject the width or
    // size that led to it.
    bool cutsWords = false;

    void Run() {
        std::size_t begin = 0;
        while (true) {
            Line line = Next(begin);
            lines.push_back(line);
            begin = line.end;
            bool wasLast = begin >= _text.size();
            if (wasLast && (_text.empty() || _text.back().character != '\n' || line.begin == begin)) break;
        }
    }

    // Two lines that part the text between sentences, as evenly as that can be. None if one of them would be too long.
    std::vector<Line> PartSentences() const {
        std::vector<Line> best;
        // Measure includes the letter spacing behind the last letter, which needs no room, so it
        // is allowed on top of the width.
        float widest = _width + _style.letterSpacing + tolerance;
        for (std::size_t i = 1; i < _text.size(); i++) {
            if (!IsSentence(_text, i)) continue;
            Line first = Measure(0, i), second = Measure(i, _text.size());
            float wider = std::max(first.width, second.width);
            // The limit shrinks to the best pair so far, so the pair with the narrowest longer
            // line is left at the end.
            if (wider > widest) continue;
            widest = wider;
            best = {first, second};
        }
        return best;
    }

private:
    // Text must fit into the very size that it asked for, whatever the rounding.
    static constexpr float tolerance = 0.05f;

    float Advance(std::size_t i) const {
        auto& [character, color, face, shaped] = _text[i];
        // The first character of a shape carries its whole width; those joined to it add nothing.
        return !face || shaped.isJoined ? 0 : shaped.advance * _size + _style.letterSpacing;
    }

    // Spaces at a line's end hang over, line feeds belong to the line that they end.
    Line Next(std::size_t begin) {
        // x counts spaces too, inked goes up to the last character that is not a space. A line
        // broken at a space is as wide as inked was there.
        float x = 0, inked = 0;
        // Where the line can end best, and its width then.
        std::size_t wordEnd = 0;
        float wordWidth = 0;
        for (std::size_t i = begin; i < _text.size(); i++) {
            char32_t character = _text[i].character, before = i > begin ? _text[i - 1].character : 0;
            if (character == '\n') return {begin, i + 1, x};
            if (before && !IsSpace(character)) {
                // A line may end behind a space, behind a dash inside a word as in "well-known",
                // or next to a Chinese character. A dash with a space before it or at the line's
                // start, as in "-5", stays with what follows.
                bool isBreak = IsSpace(before) ||
                               (IsOneOf(before, U"-–—") && i > begin + 1 && !IsSpace(_text[i - 2].character)) ||
                               ((IsChinese(before) || IsChinese(character)) && MayPart(before, _text[i]));
                if (isBreak) {
                    wordEnd = i;
                    wordWidth = inked;
                }
            }
            x += Advance(i);
            if (IsSpace(character)) continue;
            // A line takes at least one character even if that is too wide, or else Run would
            // never get on.
            if (_width > 0 && x - _style.letterSpacing > _width + tolerance && i > begin) {
                // Thai has spaces between sentences only, so a break there may leave the line too short.
                bool isShort = IsThai(character) && wordWidth < _width / 2;
                // Without a good place for a break, or with too early a one in Thai, the line is
                // cut right before the character that went over.
                if (wordEnd && !isShort) return {begin, wordEnd, wordWidth};
                // An empty line means that no cut was allowed up to here. The line then runs over
                // its width, and the next character tries again.
                if (Line line = EndBefore(begin, i); line.end > begin) return line;
            }
            inked = x;
        }
        // Spaces at the end of the text count, but not beyond the box: at a width of 100, letters
        // up to 90 and spaces up to 110 give 100. Without a limit they count in full.
        return {begin, _text.size(), _width > 0 ? std::min(x, std::max(inked, _width)) : x};
    }

    Line EndBefore(std::size_t begin, std::size_t end) {
        while (end > begin && !MayPart(_text[end - 1].character, _text[end])) end--;
        // Thai words aren't parted by spaces, so a cut there is normal and isn't held against the
        // width.
        cutsWords |= end > begin && !IsThai(_text[end].character);
        return Measure(begin, end);
    }

    // Spaces at the end don't count.
    Line Measure(std::size_t begin, std::size_t end) const {
        Line line{begin, end};
        float x = 0;
        for (std::size_t i = begin; i < end; i++) {
            x += Advance(i);
            if (!IsSpace(_text[i].character)) line.width = x;
        }
        return line;
    }

    const std::vector<Character>& _text;
    const TextStyle& _style;
    float _size, _width;
};

// ---- The whole text

class Setter {
public:
    // The style is kept as a reference and must outlive the setter. Measure comes last, since it
    // needs both the font and the parsed characters.
    Setter(std::string_view text, const TextStyle& style)
        : _style(style), _font(style.font ? style.font : Font::BuiltIn()), _parsed(Parse(text, style.tags)) {
        Measure();
    }

    Breaker Break(float size, float width) const {
        Breaker breaker(_parsed.characters, _style, size, _style.wrap ? width : 0);
        breaker.Run();
        return breaker;
    }
    // Two are parted between sentences where both fit. Others are the narrowest that are no more than in the full width.
    std::vector<Line> BalancedLines(float size, float width) const {
        Breaker whole = Break(size, width);
        auto lines = std::move(whole.lines);
        // Where words are cut already, a narrower box would only cut more, so the lines stay as
        // they are.
        if (!_style.balance || !_style.wrap || width <= 0 || lines.size() < 2 || whole.cutsWords) return lines;
        // Two lines parted by a line feed were chosen by the writer, so they aren't parted anew
        // between sentences.
        if (lines.size() == 2 && _parsed.characters[lines[0].end - 1].character != '\n') {
            auto sentences = whole.PartSentences();
            if (!sentences.empty()) return sentences;
        }
        // Halves the range six times, so a width of 400 is searched between 200 and 400 down to
        // about 3. A trial is taken if it needs no more lines and cuts no word; otherwise the last
        // good lines remain.
        float low = width / 2, high = width;
        for (int i = 0; i < 6; i++) {
            float middle = (low + high) / 2;
            Breaker trial = Break(size, middle);
            bool isAsShort = trial.lines.size() == lines.size() && !trial.cutsWords;
            if (isAsShort) lines = std::move(trial.lines);
            (isAsShort ? high : low) = middle;
        }
        return lines;
    }
    float LineHeight(float size) const { return _font->LineHeight(size) * _style.lineSpacing; }
    Vector2 SizeOf(const std::vector<Line>& lines, float size) const {
        float width = 0;
        // The spacing behind the last letter is taken off again, unless the line has no width at
        // all.
        for (auto& line : lines) width = std::max(width, line.width - (line.width > 0 ? _style.letterSpacing : 0));
        // Line spacing works between lines and not around them: a font height of 20, a spacing of
        // 1.5 and three lines give 20 + 30 * 2 = 80.
        return {width, _font->LineHeight(size) + LineHeight(size) * float(lines.size() - 1)};
    }
    float FittingSize(Vector2 box) const {
        float low = _style.fitFrom, high = _style.size;
        // Shrinking is off unless fitFrom lies above 0 and below the full size. The full size wins
        // if it fits.
        if (low <= 0 || low >= high || Fits(high, box)) return high;
        for (int i = 0; i < 8; i++) {
            float middle = (low + high) / 2;
            if (Fits(middle, box))
                low = middle;
            else
                high = middle;
        }
        // low moves up only to sizes that fit, so the answer fits or is fitFrom itself, which is
        // returned even when the text is too large for it. After eight halvings a range from 10 to
        // 42 is narrowed to 0.125.
        return low;
    }
    TextLayout Place(Vector2 box) const;

private:
    // Characters next to each other in one font are measured together, since their distance depends on both.
    void Measure() {
        auto& text = _parsed.characters;
        std::vector<char32_t> run;
        std::vector<Typeface::Shaped> shaped;
        for (std::size_t i = 0; i < text.size(); i++) {
            // Marks stay with their letters.
            bool joins =
                i && text[i].character >= 0x300 && text[i - 1].face && text[i - 1].face->Has(text[i].character);
            // Control characters other than tabs keep no face. They thus have no width or shape,
            // and a line feed ends the run that is measured together.
            if (text[i].character >= ' ' || text[i].character == '\t')
                text[i].face = joins ? text[i - 1].face : _font->FaceFor(text[i].character);
        }
        for (std::size_t begin = 0, end; begin < text.size(); begin = end) {
            const Typeface* face = text[begin].face;
            run.clear();
            for (end = begin; end < text.size() && text[end].face == face; end++)
                run.push_back(text[end].character == '\t' ? U' ' : text[end].character);
            if (!face) continue;
            shaped.assign(run.size(), {});
            face->Shape(run, shaped.data());
            // Measures are stored per character in shares of the size. A tab was shaped as a space
            // and counts as four.
            for (std::size_t i = begin; i < end; i++) {
                text[i].shaped = shaped[i - begin];
                if (text[i].character == '\t') text[i].shaped.advance *= 4;
            }
        }
    }
    bool Fits(float size, Vector2 box) const {
        Breaker broken = Break(size, box.x);
        Vector2 needed = SizeOf(broken.lines, size);
        // A side of 0 or less is no limit. A size at which words must be cut doesn't count as
        // fitting, even if the lines would.
        return !broken.cutsWords && (box.x <= 0 || needed.x <= box.x + 0.05f) &&
               (box.y <= 0 || needed.y <= box.y + 0.05f);
    }

    const TextStyle& _style;
    std::shared_ptr<Font> _font;
    Parsed _parsed;
};

TextLayout Setter::Place(Vector2 box) const {
    float size = FittingSize(box), lineHeight = LineHeight(size);
    // When cutting, lines go from the end until the height fits, but the first one stays even if
    // it is too high.
    auto lines = BalancedLines(size, box.x);
    while (_style.cut && box.y > 0 && lines.size() > 1 && SizeOf(lines, size).y > box.y + 0.05f) lines.pop_back();

    TextLayout layout;
    layout.font = _font;
    layout.fontSize = size;
    layout.size = SizeOf(lines, size);
    // There is one glyph for each character left, spaces and line feeds included, so an index into
    // the glyphs is an index into the text without its tags.
    layout.glyphs.reserve(lines.back().end);
    float share = 0;
    if (_style.place == TextPlace::Middle) share = 0.5f;
    if (_style.place == TextPlace::Bottom) share = 1;
    // y runs up from the box's top at 0, and this is the first baseline. For a box 100 high, a
    // text of 40 in the middle and an ascent of 16 it is -60 * 0.5 - 16 = -46. With a box height
    // of 0 the text is centred around 0.
    float y = -(box.y - layout.size.y) * share - _font->Ascent(size);
    for (auto& line : lines) {
        // Negative when the line is wider than the box, which then runs over on both sides if
        // centred, or on the left if aligned right.
        float free = box.x - (line.width - (line.width > 0 ? _style.letterSpacing : 0));
        float x = 0;
        if (_style.align == TextAlign::Center) x = free / 2;
        if (_style.align == TextAlign::Right) x = free;
        layout.lineStarts.push_back(int(line.begin));
        for (std::size_t i = line.begin; i < line.end; i++) {
            auto& [character, color, face, shaped] = _parsed.characters[i];
            // Must agree with Breaker::Advance, or lines would be placed by another width than
            // they were broken for.
            float advance = !face || shaped.isJoined ? 0 : shaped.advance * size + _style.letterSpacing;
            layout.glyphs.push_back({character, x, y, advance, int(layout.lineStarts.size()) - 1, color >= 0,
                                     color >= 0 ? _parsed.colors[std::size_t(color)] : Color(), face, shaped.shape});
            x += advance;
        }
        y -= lineHeight;
    }
    return layout;
}

}

TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 box) { return Setter(text, style).Place(box); }

// Measures at the style's full size, without shrinking, balancing or cutting. The width matters
// only if the style wraps.
Vector2 PreferredSize(std::string_view text, const TextStyle& style, float width) {
    Setter setter(text, style);
    return setter.SizeOf(setter.Break(style.size, width).lines, style.size);
}
}

/*
 * Prepares Arabic text for labels that only draw from left to right. ShapeArabic has FriBidi join
 * the letters and reorder each line into the order seen on screen. WrapFromTheRight then breaks
 * such shaped lines, working from the right end, where reading begins. Both decode UTF-8 into
 * whole characters first, so that no step cuts a character in two.
 */
#include "ui/text/arabic_text.h"
#include "engine/base/text.h"
#include <fribidi/fribidi.h>
#include <vector>

static std::u32string Decode(std::string_view text) {
    std::u32string characters;
    for (std::size_t at = 0; at < text.size();) characters += engine::NextCharacter(text, at);
    return characters;
}
static std::string Encode(std::u32string_view characters) {
    std::string text;
    for (char32_t character : characters) engine::AppendCharacter(text, character);
    return text;
}

// Works on a single line, since reordering a text with breaks in it would mix up its lines. If
// FriBidi fails, the line comes back unshaped.
static std::string ShapeLine(std::string_view line) {
    auto characters = Decode(line);
    std::vector<FriBidiChar> logical(characters.begin(), characters.end()), visual(characters.size() + 1);
    FriBidiParType direction = FRIBIDI_PAR_RTL;
    if (!fribidi_log2vis(logical.data(), FriBidiStrIndex(logical.size()), &direction, visual.data(), nullptr, nullptr,
                         nullptr))
        return std::string(line);
    // The buffer is one longer than the text; the spare place goes, or a zero character would end
    // up in the label.
    visual.pop_back();
    // Stands where two letters have become one.
    std::erase(visual, FRIBIDI_CHAR_FILL);
    return Encode(std::u32string(visual.begin(), visual.end()));
}

std::string ShapeArabic(std::string_view text) {
    std::string shaped;
    for (auto line : engine::Split(text, '\n')) {
        // Only the first line starts where the text does, so a break goes before each of the
        // others. Empty lines are kept that way too.
        if (line.data() != text.data()) shaped += '\n';
        if (!line.empty()) shaped += ShapeLine(line);
    }
    return shaped;
}

static bool PartsWords(char32_t character) {
    return std::u32string_view(U" ！？؟,.，。《》（）():“‘、；+-·#￥”【】/").find(character) !=
           std::u32string_view::npos;
}

// Takes words off the right end and puts each to the left of those already in the line. With room
// for two words, "cc bb aa" gives " aa", then " bb aa", and "cc" no longer fits: the result is "bb
// aa", a break, and "cc".
static std::string WrapLine(std::u32string_view rest, float width,
                            const std::function<float(const std::string&)>& measure) {
    std::string lines, line;
    while (!rest.empty()) {
        // The piece starts at the separator to the left of the word, or at the start of the text.
        // It holds at least one character, so the loop ends.
        std::size_t begin = rest.size() - 1;
        while (begin > 0 && !PartsWords(rest[begin])) begin--;
        std::string longer = Encode(rest.substr(begin)) + line;
        // A line's first piece is taken unmeasured, so a word wider than the label gets a line to
        // itself instead of an empty line before it.
        if (!line.empty() && measure(longer) > width) {
            lines += std::string(engine::Trimmed(line)) + "\n";
            longer = Encode(rest.substr(begin));
        }
        line = std::move(longer);
        rest = rest.substr(0, begin);
    }
    return lines + line;
}

std::string WrapFromTheRight(std::string_view shaped, float width,
                             const std::function<float(const std::string&)>& measure) {
    std::string lines;
    for (auto line : engine::Split(shaped, '\n')) {
        if (line.data() != shaped.data()) lines += '\n';
        lines += WrapLine(Decode(line), width, measure);
    }
    return lines;
}

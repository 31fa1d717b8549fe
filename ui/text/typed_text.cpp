/*
 * Splits a text into steps and reveals them over time, as if it were typed. The constructor has
 * Reader turn the markup into steps, each with its text as shown and its bare letters. Advance
 * moves _done forward by the time that has passed, and Now builds the label's text from the
 * finished steps and, with markup, an invisible rest. Advance keeps _done within the steps, which
 * Shown relies on.
 */
#include "ui/text/typed_text.h"
#include "core/constants/color_words.h"
#include "engine/base/text.h"

// ---------------------------------------------------------------------- Letters and colours

// Whether a character stands on the one before.
static bool IsMark(char32_t c) {
    constexpr char32_t ranges[][2] = {{0x300, 0x36f}, {0x610, 0x61a}, {0x64b, 0x65f},   {0xe31, 0xe31},
                                      {0xe34, 0xe3a}, {0xe47, 0xe4e}, {0x200d, 0x200d}, {0xfe00, 0xfe0f}};
    return std::ranges::any_of(ranges, [c](auto& range) { return c >= range[0] && c <= range[1]; });
}

// A letter with its marks, or a tag.
static std::string_view LetterAt(std::string_view text, std::size_t begin) {
    // "<b>Hi" gives "<b>" as one piece. A "<" that nothing closes is treated as an ordinary
    // letter.
    if (text[begin] == '<')
        if (auto end = text.find('>', begin); end != text.npos) return text.substr(begin, end + 1 - begin);
    std::size_t end = begin;
    engine::NextCharacter(text, end);
    // The condition itself moves next past a character, and end follows only if that was a mark.
    // So end stays right after the last mark, and the character that stopped the loop is left for
    // the next call.
    for (std::size_t next = end; next < text.size() && IsMark(engine::NextCharacter(text, next));) end = next;
    return text.substr(begin, end - begin);
}

const char* TypedText::getColorCodeFromString(std::string_view letter) {
    // Setting bit 32 makes an ASCII capital small, so R and r are the same. An empty string
    // becomes a space and falls to the default, green.
    switch (letter.empty() ? ' ' : letter[0] | 32) {
    case 'r': return GameConst::COLOR_TEXT_HIGHLIGHT_RED;
    case 'o': return GameConst::COLOR_TEXT_HIGHLIGHT_ORANGE;
    case 'y': return GameConst::COLOR_TEXT_HIGHLIGHT_YELLOW;
    case 'b': return GameConst::COLOR_TEXT_HIGHLIGHT_BLUE;
    case 'p': return GameConst::COLOR_TEXT_HIGHLIGHT_PURPLE;
    default: return GameConst::COLOR_TEXT_HIGHLIGHT_GREEN;
    }
}

// Drops tags, everything between two carets, and the coin and gem signs: "A^b^<i>C</i>:gem:"
// becomes "AC". A tag or caret that isn't closed takes the rest of the text with it.
std::string TypedText::strippedString(std::string_view text) {
    std::string stripped;
    bool isTag = false, isSpan = false;
    for (char letter : text) {
        if (letter == '^') isSpan = !isSpan;
        if (letter == '<') isTag = true;
        if (!isTag && !isSpan && letter != '^') stripped += letter;
        if (letter == '>') isTag = false;
    }
    for (std::string_view sign : {":coin:", ":gem:"})
        for (auto at = stripped.find(sign); at != stripped.npos; at = stripped.find(sign, at))
            stripped.erase(at, sign.size());
    return stripped;
}

// ---------------------------------------------------------------------- Markup

struct TypedText::Reader {
    std::string_view text;
    std::size_t at = 0;
    bool isHighlighted = false, isSelecting = false;
    const char* color = getColorCodeFromString("");

    // Consumes one piece of markup or one letter, so text must have something left at this
    // position. Markup changes the state and adds nothing to the step.
    void Next(Step& step) {
        switch (text[at]) {
        case '^': at++; return;
        case '@':
            at++;
            // Back to green, unless a colour choice follows directly. So "@*r*Hi@" is red, while
            // in "*r*@Hi@" the choice comes too early and is reset.
            if (at < text.size() && text[at] != '*') color = getColorCodeFromString("");
            isHighlighted = !isHighlighted;
            return;
        case '*':
            at++;
            // Only the opening star picks a colour, from the one letter after it. What stands
            // between the stars is skipped by the test of isSelecting below.
            if (at < text.size() && !isSelecting) color = getColorCodeFromString(text.substr(at, 1));
            isSelecting = !isSelecting;
            return;
        default: break;
        }
        auto letter = LetterAt(text, at);
        at += letter.size();
        if (!isSelecting) Add(step, letter);
    }
    void Add(Step& step, std::string_view letter) const {
        bool isTag = letter.size() > 1 && letter[0] == '<';
        // Each letter gets its own pair of colour tags, so the text can stop after any step
        // without leaving one open.
        if (isHighlighted && !isTag)
            step.shown += "<color=" + std::string(color) + ">" + std::string(letter) + "</color>";
        else
            step.shown += letter;
        // Tags stay out of plain, because a colour tag among the hidden letters in Now would make
        // them visible.
        if (!isTag) step.plain += letter;
    }
};

TypedText::TypedText(std::string_view text, bool hasMarkup) : _hasMarkup(hasMarkup) {
    Reader reader{text};
    while (reader.at < text.size()) {
        auto& step = _steps.emplace_back();
        char first = text[reader.at];
        if (!hasMarkup) {
            // Without markup plain stays empty, which is fine as Now returns before it would need
            // it.
            step.shown = LetterAt(text, reader.at);
            reader.at += step.shown.size();
        } else if (first == '^' || first == '*') {
            // Everything up to the matching sign goes into one step, so a caret span appears at
            // once. Without a second sign find gives npos, and the minimum makes the step run to
            // the end of the text.
            auto end = std::min(text.find(first, reader.at + 1), text.size() - 1);
            while (reader.at <= end) reader.Next(step);
        } else {
            reader.Next(step);
        }
    }
}

// ---------------------------------------------------------------------- Typing

std::string TypedText::Shown(std::size_t steps) const {
    std::string text;
    for (std::size_t i = 0; i < steps; i++) text += _steps[i].shown;
    return text;
}

std::string TypedText::Now() const {
    std::string text = Shown(_done);
    if (IsComplete() || !_hasMarkup) return text;
    // The letters still to come are written fully transparent. They take up their room already, so
    // the visible ones don't jump to another place or line as typing goes on.
    text += "<color=#00000000>";
    for (std::size_t i = _done; i < _steps.size(); i++) text += _steps[i].plain;
    return text + "</color>";
}

// The interval must be above zero, as it is a divisor. A negative _lastTime means that typing
// hasn't begun, so the first now must not be negative; that call shows two steps at once.
void TypedText::Advance(double now, double interval) {
    std::size_t steps = 2;
    if (_lastTime < 0) {
        _lastTime = now;
    } else {
        // The small addition keeps a full interval from being lost to rounding, and the maximum
        // keeps a clock that went back from giving a negative count, which an unsigned type can't
        // hold.
        steps = std::size_t(std::max((now - _lastTime) / interval + 1e-6, 0.0));
        // Moves on by whole steps and not to now, so the remainder counts next time. With an
        // interval of 0.05 and 0.12 passed, two steps are done and 0.02 is carried over.
        _lastTime += double(steps) * interval;
    }
    _done = std::min(_done + steps, _steps.size());
}

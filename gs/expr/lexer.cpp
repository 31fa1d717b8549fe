/*
 * Splits an expression into tokens, one for each call of Next, which skips blanks and picks a
 * reader by the characters that follow. The reader starts at _position and leaves it behind what
 * it read. Unreadable input comes back as an "error" token, except an escape without its digits,
 * which throws an ExpressionError. addWhitespace works on a whole text beforehand, so that the
 * sign in a-1 does not become part of the number.
 */
#include "gs/expr/lexer.h"
#include "engine/base/text.h"
#include "gs/data/character_turns.h"
#include "gs/expr/expression_error.h"
#include "gs/expr/letters.h"
#include <charconv>

namespace gs::expr {
namespace {

constexpr std::string_view Operators = "-+/*><!=&|?:%";

// Operators of two characters.
constexpr std::string_view Pairs[] = {
    "!=", "%=", "&&", "**", "*=", "++", "+=", "--", "-=", "/=", "::", "<<", "<=", "==", ">>", ">=", "||"};

bool IsDigit(char character) { return character >= '0' && character <= '9'; }
bool IsHexDigit(char character) {
    return IsDigit(character) || (character >= 'A' && character <= 'F') || (character >= 'a' && character <= 'f');
}
bool IsOperator(char character) { return character && Operators.find(character) != Operators.npos; }
bool IsBlank(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

bool StartsWord(char32_t character) { return character == '_' || gs::data::IsWithin(letterTurns, character); }
bool ContinuesWord(char32_t character) { return StartsWord(character) || gs::data::IsWithin(digitTurns, character); }

// Looks for a digit or point, an e, perhaps a sign, and a digit. The search begins at index 1
// because text[e - 1] is read. In 1e-5 the e is at 1, the sign moves next to 3, and the 5 there
// decides.
bool HasExponent(std::string_view text) {
    for (std::size_t e = text.find('e', 1); e < text.size(); e = text.find('e', e + 1)) {
        std::size_t next = e + 1;
        if (next < text.size() && (text[next] == '+' || text[next] == '-')) next++;
        if ((IsDigit(text[e - 1]) || text[e - 1] == '.') && next < text.size() && IsDigit(text[next])) return true;
    }
    return false;
}

Token Error(const std::string& message) { return {"error", message}; }
}

std::string addWhitespace(std::string_view expression) {
    // A space would tear the sign from the exponent.
    if (HasExponent(expression)) return std::string(expression);
    std::string spaced;
    char last = ' ';
    for (char character : expression) {
        // A space goes only where an operator character meets another kind, so && stays together.
        // Existing blanks are not doubled, and since last starts as a blank, none is put in front.
        if (!IsBlank(last) && !IsBlank(character) && IsOperator(last) != IsOperator(character)) spaced += ' ';
        spaced += character;
        last = character;
    }
    return spaced;
}

Token Lexer::Next() {
    while (At(_position) == ' ' || At(_position) == '\t' || At(_position) == '\n') _position++;
    if (!At(_position)) return {"end", {}};
    // Numbers are tried before operators, or -1 and .5 would fall apart into an operator and a
    // number.
    if (StartsNumber()) return Number();
    if (At(_position) == '"') return String();
    if (auto found = Operator(); !found.empty()) {
        _position += found.size();
        return {found, {}};
    }
    // NextCharacter moves next behind the character, so the error shows all its bytes and not just
    // the first.
    std::size_t next = _position;
    if (StartsWord(engine::NextCharacter(_text, next))) return Word();
    return Error("Unexpected " + std::string(_text.substr(_position, next - _position)));
}

bool Lexer::StartsNumber() const {
    char first = At(_position);
    return IsDigit(first) || ((first == '+' || first == '-' || first == '.') && IsDigit(At(_position + 1)));
}

// Tries two characters first, or && would become two tokens. The result is a view into the text,
// empty if no operator stands here. Next has already ruled out the end of the text, so pair[0]
// exists.
std::string_view Lexer::Operator() const {
    std::string_view pair = _text.substr(_position, 2);
    if (std::find(std::begin(Pairs), std::end(Pairs), pair) != std::end(Pairs)) return pair;
    bool isSingle = IsOperator(pair[0]) || std::string_view("(),[]~.").find(pair[0]) != std::string_view::npos;
    return pair.substr(0, isSingle);
}

// StartsNumber has checked the first character, which may be a digit, a sign or a point. A point,
// an exponent or a closing f makes the number floating: 12 is an integer, but 12.5, 12e1 and 12f
// are floats.
Token Lexer::Number() {
    std::size_t start = _position++;
    bool isWhole = _text[start] != '.';
    auto readDigits = [&] {
        while (IsDigit(At(_position))) _position++;
    };
    readDigits();
    if (isWhole) {
        std::string_view zero = _text.substr(start, _position - start);
        if ((At(_position) == 'x' || At(_position) == 'X') && (zero == "0" || zero == "-0")) return HexNumber(start);
        if (At(_position) == '.') {
            isWhole = false;
            _position++;
            readDigits();
        }
    }
    if (At(_position) == 'e' || At(_position) == 'E') {
        isWhole = false;
        _position++;
        if (At(_position) == '+' || At(_position) == '-') _position++;
        readDigits();
    }
    // Copied before the f is passed, so the suffix does not reach ToNumber.
    std::string text(_text.substr(start, _position - start));
    if (At(_position) == 'f') {
        isWhole = false;
        _position++;
    }
    if (isWhole) {
        if (auto number = engine::ToInteger(text)) return {"integer", *number};
        return Error("Cannot parse integer: " + text);
    }
    // The reader of numbers knows no plus sign.
    if (auto number = engine::ToNumber(std::string_view(text).substr(text[0] == '+'))) return {"float", *number};
    return Error("Cannot parse float: " + text);
}

// Called with _position at the x. from_chars fails if there are no digits or more than 64 bits.
// The bits are kept as they are, so 0xFFFFFFFFFFFFFFFF becomes -1, and -0x10 is 0 - 16.
Token Lexer::HexNumber(std::size_t start) {
    std::size_t digits = ++_position;
    while (IsHexDigit(At(_position))) _position++;
    std::uint64_t bits = 0;
    if (std::from_chars(_text.data() + digits, _text.data() + _position, bits, 16).ec != std::errc())
        return Error("Cannot parse hex: " + std::string(_text.substr(start, _position - start)));
    return {"integer", std::int64_t(_text[start] == '-' ? 0 - bits : bits)};
}

Token Lexer::String() {
    constexpr char32_t None = 0;
    std::string text;
    // The first half of a surrogate pair, which two escapes can form.
    char32_t half = None;
    _position++;
    while (At(_position) != '"') {
        if (!At(_position)) return Error("Unexpected end of string");
        // At the end of the text Escape answers 0. That is appended, but the next round finds the
        // end and returns the error instead of the text.
        char32_t character = At(_position) == '\\' ? Escape() : engine::NextCharacter(_text, _position);
        bool isSecond = character >= 0xDC00 && character < 0xE000;
        if (half && isSecond) character = 0x10000 + ((half - 0xD800) << 10) + (character - 0xDC00);
        // A first half without its partner is written alone, before the character that follows it.
        if (half && !isSecond) engine::AppendCharacter(text, half);
        half = character >= 0xD800 && character < 0xDC00 ? character : None;
        if (!half) engine::AppendCharacter(text, character);
    }
    if (half) engine::AppendCharacter(text, half);
    _position++;
    return {"string", text};
}

char32_t Lexer::Escape() {
    _position++;
    switch (At(_position)) {
    case 'b': _position++; return '\b';
    case 'f': _position++; return '\f';
    case 'n': _position++; return '\n';
    case 'r': _position++; return '\r';
    case 't': _position++; return '\t';
    case 'u':
    case 'x': break;
    // The text has ended, which the caller finds out.
    case '\0': return 0;
    default: return engine::NextCharacter(_text, _position);
    }
    std::size_t digits = ++_position;
    while (_position < digits + 4 && IsHexDigit(At(_position))) _position++;
    std::uint32_t code = 0;
    if (std::from_chars(_text.data() + digits, _text.data() + _position, code, 16).ec != std::errc())
        throw ExpressionError("An escaped character needs its number");
    return code;
}

Token Lexer::Word() {
    // next runs one character ahead, and _position follows only if that character belongs to the
    // word.
    std::size_t start = _position, next = _position;
    while (_position < _text.size() && ContinuesWord(engine::NextCharacter(_text, next))) _position = next;
    std::string_view word = _text.substr(start, _position - start);
    if (word == "for") return {"for", {}};
    if (word == "true" || word == "True") return {"keyword", true};
    if (word == "false" || word == "False") return {"keyword", false};
    if (word == "null" || word == "Null") return {"keyword", {}};
    // This is a text and not null: IsTrue takes it as true, evaluateBoolean as false.
    if (word == "undefined" || word == "Undefined") return {"keyword", std::string("undefined")};
    return {"identifier", std::string(word)};
}
}

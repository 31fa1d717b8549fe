#include "gs/data/text.h"
#include "gs/data/character_turns.h"
#include "gs/data/unassigned_characters.h"
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>

namespace gs::data {
namespace {
// The shortest decimal digits of a number, which is 0.d1d2d3... * 10^point.
struct Digits {
    char digits[24];
    int count = 0, point = 0;
    bool negative = false;
};

template <class Real> Digits Split(Real number) {
    char text[32];
    // The text has the form -d.ddde+XX.
    char* end = std::to_chars(text, text + sizeof text, number, std::chars_format::scientific).ptr;
    Digits split;
    const char* at = text;
    split.negative = *at == '-';
    if (split.negative) ++at;
    for (; *at != 'e'; ++at)
        if (*at != '.') split.digits[split.count++] = *at;
    ++at;
    if (*at == '+') ++at;
    std::from_chars(at, end, split.point);
    ++split.point;
    return split;
}

template <class Real> void Append(std::string& out, Real number) {
    if (std::isnan(number)) {
        out += "NaN";
        return;
    }
    if (std::isinf(number)) {
        out += number < 0 ? "-Infinity" : "Infinity";
        return;
    }
    Digits split = Split(number);
    if (split.negative) out += '-';
    if (split.point > 15 || split.point < -3) {
        out += split.digits[0];
        if (split.count > 1) out.append(1, '.').append(split.digits + 1, split.count - 1);
        int exponent = split.point - 1;
        out += exponent < 0 ? "E-" : "E+";
        if (std::abs(exponent) < 10) out += '0';
        AppendNumber(out, std::abs(exponent));
    } else if (split.point <= 0) {
        out.append("0.").append(-split.point, '0').append(split.digits, split.count);
    } else if (split.count <= split.point) {
        out.append(split.digits, split.count).append(split.point - split.count, '0');
    } else {
        out.append(split.digits, split.point)
            .append(1, '.')
            .append(split.digits + split.point, split.count - split.point);
    }
}

template <class Whole> void AppendWhole(std::string& out, Whole number) {
    char text[24];
    out.append(text, std::to_chars(text, text + sizeof text, number).ptr);
}

// Whether a number outside the range of a double is too large. Otherwise it is too small. This depends on whether its
// first digit lies left or right of the point.
bool IsLarge(std::string_view text) {
    std::size_t mark = text.find_first_of("eE");
    std::string_view digits = text.substr(0, mark);
    long long exponent = 0;
    if (mark != text.npos) {
        std::string_view written = text.substr(mark + 1);
        if (written[0] == '+') written.remove_prefix(1);
        if (std::from_chars(written.data(), written.data() + written.size(), exponent).ec != std::errc())
            return written[0] != '-';
    }
    std::size_t point = std::min(digits.find('.'), digits.size());
    std::size_t first = digits.find_first_of("123456789");
    return exponent + (long long)point - (long long)first > 0;
}

// The place of each byte in the key order. Letters of both cases share a place.
constexpr std::array<std::uint8_t, 256> Places = [] {
    std::array<std::uint8_t, 256> places{};
    enum Group { Punctuation, Digit, Letter, BeyondAscii };
    auto groupOf = [](int byte) {
        if (byte >= 0x80) return BeyondAscii;
        if ((byte | 32) >= 'a' && (byte | 32) <= 'z') return Letter;
        return byte >= '0' && byte <= '9' ? Digit : Punctuation;
    };
    int place = 0;
    for (Group group : {Punctuation, Digit, Letter, BeyondAscii})
        for (int byte = 0; byte < 256; ++byte) {
            bool isCapital = group == Letter && byte < 'a';
            if (groupOf(byte) == group && !isCapital) places[byte] = std::uint8_t(place++);
        }
    for (int letter = 'a'; letter <= 'z'; ++letter) places[letter - 32] = places[letter];
    return places;
}();

bool IsAscii(std::string_view text) {
    if (text.size() < 8) return std::none_of(text.begin(), text.end(), [](char byte) { return byte & 0x80; });
    for (std::size_t at = 0; at < text.size(); at += 8) {
        // The last eight may include some that were looked at before.
        std::uint64_t eight;
        std::memcpy(&eight, text.data() + std::min(at, text.size() - 8), 8);
        if (eight & 0x8080808080808080) return false;
    }
    return true;
}

struct Sequence {
    std::size_t length;
    bool valid;
};

// Measures the character at the start of the bytes. If it is invalid, the length is that of the longest part that could
// have begun a character, but at least one byte.
Sequence Next(const unsigned char* at, const unsigned char* end) {
    unsigned char first = *at;
    if (first < 0x80) return {1, true};
    if (first < 0xC2 || first >= 0xF5) return {1, false};
    std::size_t length = 4;
    if (first < 0xE0)
        length = 2;
    else if (first < 0xF0)
        length = 3;

    // Overlong forms, surrogates and what lies beyond U+10FFFF show in the second byte, so its range is narrower.
    unsigned char low = 0x80;
    unsigned char high = 0xBF;
    switch (first) {
    case 0xE0: low = 0xA0; break;
    case 0xED: high = 0x9F; break;
    case 0xF0: low = 0x90; break;
    case 0xF4: high = 0x8F; break;
    default: break;
    }
    for (std::size_t i = 1; i < length; ++i) {
        if (at + i == end || at[i] < low || at[i] > high) return {i, false};
        low = 0x80;
        high = 0xBF;
    }
    return {length, true};
}

// The character that a valid sequence stands for.
char32_t Decode(const unsigned char* at, std::size_t length) {
    char32_t character = length == 1 ? *at : *at & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) character = character << 6 | (at[i] & 0x3F);
    return character;
}

bool IsUnassigned(char32_t character) { return IsWithin(unassignedTurns, character); }
}

void AppendNumber(std::string& out, std::int64_t number) { AppendWhole(out, number); }
void AppendNumber(std::string& out, std::uint64_t number) { AppendWhole(out, number); }
void AppendNumber(std::string& out, double number) { Append(out, number); }
void AppendNumber(std::string& out, float number) { Append(out, number); }

void AppendFixed(std::string& out, double number, int decimals) {
    if (!std::isfinite(number)) return Append(out, number);
    Digits split = Split(number);
    // How many digits stay. The next one decides about rounding.
    int kept = split.point + decimals;
    std::string digits = kept > 0 ? std::string(split.digits, std::min(kept, split.count)) : std::string();
    if (kept > split.count) digits.append(kept - split.count, '0');
    if (kept >= 0 && kept < split.count && split.digits[kept] >= '5') {
        int at = kept - 1;
        for (; at >= 0 && digits[at] == '9'; --at) digits[at] = '0';
        if (at >= 0)
            ++digits[at];
        else
            digits.insert(0, 1, '1');
    }
    if (int missing = decimals + 1 - int(digits.size()); missing > 0) digits.insert(0, missing, '0');
    if (split.negative && digits.find_first_not_of('0') != digits.npos) out += '-';
    out.append(digits, 0, digits.size() - decimals);
    if (decimals) out.append(1, '.').append(digits, digits.size() - decimals);
}

// Reads all of the text, which may be out of range. Some standard libraries read whole numbers alone.
template <class T> static std::errc ReadNumber(std::string_view text, T& number) {
    const char *from = text.data(), *to = from + text.size();
    if constexpr (requires { std::from_chars(from, to, number); }) {
        auto [end, error] = std::from_chars(from, to, number);
        return end == to ? error : std::errc::invalid_argument;
    } else {
        // This one would also take blanks, a plus and hexadecimal digits. It answers infinity and 0 out of range.
        if (text.find_first_not_of("0123456789.eE+-") != text.npos || text[0] == '+')
            return std::errc::invalid_argument;
        std::string copy(text);
        char* end = nullptr;
        number = std::strtod(copy.c_str(), &end);
        return end == copy.c_str() + copy.size() ? std::errc() : std::errc::invalid_argument;
    }
}

std::optional<double> ParseNumber(std::string_view text) {
    if (text == "NaN") return std::numeric_limits<double>::quiet_NaN();
    bool negative = text.starts_with('-');
    if (text.substr(negative) == "Infinity") return negative ? -HUGE_VAL : HUGE_VAL;
    // from_chars would also take other spellings of infinity and NaN.
    if (text.size() <= std::size_t(negative) || std::isalpha((unsigned char)text[negative])) return std::nullopt;
    double number = 0;
    auto error = ReadNumber(text, number);
    if (error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc::result_out_of_range) {
        number = IsLarge(text.substr(negative)) ? HUGE_VAL : 0;
        if (negative) number = -number;
    }
    return number;
}

int CompareKeys(std::string_view a, std::string_view b) {
    std::size_t both = std::min(a.size(), b.size());
    for (std::size_t i = 0; i < both; ++i)
        if (int order = Places[(unsigned char)a[i]] - Places[(unsigned char)b[i]]) return order;
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    // The keys differ in case at most, and lower-case letters have the greater bytes.
    return b.compare(a);
}

std::string LowerCase(std::string_view utf8) {
    std::string lower(utf8);
    for (std::size_t i = 0; i < utf8.size(); i++) {
        auto byte = (unsigned char)utf8[i];
        // Those from À to Þ take two bytes. Among them stands the sign ×.
        bool isWestern = i && utf8[i - 1] == '\xC3' && byte >= 0x80 && byte <= 0x9E && byte != 0x97;
        if (isWestern || (byte >= 'A' && byte <= 'Z')) lower[i] = char(byte + 32);
    }
    return lower;
}

std::size_t LengthInUtf16(std::string_view utf8) {
    std::size_t length = 0;
    for (char byte : utf8) {
        auto bits = std::uint8_t(byte);
        if (bits < 0x80 || bits >= 0xC0) length += bits >= 0xF0 ? 2 : 1;
    }
    return length;
}

std::size_t ValidLength(std::string_view utf8) {
    // Most texts are plain ASCII.
    if (IsAscii(utf8)) return utf8.size();
    auto begin = reinterpret_cast<const unsigned char*>(utf8.data());
    auto end = begin + utf8.size();
    auto at = begin;
    while (at < end) {
        if (end - at >= 8 && IsAscii({reinterpret_cast<const char*>(at), 8})) {
            at += 8;
            continue;
        }
        auto sequence = Next(at, end);
        if (!sequence.valid) break;
        at += sequence.length;
    }
    return std::size_t(at - begin);
}

void AppendValid(std::string& out, std::string_view utf8) {
    for (;;) {
        std::size_t valid = ValidLength(utf8);
        out.append(utf8, 0, valid);
        utf8.remove_prefix(valid);
        if (utf8.empty()) return;
        auto at = reinterpret_cast<const unsigned char*>(utf8.data());
        utf8.remove_prefix(Next(at, at + utf8.size()).length);
        out += "\xEF\xBF\xBD";
    }
}

std::size_t AssignedLength(std::string_view utf8) {
    if (IsAscii(utf8)) return utf8.size();
    auto begin = reinterpret_cast<const unsigned char*>(utf8.data());
    auto end = begin + utf8.size();
    auto at = begin;
    while (at < end) {
        auto sequence = Next(at, end);
        if (sequence.valid && IsUnassigned(Decode(at, sequence.length))) break;
        at += sequence.length;
    }
    return std::size_t(at - begin);
}

std::optional<char32_t> OnlyCharacter(std::string_view utf8) {
    if (LengthInUtf16(utf8) != 1 || ValidLength(utf8) < utf8.size()) return std::nullopt;
    return Decode(reinterpret_cast<const unsigned char*>(utf8.data()), utf8.size());
}

void AppendCharacter(std::string& out, char32_t character) {
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) character = 0xFFFD;
    if (character < 0x80) {
        out += char(character);
        return;
    }
    // How many bytes follow the first one, each with six bits of the character.
    int more = 3;
    if (character < 0x800)
        more = 1;
    else if (character < 0x10000)
        more = 2;
    out += char("\0\xC0\xE0\xF0"[more] | char(character >> 6 * more));
    for (int left = more - 1; left >= 0; --left) out += char(0x80 | (character >> 6 * left & 0x3F));
}
}

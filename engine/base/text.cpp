/*
 * Turns numbers into text and back, reads UTF-8 character by character, and compares, trims and
 * splits text. CountCharacters and FirstCharacters both step with NextCharacter, so they agree on
 * what one character is, broken bytes included. FirstCharacters, Trimmed and Split answer views
 * into the given text, which must outlive them.
 */
#include "engine/base/text.h"
#include "gs/data/text.h"
#include <charconv>

namespace engine {

namespace {
// Only ASCII letters change, so the bytes of longer UTF-8 characters stay whole.
constexpr char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
constexpr char Upper(char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; }
template <class T> std::string Written(T number) {
    std::string text;
    gs::data::AppendNumber(text, number);
    return text;
}
}

std::optional<std::int64_t> ToInteger(std::string_view text) {
    // from_chars takes a minus but no plus, so one plus is removed. "+-5" keeps its plus and
    // fails, where it would otherwise be read as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number that fits: "12a", an empty text and an overflow all give
    // nothing.
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return number;
}
std::optional<double> ToNumber(std::string_view text) { return gs::data::ParseNumber(text); }
std::string ToText(std::int64_t number) { return Written(number); }
std::string ToText(double number) { return Written(number); }
std::string ToText(float number) { return Written(number); }
std::string Fixed(double number, int decimals) {
    std::string text;
    gs::data::AppendFixed(text, number, std::max(decimals, 0));
    return text;
}
std::string Grouped(std::int64_t number, std::string_view separator) {
    std::string digits = Written(number);
    std::string text;
    // Behind the sign, if there is one.
    std::size_t first = number < 0 ? 1 : 0;
    for (std::size_t i = 0; i < digits.size(); i++) {
        // 1234567 gets separators where 6 and 3 digits are left. In -123 three digits are left
        // right behind the sign, and `first` keeps a separator from going there.
        if (i > first && (digits.size() - i) % 3 == 0) text += separator;
        text += digits[i];
    }
    return text;
}

// The position must lie within the text.
char32_t NextCharacter(std::string_view utf8, std::size_t& position) {
    auto first = static_cast<unsigned char>(utf8[position]);
    std::size_t length = 1;
    if (first >= 0x80) length = 2;
    if (first >= 0xE0) length = 3;
    if (first >= 0xF0) length = 4;
    auto bytes = utf8.substr(position, length);
    if (length > 1 && (bytes.size() < length || gs::data::ValidLength(bytes) < length)) {
        // Only one byte is skipped, so that an intact character right behind a broken one is still
        // found.
        position++;
        return 0xFFFD;
    }
    position += length;
    // The mask keeps the value bits of the first byte. E2 82 AC has length 3 and the mask 0F,
    // which gives 2, then 82, then 20AC in hex.
    char32_t character = length == 1 ? first : first & (0x7Fu >> length);
    for (std::size_t i = 1; i < length; i++) character = character << 6 | (static_cast<unsigned char>(bytes[i]) & 0x3F);
    return character;
}
int CountCharacters(std::string_view utf8) {
    int count = 0;
    for (std::size_t at = 0; at < utf8.size(); count++) NextCharacter(utf8, at);
    return count;
}
std::string_view FirstCharacters(std::string_view utf8, int count) {
    std::size_t at = 0;
    while (count-- > 0 && at < utf8.size()) NextCharacter(utf8, at);
    return utf8.substr(0, at);
}
void AppendCharacter(std::string& utf8, char32_t character) { gs::data::AppendCharacter(utf8, character); }

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = Lower(c);
    return lower;
}
std::string ToUpper(std::string_view text) {
    std::string upper(text);
    for (char& c : upper) c = Upper(c);
    return upper;
}
bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}
std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view Blank = " \t\r\n\f\v";
    auto first = text.find_first_not_of(Blank);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(Blank) - first + 1);
}
// There is one part more than there are separators: "a,,b" gives "a", "" and "b", and an empty
// text gives one empty part.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        auto end = text.find(separator);
        parts.push_back(text.substr(0, end));
        if (end == text.npos) return parts;
        text.remove_prefix(end + 1);
    }
}
}

#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Numbers to and from text, key order and UTF-8 for the whole SDK: the same on every device, whatever its locale.

namespace gs::data {

void AppendNumber(std::string& out, std::int64_t number);
void AppendNumber(std::string& out, std::uint64_t number);
// the shortest text that reads back equal: 1, 0.1, 1E+20; NaN, Infinity, -Infinity
void AppendNumber(std::string& out, double number);
void AppendNumber(std::string& out, float number);
inline void AppendNumber(std::string& out, std::int32_t number) { AppendNumber(out, std::int64_t(number)); }
inline void AppendNumber(std::string& out, std::uint32_t number) { AppendNumber(out, std::uint64_t(number)); }
// 2.5 with no decimals is 3, 0.125 with two is 0.13
void AppendFixed(std::string& out, double number, int decimals);

// the whole text, in the forms that AppendNumber writes; beyond the range it is an infinity
std::optional<double> ParseNumber(std::string_view text);

// Below zero when a comes first. Punctuation, digits, letters; letters without regard to case, lower case first at a
// tie: apple, Banana, cherry. Only equal keys compare equal.
int CompareKeys(std::string_view a, std::string_view b);

// how many bytes from the start are sound
std::size_t ValidLength(std::string_view utf8);
// U+FFFD in place of every unsound part
void AppendValid(std::string& out, std::string_view utf8);
// how many bytes from the start hold no character that Unicode has yet to assign
std::size_t AssignedLength(std::string_view utf8);
// U+FFFD for half a surrogate pair and what is no character
void AppendCharacter(std::string& out, char32_t character);
}

#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Turns numbers into text and back, orders keys and checks UTF-8. The results are the same on every device, whatever
// its locale.

namespace gs::data {

void AppendNumber(std::string& out, std::int64_t number);
void AppendNumber(std::string& out, std::uint64_t number);

// Appends the shortest text that reads back as the same number: 1, 0.1, 1E+20, NaN, Infinity or -Infinity.
void AppendNumber(std::string& out, double number);
void AppendNumber(std::string& out, float number);
inline void AppendNumber(std::string& out, std::int32_t number) { AppendNumber(out, std::int64_t(number)); }
inline void AppendNumber(std::string& out, std::uint32_t number) { AppendNumber(out, std::uint64_t(number)); }

// Rounds to so many decimals, halves away from zero: 2.5 with no decimals is 3, 0.125 with two is 0.13.
void AppendFixed(std::string& out, double number, int decimals);

// Reads numbers in the forms that AppendNumber writes. The whole text must be one number. A number too large for a
// double is an infinity.
std::optional<double> ParseNumber(std::string_view text);

// Orders keys, below zero when a comes first: punctuation, then digits, then letters without regard to case, as in
// apple, Banana, cherry. At a tie lower case comes first. Only equal keys compare equal.
int CompareKeys(std::string_view a, std::string_view b);

// In lower case, also the letters of Western Europe, such as Ä.
std::string LowerCase(std::string_view utf8);

// How many bytes from the start are valid UTF-8.
std::size_t ValidLength(std::string_view utf8);

// How many places the text takes in UTF-16, by which other systems count. Rare characters take two.
std::size_t LengthInUtf16(std::string_view utf8);

// Appends the text with U+FFFD in place of every part that is not valid UTF-8.
void AppendValid(std::string& out, std::string_view utf8);

// How many bytes come before the first character that Unicode has not assigned yet.
std::size_t AssignedLength(std::string_view utf8);

// The character of a text that has only one. A character of more than 16 bits counts as two.
std::optional<char32_t> OnlyCharacter(std::string_view utf8);

// Appends a character as UTF-8, and U+FFFD for half a surrogate pair or a number that is no character.
void AppendCharacter(std::string& out, char32_t character);
}

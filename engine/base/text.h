#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Text and numbers, free of locale. What the SDK already has in gs/data is used from there.

namespace engine {

// These read the whole text, with an optional sign, or answer none.
std::optional<std::int64_t> ToInteger(std::string_view text);
std::optional<double> ToNumber(std::string_view text);

std::string ToText(std::int64_t number);

// The shortest text that reads back equal.
std::string ToText(double number);
std::string ToText(float number);

// With so many decimals. Halves are rounded away from zero.
std::string Fixed(double number, int decimals);

// With a separator between thousands: 1,234.
std::string Grouped(std::int64_t number, std::string_view separator = ",");

int CountCharacters(std::string_view utf8);
std::string_view FirstCharacters(std::string_view utf8, int count);

// Reads the character at a position and moves the position behind it. A bad byte reads as U+FFFD.
char32_t NextCharacter(std::string_view utf8, std::size_t& position);
void AppendCharacter(std::string& utf8, char32_t character);

// These know the letters A to Z only; others stay as they are.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

std::string_view Trimmed(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);
}

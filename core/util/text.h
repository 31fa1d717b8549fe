#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace CGUtil {

// Throws std::length_error beyond 4096 characters.
std::string BuildString(std::initializer_list<std::string_view> parts);

// ReplaceAll("a-b-c", "-", "+") is "a+b+c".
std::string ReplaceAll(std::string text, std::string_view what, std::string_view by);

// FormatV0("%v0 of %v1", {"3", "5"}) is "3 of 5".
std::string FormatV0(std::string text, const std::vector<std::string>& replacements);

std::string MD5(std::string_view text);

// 0, with a warning, for a text that is no number.
int StringToInt(std::string_view text);

// Reads numbers in every way in which people write them: " -1,234.5", "(3)" for -3, "1e3", "¤5".
bool FloatTryParse(std::string_view text, float& value);

// ConvertIntToString(5, "01") is "101".
std::string ConvertIntToString(std::uint64_t value, std::string_view baseChars);

bool Contains(std::string_view text, std::string_view value, engine::Case letters = engine::Case::Exact);
std::vector<std::uint8_t> StringToBytes(std::string_view text);

// Makes a character of each byte.
std::string BytesToString(std::span<const std::uint8_t> bytes);

constexpr bool IsPowerOf2(int number) { return number >= 1 && !(number & (number - 1)); }

std::string AddPrefabExtension(std::string name);
std::string GetCDNFilename(std::string_view bundleName, std::string_view prefix);

// Shows a page in the browser, or a new mail. Addresses come from outside, so whatever else they would start is refused
// with a warning.
void OpenUrl(std::string_view url);
}

#pragma once
#include <cstddef>
#include <string>
#include <string_view>

// Texts are UTF-8, but what comes from outside may hold stray bytes: here they are found and repaired.
namespace gs::data {

std::size_t ValidUtf8(std::string_view text); // how many bytes are valid up to the first that isn't; all: text.size()

// Appends the text with U+FFFD in place of every invalid sequence (of its longest part that could have begun a character).
void AppendUtf8(std::string& to, std::string_view text);
}

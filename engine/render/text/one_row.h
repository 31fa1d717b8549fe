#pragma once
#include <string>
#include <string_view>

namespace engine {

// A text that somebody else has written, so that it stays in its place on the screen: in one row, with two accents on a
// letter at most, and no longer than so many letters.
std::string InOneRow(std::string_view text, int mostLetters);
}

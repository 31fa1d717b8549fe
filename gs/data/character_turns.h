#pragma once
#include <algorithm>
#include <cstddef>

namespace gs::data {

// Whether a character lies in one of the ranges of a table, which lists where each range begins and where it has ended.
// The character 0 lies in none, so an odd number of turns leads into one.
template <std::size_t Count> bool IsWithin(const char32_t (&turns)[Count], char32_t character) {
    return (std::upper_bound(turns, turns + Count, character) - turns) % 2;
}
}

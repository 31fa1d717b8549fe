#pragma once
#include "gs/data/text.h"
#include <string>
#include <string_view>

namespace backend {

// The longest name, in bytes: 24 letters of any script. Clients show no more.
constexpr std::size_t LongestName = 96;

// A text cut to so many bytes, but never within a letter.
inline std::string Shortened(std::string_view text, std::size_t mostBytes) {
    auto start = text.substr(0, mostBytes);
    return std::string(start.size() == text.size() ? start : start.substr(0, gs::data::ValidLength(start)));
}
}

#include "gs/data/utf8.h"
#include <cstdint>
#include <cstring>

namespace gs::data {
namespace {
struct Sequence {
    std::size_t length;
    bool valid;
};

// The sequence at the start of the bytes, or the longest part of it that could have begun a character (at least one byte).
Sequence Next(const unsigned char* at, const unsigned char* end) {
    unsigned char first = *at;
    if (first < 0x80) return {1, true};
    std::size_t length = first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
    if (!length) return {1, false};
    // Overlong forms, surrogates and what lies beyond U+10FFFF show in the second byte.
    unsigned char low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    unsigned char high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    for (std::size_t i = 1; i < length; i++) {
        if (at + i == end || at[i] < low || at[i] > high) return {i, false};
        low = 0x80, high = 0xBF;
    }
    return {length, true};
}
}

std::size_t ValidUtf8(std::string_view text) {
    auto begin = reinterpret_cast<const unsigned char*>(text.data()), at = begin, end = begin + text.size();
    while (at < end) {
        if (std::uint64_t eight; end - at >= 8 && (std::memcpy(&eight, at, 8), !(eight & 0x8080808080808080))) {
            at += 8;
            continue;
        }
        auto sequence = Next(at, end);
        if (!sequence.valid) break;
        at += sequence.length;
    }
    return std::size_t(at - begin);
}

void AppendUtf8(std::string& to, std::string_view text) {
    for (;;) {
        std::size_t valid = ValidUtf8(text);
        to.append(text, 0, valid);
        text.remove_prefix(valid);
        if (text.empty()) return;
        auto at = reinterpret_cast<const unsigned char*>(text.data());
        text.remove_prefix(Next(at, at + text.size()).length);
        to += "\xEF\xBF\xBD";
    }
}
}

#pragma once
#include "gs/data/value.h"
#include <bit>
#include <cstring>

// The two halves of JSON, and what both of them look for in a text.

namespace gs::data::json {

// Strictly, a value without a JSON form is a DataError. Otherwise it is logged.
std::string Write(const Value& value, bool indent, bool sorted, bool isStrict = false);

// Reads the first value, which must be of that type or null.
Value Read(std::string_view json, const Type& expected);

// Looks at eight characters of a text at once and marks the first odd one in its top bit. Marks behind that one may be
// wrong. Odd are control characters, quotes and backslashes, which JSON escapes, and everything beyond ASCII, which may
// not be valid.
inline std::uint64_t MarkOdd(const char* at) {
    constexpr std::uint64_t ones = 0x0101010101010101;
    std::uint64_t eight;
    std::memcpy(&eight, at, 8);
    return ((eight - ones * 0x20) | ((eight ^ ones * '"') - ones) | ((eight ^ ones * '\\') - ones) | eight) &
           ones * 0x80;
}

// How many characters come before the first odd one.
inline std::size_t PlainLength(const char* at, const char* end) {
    static_assert(std::endian::native == std::endian::little);
    const char* begin = at;
    while (end - at >= 32 && !(MarkOdd(at) | MarkOdd(at + 8) | MarkOdd(at + 16) | MarkOdd(at + 24))) at += 32;
    for (; end - at >= 8; at += 8)
        if (std::uint64_t odd = MarkOdd(at)) return std::size_t(at - begin) + std::size_t(std::countr_zero(odd)) / 8;
    while (at != end && (unsigned char)(*at - 0x20) < 0x60 && *at != '"' && *at != '\\') ++at;
    return std::size_t(at - begin);
}

// Whether it can stand in a bare word or a number.
inline bool IsWord(char letter) {
    return letter & 0x80 || letter == '_' || unsigned((letter | 32) - 'a') < 26 || unsigned(letter - '0') < 10;
}
}

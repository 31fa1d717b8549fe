/*
 * Converts bytes to URL-safe Base64 and back, and 64-bit numbers to bytes with the lowest first.
 * The header joins the two, so a number can travel as short text.
 */
#include "gs/data/numeric_utils.h"
#include "gs/data/errors.h"

namespace gs::util {
namespace {
// The position of a character is its six-bit value, for encoding and decoding alike.
constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

void CheckRange(std::string_view bytes, std::size_t offset, std::size_t count) {
    // Subtracting after the first test avoids offset + count, which could overflow.
    if (offset > bytes.size() || count > bytes.size() - offset)
        throw IndexOutOfRangeError("There are too few bytes for the number");
}
}

std::string Base64URLSafe::Encode(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);

    // Three bytes become four digits of six bits each. A "=" stands for each byte that the last three lack.
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        std::string_view group = bytes.substr(at, 3);
        std::uint32_t bits = 0;
        for (std::size_t i = 0; i < 3; ++i) bits = bits << 8 | (i < group.size() ? std::uint8_t(group[i]) : 0);
        // A group of n bytes fills n + 1 digits. The single byte FF gives the digits 63 and 48,
        // hence "_w==".
        for (std::size_t i = 0; i < 4; ++i) text += i <= group.size() ? digits[bits >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

std::string Base64URLSafe::Decode(std::string_view text) {
    auto refuse = [] { throw FormatError("The text is not Base64"); };
    if (text.size() % 4) refuse();
    std::size_t padding = 0;
    if (text.ends_with("=="))
        padding = 2;
    else if (text.ends_with('='))
        padding = 1;
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char character = text[i];
        // Text in the ordinary Base64 alphabet is accepted too.
        if (character == '+') character = '-';
        if (character == '/') character = '_';
        // Padding counts as zero bits. A "=" anywhere else isn't among the digits and is refused.
        std::size_t digit = i < text.size() - padding ? digits.find(character) : 0;
        if (digit == digits.npos) refuse();
        bits = bits << 6 | std::uint32_t(digit);
        if (i % 4 == 3)
            for (int shift : {16, 8, 0}) bytes += char(bits >> shift);
    }
    // Drops the zero bytes that came from padding: "_w==" decodes to FF 00 00, and FF remains.
    bytes.erase(bytes.size() - padding);
    return bytes;
}

std::string NumericUtils::ToBytes(std::int64_t number) {
    std::string bytes(8, '\0');
    ToBytes(number, bytes, 0, 8);
    return bytes;
}

void NumericUtils::ToBytes(std::int64_t number, std::string& bytes, std::size_t offset, std::size_t length) {
    CheckRange(bytes, offset, length);
    for (std::size_t i = 0; i < length; ++i) bytes[offset + i] = char(std::uint64_t(number) >> (i % 8 * 8));
}

std::int64_t NumericUtils::BytesToLong(std::string_view bytes, std::size_t offset, std::size_t count) {
    CheckRange(bytes, offset, count);
    std::uint64_t number = 0;
    // With fewer than eight bytes the upper bits stay zero, so a single FF reads as 255, not -1.
    for (std::size_t i = 0; i < count; ++i) number |= std::uint64_t(std::uint8_t(bytes[offset + i])) << (i % 8 * 8);
    return std::int64_t(number);
}
}

/*
 * Turns bytes into percent-encoded text and back, byte by byte and without regard to any character
 * encoding. A "+" is not read as a space.
 */
#include "engine/net/url.h"

namespace engine {
namespace {
int DigitOf(char letter) {
    if (letter >= '0' && letter <= '9') return letter - '0';
    // This bit turns "F" into "f" and leaves small letters as they are.
    char lower = char(letter | 32);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}
}

std::string PercentEncoded(std::string_view bytes, std::string_view plain) {
    constexpr const char* digits = "0123456789ABCDEF";
    std::string text;
    // As a signed char, a byte above 127 would give a negative index below. 0xE9 becomes "%E9".
    for (unsigned char byte : bytes) {
        bool isPlain = (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') ||
                       plain.find(char(byte)) != plain.npos;
        if (isPlain)
            text += char(byte);
        else
            text.append({'%', digits[byte >> 4], digits[byte & 15]});
    }
    return text;
}

std::optional<std::string> PercentDecoded(std::string_view text) {
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] != '%') {
            bytes += text[i];
            continue;
        }
        // The "%" and its two digits must all be there, so "%4" at the end fails.
        if (text.size() - i < 3) return std::nullopt;
        int high = DigitOf(text[i + 1]);
        int low = DigitOf(text[i + 2]);
        if (high < 0 || low < 0) return std::nullopt;
        bytes += char(high * 16 + low);
        i += 2;
    }
    return bytes;
}
}

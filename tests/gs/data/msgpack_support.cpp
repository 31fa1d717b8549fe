/*
 * Converts between bytes and spaced hex pairs, so that tests can state messages as text.
 */
#include "tests/gs/data/msgpack_support.h"

std::string Bytes(std::string_view hex) {
    std::string bytes;
    // A pair and its space take three characters, so "CC 80" is cut at 0 and 3.
    for (std::size_t i = 0; i + 1 < hex.size(); i += 3)
        bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

std::string Hex(std::string_view bytes) {
    std::string hex;
    for (unsigned char byte : bytes) {
        if (!hex.empty()) hex += ' ';
        hex += "0123456789ABCDEF"[byte >> 4];
        hex += "0123456789ABCDEF"[byte & 15];
    }
    return hex;
}

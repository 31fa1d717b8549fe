#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace gs::util {

// Base64 text that links and file names can hold: "-" and "_" replace "+" and "/", and the padding stays.
struct Base64URLSafe {
    static std::string Encode(std::string_view bytes);

    // Any other text is a FormatError.
    static std::string Decode(std::string_view text);
};

// Turns whole numbers of 64 bits into bytes and back, the lowest byte first. Places outside the bytes are an
// IndexOutOfRangeError.
struct NumericUtils {
    static std::string ToBytes(std::int64_t number);

    // Writes so many bytes. After the eighth they begin again with the first.
    static void ToBytes(std::int64_t number, std::string& bytes, std::size_t offset, std::size_t length);

    static std::int64_t BytesToLong(std::string_view bytes, std::size_t offset, std::size_t count = 8);
    static std::string ToBase64URLSafe(std::int64_t number) { return Base64URLSafe::Encode(ToBytes(number)); }
    static std::int64_t ToLongFromBase64URLSafe(std::string_view text) {
        return BytesToLong(Base64URLSafe::Decode(text), 0);
    }
};
}

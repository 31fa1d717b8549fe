#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace gs::util {

// Base64 that a link or a file name can hold: "-" and "_" in place of "+" and "/", with the padding.
struct Base64URLSafe {
    static std::string Encode(std::string_view bytes);
    // what is no such text is a FormatError
    static std::string Decode(std::string_view text);
};

// Whole numbers of 64 bits as bytes, the lowest first. Places outside the bytes are an IndexOutOfRangeError.
struct NumericUtils {
    static std::string ToBytes(std::int64_t number);
    // beyond eight they begin again
    static void ToBytes(std::int64_t number, std::string& bytes, std::size_t offset, std::size_t length);
    static std::int64_t BytesToLong(std::string_view bytes, std::size_t offset, std::size_t count = 8);
    static std::string ToBase64URLSafe(std::int64_t number) { return Base64URLSafe::Encode(ToBytes(number)); }
    static std::int64_t ToLongFromBase64URLSafe(std::string_view text) {
        return BytesToLong(Base64URLSafe::Decode(text), 0);
    }
};
}

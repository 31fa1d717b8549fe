#pragma once
#include <optional>
#include <string>
#include <string_view>

// How text travels inside addresses and forms.

namespace engine {

// Letters, digits and the plain characters stay. All other bytes become %XX.
std::string PercentEncoded(std::string_view bytes, std::string_view plain = "-._~");

// None if a "%" isn't followed by two hexadecimal digits.
std::optional<std::string> PercentDecoded(std::string_view text);
}

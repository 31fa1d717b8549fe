#pragma once
#include <string>
#include <string_view>

namespace gs::log {

struct StringUtils {
    // The MD5 sum in lower-case hexadecimal.
    static std::string MD5(std::string_view text);

    // Shortens a text to at most so many characters. It keeps the first ones or those from the offset on, and "..."
    // stands for what is missing.
    static std::string Abbreviate(std::string_view text, int offset, int maxWidth);
};
}

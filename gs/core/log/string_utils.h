#pragma once
#include <string>
#include <string_view>

namespace gs::log {

struct StringUtils {
    // in lower-case hexadecimal
    static std::string MD5(std::string_view text);

    // A part of the text that is at most so many characters wide, the first ones or those from the offset on; "..."
    // stands for what is missing.
    static std::string Abbreviate(std::string_view text, int offset, int maxWidth);
};
}

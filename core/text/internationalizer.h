#pragma once
#include "engine/base/global.h"
#include <string>
#include <string_view>

// Puts accents onto texts for a test: what stays plain on the screen was not translated, and what is cut stands out.
class Internationalizer {
public:
    static inline constinit engine::Global<bool> InternalizationEnabled;

    // As many characters as before. The same text while it is switched off.
    static std::string InternationalizeString(std::string_view text);
};

#pragma once
#include <string>
#include <string_view>
#include <vector>

// The texts of the game in every language that it speaks. A language is a file in content/Terms, called by its name,
// from term to text:
//     {"level_title_v0": "Level %v0"}
// Game code asks through Localizer.
class ScriptLocalization {
public:
    // in the current language; empty where it has none
    static std::string Get(std::string_view term);
    static std::vector<std::string> Languages();
    // English until another one is chosen
    static std::string CurrentLanguage();
    // false, and nothing changes: the game doesn't speak it
    static bool SetCurrentLanguage(std::string_view language);
};

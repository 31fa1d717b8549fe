#pragma once
#include "engine/base/handlers.h"
#include <string>
#include <string_view>
#include <vector>

// The texts of the game in every language that it speaks. A language is a file in content/Terms, called by its name,
// from term to text:
//     {"level_title_v0": "Level %v0"}
// Game code asks through Localizer.
class ScriptLocalization {
public:
    // The text in the current language, or an empty one where it has none.
    static std::string Get(std::string_view term);

    static std::vector<std::string> Languages();

    // The language with a code such as "pt-BR", which stands under "language_code" in its file. Empty when the game
    // doesn't speak it.
    static std::string LanguageOfCode(std::string_view code);

    // English until another language is chosen.
    static std::string CurrentLanguage();

    // False for a language that the game doesn't speak. Then nothing changes.
    static bool SetCurrentLanguage(std::string_view language);

    // Raised after each change of the language. See Localize for texts that shall follow it.
    static engine::Handlers<>& LanguageChanged();
};

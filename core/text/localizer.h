#pragma once
#include <string>
#include <string_view>
#include <vector>

// Turns the key of a text into what the player reads:
//     title->SetText(Localizer::Key("level_title_v0", {"05"}));
class Localizer {
public:
    // Where there is no text, the answer is *key*, with a warning.
    static std::string Key(std::string_view key, const std::vector<std::string>& replacements = {});

    static bool HasKey(std::string_view key);
    static std::string PluralKey(std::string_view singularKey, std::string_view pluralKey, bool isPlural,
                                 const std::vector<std::string>& replacements = {}) {
        return Key(isPlural ? pluralKey : singularKey, replacements);
    }

    // The language of the device, such as " en_US", with a blank before it.
    static std::string GetLocalizationCode();

    // Whether screens are laid out from right to left. They never are so far.
    static bool IsLeftLanguage();
};

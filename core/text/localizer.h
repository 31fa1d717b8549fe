#pragma once
#include <string>
#include <string_view>
#include <vector>

// Turns the key of a text into what the player reads:
//     title->SetText(Localizer::Key("level_title_v0", {"05"}));
class Localizer {
public:
    // *key*, with a warning, where there is no text
    static std::string Key(std::string_view key, const std::vector<std::string>& replacements = {});
    static bool HasKey(std::string_view key);
    static std::string PluralKey(std::string_view singularKey, std::string_view pluralKey, bool isPlural,
                                 const std::vector<std::string>& replacements = {}) {
        return Key(isPlural ? pluralKey : singularKey, replacements);
    }

    // of the device: " en_US", with a blank before it
    static std::string GetLocalizationCode();
    // whether screens are laid out from right to left: they never are so far
    static bool IsLeftLanguage();
};

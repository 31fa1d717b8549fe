#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Turns the key of a text into what the player reads:
//     title->SetText(Localizer::Key("level_title_v0", {"5"}));
class Localizer {
public:
    // Where there is no text, the answer is *key*, with a warning.
    static std::string Key(std::string_view key, const std::vector<std::string>& replacements = {});

    static bool HasKey(std::string_view key);
    static std::string PluralKey(std::string_view singularKey, std::string_view pluralKey, bool isPlural,
                                 const std::vector<std::string>& replacements = {}) {
        return Key(isPlural ? pluralKey : singularKey, replacements);
    }

    // A number as the language writes it: "1,800", in German "1.800".
    static std::string Number(std::int64_t number);

    // How many there are of something: "×2".
    static std::string Times(std::int64_t count);

    // A share of a hundred: "33%", in German with a blank that never breaks.
    static std::string Percent(std::int64_t percent);

    // The key of a name, as a sentence begins with it: "The lion" for "animal_lion".
    static std::string WithArticle(std::string_view key);

    // A name of things inside a sentence: "leaf" for "Leaf". German keeps its capitals.
    static std::string InSentence(std::string name);

    // The language of the device, such as " en_US", with a blank before it.
    static std::string GetLocalizationCode();

    // Whether screens are laid out from right to left. They never are so far.
    static bool IsLeftLanguage();
};

/*
 * Looks up texts by key and fits numbers and names into them. Most calls end in Key, which marks a
 * missing text, adds the test accents and fills in the replacements.
 */
#include "core/text/localizer.h"
#include "core/constants/languages.h"
#include "core/log/log.h"
#include "core/text/internationalizer.h"
#include "core/text/script_localization.h"
#include "core/util/text.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"

std::string Localizer::Key(std::string_view key, const std::vector<std::string>& replacements) {
    std::string text = ScriptLocalization::Get(key);
    if (text.empty()) {
        text = "*" + std::string(key) + "*";
        Log::Warning("Localizer", "Missing localization key: " + std::string(key));
    }
    // Accents go on before the replacements are filled in, so inserted names and numbers stay as
    // they were given.
    if (*Internationalizer::InternalizationEnabled) text = Internationalizer::InternationalizeString(text);
    return CGUtil::FormatV0(std::move(text), replacements);
}
// A text that is there but empty counts as missing. Unlike Key, this gives no warning.
bool Localizer::HasKey(std::string_view key) { return !ScriptLocalization::Get(key).empty(); }

std::string Localizer::Number(std::int64_t number) {
    // Asks for the separator directly: through Key, a missing one would put its starred key
    // between the digits.
    return engine::Grouped(number, ScriptLocalization::Get("thousands_separator"));
}
std::string Localizer::InSentence(std::string name) {
    // Only A to Z are changed; a name that begins with an accented capital stays as it is.
    bool hasCapital = !name.empty() && name[0] >= 'A' && name[0] <= 'Z';
    if (hasCapital && ScriptLocalization::CurrentLanguage() != GameConst::LANGUAGE_GERMAN) name[0] += 'a' - 'A';
    return name;
}
std::string Localizer::Times(std::int64_t count) { return Key("times", {Number(count)}); }
std::string Localizer::Percent(std::int64_t percent) { return Key("percent", {Number(percent)}); }
std::string Localizer::WithArticle(std::string_view key) {
    auto withArticle = std::string(key) + "_the";
    // For "animal_lion" this tries "animal_lion_the" first and falls back to the plain key, so the
    // warning comes only if both are missing.
    return Key(HasKey(withArticle) ? withArticle : key);
}

std::string Localizer::GetLocalizationCode() { return " " + engine::Device->Locale; }
bool Localizer::IsLeftLanguage() { return false; }

#include "core/text/localizer.h"
#include "core/log/log.h"
#include "core/text/internationalizer.h"
#include "core/text/script_localization.h"
#include "core/util/text.h"
#include "engine/platform/device.h"

std::string Localizer::Key(std::string_view key, const std::vector<std::string>& replacements) {
    std::string text = ScriptLocalization::Get(key);
    if (text.empty()) {
        text = "*" + std::string(key) + "*";
        Log::Warning("Localizer", "Missing localization key: " + std::string(key));
    }
    if (*Internationalizer::InternalizationEnabled) text = Internationalizer::InternationalizeString(text);
    return CGUtil::FormatV0(std::move(text), replacements);
}
bool Localizer::HasKey(std::string_view key) { return !ScriptLocalization::Get(key).empty(); }

std::string Localizer::GetLocalizationCode() { return " " + engine::Device->Locale; }
bool Localizer::IsLeftLanguage() { return false; }

/*
 * Swaps plain letters and signs for accented ones, one byte at a time.
 */
#include "core/text/internationalizer.h"

// Both lists run in parallel: 'a' is at place 4 in each and becomes "á". The character comes by
// reference because the answer may be a view of it, so it must outlive that view.
static std::string_view internationalizeChar(const char& character) {
    constexpr std::string_view plain = "nN?!aAeEiIoOuU";
    constexpr const char* accented[] = {"ñ", "Ñ", "¿", "¡", "á", "Á", "é", "É", "í", "Í", "ó", "Ó", "ú", "Ú"};
    auto place = plain.find(character);
    return place == plain.npos ? std::string_view(&character, 1) : accented[place];
}

std::string Internationalizer::InternationalizeString(std::string_view text) {
    if (!*InternalizationEnabled) return std::string(text);
    std::string changed;
    for (const char& character : text) changed += internationalizeChar(character);
    return changed;
}

/*
 * Copies a text character by character, turning breaks into spaces, leaving out accents after the
 * second on a letter and ending before the first letter too many.
 */
#include "engine/render/text/one_row.h"
#include "engine/base/text.h"
#include <hb.h>

namespace engine {

// What stands above, below or around the letter before it.
static bool IsAccent(char32_t character) {
    auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

static bool IsBreak(char32_t character) {
    return character < ' ' || (character >= 0x7F && character < 0xA0) || character == 0x2028 || character == 0x2029;
}

std::string InOneRow(std::string_view text, int mostLetters) {
    // As many as Vietnamese or Thai needs.
    constexpr int mostAccents = 2;
    std::string row;
    int letters = 0, accents = 0;
    for (std::size_t at = 0; at < text.size();) {
        char32_t character = NextCharacter(text, at);
        if (IsAccent(character)) {
            if (++accents <= mostAccents) AppendCharacter(row, character);
            continue;
        }
        // Accents were dealt with above, so those of the last allowed letter still get in. Spaces
        // and breaks count as letters: with a limit of 2, "a bc" gives "a ".
        if (letters++ == mostLetters) break;
        accents = 0;
        AppendCharacter(row, IsBreak(character) ? U' ' : character);
    }
    return row;
}
}

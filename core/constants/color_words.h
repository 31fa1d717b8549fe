/*
 * Holds colours as hexadecimal strings rather than colour values, so whoever uses one has to parse
 * it or put it into a text.
 */
#pragma once

// Colours as texts name them.

namespace GameConst {
constexpr auto COLOR_DEFAULT_BG = "#454d9e";
constexpr auto COLOR_TEXT_HIGHLIGHT_RED = "#FF0600";
constexpr auto COLOR_TEXT_HIGHLIGHT_ORANGE = "#FF9900";
constexpr auto COLOR_TEXT_HIGHLIGHT_YELLOW = "#FFF200";
constexpr auto COLOR_TEXT_HIGHLIGHT_GREEN = "#22803A";
constexpr auto COLOR_TEXT_HIGHLIGHT_BLUE = "#0043FF";
constexpr auto COLOR_TEXT_HIGHLIGHT_PURPLE = "#9A00FF";
// Has eight digits and no leading #, so it can't simply replace one of the six-digit values above.
constexpr auto COLOR_FULL_SCREEN_TEXT = "0D4142FF";
}

#pragma once
#include "gs/data/value.h"
#include <span>

// Fills a text with places: Format("{0} of {1}", 3, 5) is "3 of 5". A place may also name a width and a form, as in
// {0,8:F2}. Doubled braces, {{ and }}, stand for single ones. Forms of numbers are D, F, N and X with a count of
// digits, or a pattern such as 0.00 and #,##0. A place without an argument is a FormatError.

namespace gs::data {

using RenderValue = void (*)(std::string& out, const Value& value, std::string_view form);

// Appends the everyday text of a value. Null has no text.
void Render(std::string& out, const Value& value, std::string_view form);

std::string FormatValues(std::string_view format, std::span<const Value> arguments, RenderValue render = Render);

template <class... Arguments> std::string Format(std::string_view format, const Arguments&... arguments) {
    const Value values[] = {Value(arguments)..., Value()};
    return FormatValues(format, {values, sizeof...(arguments)});
}
}

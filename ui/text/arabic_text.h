#pragma once
#include <functional>
#include <string>
#include <string_view>

// Arabic for labels that draw characters from left to right.

// Joins the letters and puts them into the order in which they are seen. Latin words and numbers keep theirs.
std::string ShapeArabic(std::string_view text);

// Breaks a shaped text into lines of a width. The text begins at its right end, so the label must not do it. The width of
// a line is measured once for each word.
std::string WrapFromTheRight(std::string_view shaped, float width,
                             const std::function<float(const std::string&)>& measure);

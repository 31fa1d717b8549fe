#pragma once
#include <string>
#include <string_view>

// A path inside the project's folder, such as "/content". It stands in one file, so that all others compile to the same
// wherever that folder lies.
std::string SourceDir(std::string_view path = {});

#pragma once
#include <map>
#include <string>

namespace backend {

// A zip file with these entries.
std::string ZipOf(const std::map<std::string, std::string>& entries);
}

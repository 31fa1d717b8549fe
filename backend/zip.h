#pragma once
#include <map>
#include <string>

namespace backend {

// A zip file with these entries.
std::string ZipOf(const std::map<std::string, std::string>& entries);

// The bytes behind a text in the form of gzip. A damaged one, or one of more than 16 MB, is a std::runtime_error.
std::string UnpackedGzip(const std::string& packed);
}

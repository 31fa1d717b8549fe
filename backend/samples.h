#pragma once
#include <string>

namespace backend {

// Begins the backend's folder with the samples that lie in another one. What the folder has already stays, but for an old
// sample that nobody has changed.
void PlaceSamples(const std::string& from, const std::string& folder);
}

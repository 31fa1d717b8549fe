/*
 * Keeps the file sources and raises the version when the list really changes.
 */
#include "engine/scene/files/file_sources.h"

namespace engine {

void FileSourceList::Add(Source source) {
    _all.push_back(std::move(source));
    _version++;
}
void FileSourceList::Remove(const Source& source) {
    if (std::erase(_all, source)) _version++;
}
}

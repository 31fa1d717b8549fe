/*
 * Puts SOURCE_DIR before the path and adds no slash between them.
 */
#include "tests/support/source_dir.h"

std::string SourceDir(std::string_view path) { return SOURCE_DIR + std::string(path); }

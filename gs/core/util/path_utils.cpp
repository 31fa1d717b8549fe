/*
 * Joins path pieces with one slash at the seam, however many slashes the pieces had there: "a//"
 * and "/b" give "a/b".
 */
#include "gs/core/util/path_utils.h"

namespace gs::util {
namespace {
// For a path of nothing but slashes find_last_not_of answers npos, and npos + 1 wraps to 0, so the
// result is empty.
std::string_view WithoutLastSlashes(std::string_view path) { return path.substr(0, path.find_last_not_of('/') + 1); }
}

std::string PathUtils::CombineFilePath(std::string_view path, std::string_view fileName) {
    if (path.empty()) return std::string(fileName);
    if (fileName.empty()) return std::string(path);
    std::size_t start = fileName.find_first_not_of('/');
    return std::string(WithoutLastSlashes(path)) + Slash +
           std::string(start == fileName.npos ? "" : fileName.substr(start));
}

std::string PathUtils::CombineDirectoryPath(std::string_view path, std::string_view relative) {
    return std::string(WithoutLastSlashes(CombineFilePath(path, relative))) + Slash;
}
}

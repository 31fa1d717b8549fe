#pragma once
#include <string>
#include <string_view>

namespace gs::util {

struct PathUtils {
    static constexpr const char* Slash = "/";

    // With one slash between the two; an empty part leaves the other as it is.
    static std::string CombineFilePath(std::string_view path, std::string_view fileName);
    // ends in one slash
    static std::string CombineDirectoryPath(std::string_view path, std::string_view relative);
};
}

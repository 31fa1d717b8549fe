#pragma once
#include <string>
#include <string_view>

namespace gs::util {

struct PathUtils {
    static constexpr const char* Slash = "/";

    // Joins the two parts with one slash between them. If one is empty, the other stays as it is.
    static std::string CombineFilePath(std::string_view path, std::string_view fileName);

    // Joins the two parts. The answer ends in one slash.
    static std::string CombineDirectoryPath(std::string_view path, std::string_view relative);
};
}

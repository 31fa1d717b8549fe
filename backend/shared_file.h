#pragma once
#include "gs/data/value.h"
#include <string>

namespace backend {

// A JSON file that somebody writes while the backend runs. It is read anew when it has changed.
class SharedFile {
public:
    explicit SharedFile(std::string path) : _path(std::move(path)) {}

    // What the file says now. One that can't be read leaves what it said last, which begins with nothing.
    const gs::data::Dictionary& Read();

    // Puts a text in place of a file, or leaves the file as it is and answers false.
    static bool Replace(const std::string& path, const std::string& text);

private:
    const std::string _path;
    std::string _text;
    gs::data::Dictionary _contents = gs::data::Dictionary::New();
};
}

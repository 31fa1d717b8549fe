/*
 * Reads a JSON file again at each call but parses it only when its text differs from the last one,
 * and replaces files by renaming a finished copy over them.
 */
#include "backend/shared_file.h"
#include "gs/data/errors.h"
#include "gs/data/json.h"
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

namespace backend {

using gs::data::Dictionary;

const Dictionary& SharedFile::Read() {
    std::ifstream stream(_path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    if (text == _text) return _contents;
    // Kept even if parsing fails, so the same broken text is reported once.
    _text = text;
    try {
        if (auto contents = gs::data::JSON::Parse<Dictionary>(text)) _contents = contents;
    } catch (const gs::Error& error) {
        // Somebody is still writing.
        std::cerr << _path.substr(_path.rfind('/') + 1) << " can't be read: " << error.Message().substr(0, 200) << "\n";
    }
    return _contents;
}

bool SharedFile::Replace(const std::string& path, const std::string& text) {
    std::ofstream stream(path + ".new", std::ios::binary);
    stream << text;
    // Closing flushes the text, so a full disk shows before the rename.
    stream.close();
    if (!stream) return false;
    std::error_code error;
    std::filesystem::rename(path + ".new", path, error);
    return !error;
}
}

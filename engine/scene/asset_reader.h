#pragma once
#include "engine/base/log.h"
#include "engine/base/record.h"

namespace engine {

// Base of what reads a file into an asset. It names the line of whatever doesn't fit, and goes on.
struct AssetReader {
    std::string_view file;

    void Complain(const Json& at, const std::string& text) {
        Log->Error(std::string(file) + ":" + std::to_string(at.line) + ": " + text);
    }
    template <class T> void ReadAs(T& value, const Json& json) {
        ReadValue(&value, KindOf<T>::kind, json, file, UnknownKeys::Report);
    }
};
}

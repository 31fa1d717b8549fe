#pragma once
#include "gs/data/value.h"
#include <string>

namespace backend {

// What the server offers besides the configuration: races, boards and rewards. All of it stands in the file events.json
// of the backend's folder, which is read anew when it has changed. backend/events.json is a sample.
class Events {
public:
    static constexpr const char* FileName = "/events.json";

    explicit Events(std::string folder) : _path(folder + FileName) {}

    // One of the file's parts. An empty one if there is none.
    gs::data::Dictionary Part(const char* name);

private:
    void Read();
    const std::string _path;

    // What the file held last.
    std::string _text;
    gs::data::Dictionary _parts = gs::data::Dictionary::New();
};
}

#pragma once
#include "backend/shared_file.h"

namespace backend {

// What the server offers besides the configuration: races, the goals of each day, boards and rewards. All of it stands in
// the file events.json of the backend's folder. backend/events.json is a sample.
class Events {
public:
    static constexpr const char* FileName = "/events.json";

    explicit Events(const std::string& folder) : _file(folder + FileName) {}

    // One of the file's parts. An empty one if there is none.
    gs::data::Dictionary Part(const char* name);

private:
    SharedFile _file;
};
}

#include "backend/events.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <fstream>
#include <iostream>
#include <iterator>

namespace backend {

using gs::data::Dictionary;

void Events::Read() {
    std::ifstream stream(_path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    if (text == _text) return;
    _text = text;
    try {
        if (auto parts = gs::data::JSON::Parse<Dictionary>(text)) _parts = parts;
    } catch (const gs::Error& error) {
        // Somebody is still writing. What was there before goes on.
        std::cerr << FileName + 1 << " can't be read: " << error.Message().substr(0, 200) << "\n";
    }
}

Dictionary Events::Part(const char* name) {
    Read();
    return gs::data::Data::Opt<Dictionary>(_parts, name, Dictionary::New());
}
}

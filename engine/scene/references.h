#pragma once
#include "engine/base/record.h"

namespace engine {

// Reads and writes assets by their resource path: the everyday way for records. Templates add the objects and
// components of their tree.
struct AssetReferences : References {
    void Read(void* reference, const Kind& kind, const Json& from, std::string_view file) override;
    void Write(std::string& json, const void* reference, const Kind& kind) override;

protected:
    // Logs a line such as "content/Menus/Settings.template:12: there is no …".
    static void Complain(const Json& at, std::string_view file, const std::string& text);

    // Writes a text, or null for an empty one.
    static void WriteText(std::string& json, std::string_view text);
};
}

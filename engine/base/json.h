#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A JSON document as it was written: key order, the exact text of numbers, and the line of every value. Comments and trailing commas are allowed.
struct Json {
    enum Kind : std::uint8_t { Null, Bool, Number, Text, List, Object } kind = Null;
    bool boolean = false;
    int line = 0;
    double number = 0;
    std::string text;              // of a text, or a number as written
    std::vector<Json> items;       // of a list or an object
    std::vector<std::string> keys; // of an object, one per item

    const Json* Find(std::string_view key) const;                    // null when absent; the last one of equal keys
    static Json Parse(std::string_view text, std::string_view file); // throws JsonError
    // The same into a value that keeps what stood before a mistake.
    static void Parse(std::string_view text, std::string_view file, Json& into);
};

void AppendQuoted(std::string& json, std::string_view text); // a text as JSON writes it

struct JsonError : std::runtime_error { // "content/Menus/Settings.json:12: expected a comma"
    using runtime_error::runtime_error;
};
}

#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A JSON document as it was written: key order, the exact text of numbers, and the line of every value. Comments and
// trailing commas are allowed.
struct Json {
    enum Kind : std::uint8_t { Null, Bool, Number, Text, List, Object } kind = Null;
    bool boolean = false;
    int line = 0;
    double number = 0;
    // of a text, or a number as written
    std::string text;
    // of a list or an object
    std::vector<Json> items;
    // of an object, one per item
    std::vector<std::string> keys;

    // null when absent; the last one of equal keys
    const Json* Find(std::string_view key) const;
    // throws JsonError
    static Json Parse(std::string_view text, std::string_view file);
    // The same into a value that keeps what stood before a mistake.
    static void Parse(std::string_view text, std::string_view file, Json& into);
};

// a text as JSON writes it
void AppendQuoted(std::string& json, std::string_view text);

// "content/Menus/Settings.json:12: expected a comma"
struct JsonError : std::runtime_error {
    using runtime_error::runtime_error;
};
}

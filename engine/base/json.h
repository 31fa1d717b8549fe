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

    // A text's content, or a number as it was written.
    std::string text;

    // The elements of a list, or the values of an object. An object has one key for each.
    std::vector<Json> items;
    std::vector<std::string> keys;

    // The value of a key, or null. Of equal keys the last one counts.
    const Json* Find(std::string_view key) const;

    // Throws a JsonError that names the file and the line.
    static Json Parse(std::string_view text, std::string_view file);

    // The same, but `into` keeps what stood before a mistake.
    static void Parse(std::string_view text, std::string_view file, Json& into);
};

// Appends a text as JSON writes it, with quotes and escapes.
void AppendQuoted(std::string& json, std::string_view text);

// Its text reads like "content/Menus/Settings.json:12: expected a comma".
struct JsonError : std::runtime_error {
    using runtime_error::runtime_error;
};
}

#include "gs/data/json.h"
#include "gs/data/errors.h"
#include "gs/data/json_text.h"
#include <fstream>
#include <sstream>

namespace gs::data {

namespace {

// Closes a file at the end, whatever happens before.
struct Closing {
    std::ios& stream;
    ~Closing() {
        if (auto file = dynamic_cast<std::filebuf*>(stream.rdbuf())) file->close();
    }
};
}

std::string JSON::Stringify(const Value& value, bool indent) { return json::Write(value, indent, false); }
std::string JSON::StringifyStrictly(const Value& value) { return json::Write(value, false, false, true); }
std::string JSON::StringifyWithOrder(const Value& value, bool indent) { return json::Write(value, indent, true); }

void JSON::Stringify(const Value& value, std::ostream& writer, bool indent) {
    Closing closing{writer};
    std::string text = Stringify(value, indent);
    if (!writer.write(text.data(), std::streamsize(text.size())).flush())
        throw IOError("The JSON text can't be written");
}

Value JSON::Read(std::string_view json, const Type& expected) {
    if (!json.data()) throw ArgumentNullError("json");
    try {
        return json::Read(json, expected);
    } catch (const Error& error) {
        throw ArgumentError("Invalid JSON: " + error.Message() + ", json: '" + std::string(json) + "'",
                            std::current_exception());
    }
}

Value JSON::Read(std::istream& reader, const Type& expected) {
    Closing closing{reader};
    std::ostringstream text;
    text << reader.rdbuf();
    return json::Read(text.view(), expected);
}

std::string JSON::ToStrict(std::string_view lax) {
    std::string strict;
    for (std::size_t at = 0; at < lax.size(); ++at) {
        std::size_t start = at;
        while (at < lax.size() && json::IsWord(lax[at])) ++at;
        std::string_view word = lax.substr(start, at - start);
        std::string_view rest = lax.substr(at);
        bool isDoubled = rest.starts_with("::");
        if (!word.empty() && rest.starts_with(':') && !isDoubled)
            strict.append(1, '"').append(word).append(1, '"');
        else
            strict += word;
        if (!rest.empty()) strict += rest[0] == '\'' ? '"' : rest[0];
        at += isDoubled;
    }
    return strict;
}
}

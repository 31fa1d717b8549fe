#pragma once
#include "gs/data/value.h"
#include <iosfwd>

// Turns data trees into JSON text and back. This serves requests, answers, stored documents and log lines.
//     std::string text = JSON::Stringify(Data::Obj("coins", 5)); // {"coins":5}
//     auto tree = JSON::Parse<Dictionary>(text);

namespace gs::data {

class JSON {
public:
    // A text with more containers inside each other than this is refused.
    static constexpr int MaxDepth = 512;

    // Keys keep the dictionary's order. A value that has no JSON form is written as the text "???its type???" and
    // logged.
    static std::string Stringify(const Value& value, bool indent = false);

    // For what others must be able to read: a value that has no JSON form is a DataError.
    static std::string StringifyStrictly(const Value& value);

    // Sorts the keys at every level.
    static std::string StringifyWithOrder(const Value& value, bool indent = false);

    // Writes the text to a stream. If that is a file, it is closed afterwards.
    static void Stringify(const Value& value, std::ostream& writer, bool indent = false);

    // Reads the first value of the text and ignores what comes after it. Integers become 64 bits wide, all other
    // numbers a double. A null gives an empty T. Any other value must already be a T, since nothing is converted.
    // Failures are ArgumentErrors that contain the whole text.
    template <class T = Value> static T Parse(std::string_view json) {
        return Unwrap<T>(Read(json, TypeOf<StoredAs<T>>));
    }

    // Reads all of a stream. If that is a file, it is closed afterwards. Failures are raised as they are.
    template <class T = Value> static T Parse(std::istream& reader) {
        return Unwrap<T>(Read(reader, TypeOf<StoredAs<T>>));
    }

    // Reads texts that were written by hand, such as {name:'Ada',at:'12::30'}. Keys may be bare words. Apostrophes
    // stand for quotes, so no text can contain one. Within a text, a colon directly after a word must be doubled.
    template <class T = Value> static T LaxParse(std::string_view json) { return Parse<T>(ToStrict(json)); }

private:
    static Value Read(std::string_view json, const Type& expected);
    static Value Read(std::istream& reader, const Type& expected);
    static std::string ToStrict(std::string_view lax);
    template <class T> static T Unwrap(const Value& value) { return value.IsNull() ? T() : value.As<T>(); }
};
}

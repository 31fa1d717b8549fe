#pragma once
#include "gs/data/value.h"
#include <iosfwd>

// Data trees as JSON text and back. Request bodies, answers, stored documents and log lines all take this road.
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

    // Sorts the keys at every level.
    static std::string StringifyWithOrder(const Value& value, bool indent = false);

    // Writes the text to a stream. If that is a file, it is closed afterwards.
    static void Stringify(const Value& value, std::ostream& writer, bool indent = false);

    // The first value of the text; what comes after it is ignored. Integers are 64 bits wide, everything else a double.
    // A null gives a T of nothing, any other value must be a T as it stands. Failures are ArgumentErrors that carry the
    // whole text.
    template <class T = Value> static T Parse(std::string_view json) {
        return Unwrap<T>(Read(json, TypeOf<StoredAs<T>>));
    }

    // Reads all of a stream. If that is a file, it is closed afterwards. Failures are raised as they are.
    template <class T = Value> static T Parse(std::istream& reader) {
        return Unwrap<T>(Read(reader, TypeOf<StoredAs<T>>));
    }

    // For texts written by hand: {name:'Ada',at:'12::30'}. Keys may be bare words, and apostrophes stand for quotes, so
    // no text can hold one. A colon behind a word within a text is written twice.
    template <class T = Value> static T LaxParse(std::string_view json) { return Parse<T>(ToStrict(json)); }

private:
    static Value Read(std::string_view json, const Type& expected);
    static Value Read(std::istream& reader, const Type& expected);
    static std::string ToStrict(std::string_view lax);
    template <class T> static T Unwrap(const Value& value) { return value.IsNull() ? T() : value.As<T>(); }
};
}

#pragma once
#include "engine/base/json.h"
#include "engine/base/registry.h"
#include <string>
#include <string_view>

// Records to and from JSON, by the fields that their Describe names.

namespace engine {

// What data can only name: objects and components by a path, assets by theirs. A reader hands each such value over;
// engine/scene knows the answers.
struct References {
    // Sets a reference to what the JSON names. What it doesn't find, it logs.
    virtual void Read(void* reference, const Kind& kind, const Json& from, std::string_view file) = 0;

    // Writes one value, null for a reference to nothing.
    virtual void Write(std::string& json, const void* reference, const Kind& kind) = 0;

    // Used where no other is given: it loads assets. Without engine/scene it is null, and references stay as they are.
    inline static References* everyday = nullptr;

protected:
    ~References() = default;
};

enum class UnknownKeys { Skip, Report };

// Reads a value over the one that is there, and answers whether everything fitted. What doesn't fit is logged as
// file:line and keeps its value.
// - Names match exactly. Unknown keys are skipped, or logged when `unknown` says so, and missing ones keep their value.
//   Inner records and maps merge key by key, lists are replaced whole.
// - Enumerations come as number or name, vectors and colours as [x, y, z] or {"x": 1}, curves as [[time, value], ...]
//   or [[time, value, in, out], ...].
// - null empties texts, lists, maps, optionals and references. Other values stay.
bool ReadValue(void* to, const Kind& kind, const Json& from, std::string_view file,
               UnknownKeys unknown = UnknownKeys::Skip, References* references = nullptr, Case enumNames = Case::Exact);

// Appends a value as text that reads back equal. The indent is the number of spaces per level; with 0 all stands on one
// line.
void WriteValue(std::string& json, const void* from, const Kind& kind, int indent = 0,
                References* references = nullptr);

template <class T> bool ReadOver(T& record, const Json& from, std::string_view file) {
    return ReadValue(&record, KindOf<T>::kind, from, file);
}
template <class T> T ReadRecord(const Json& from, std::string_view file) {
    T record{};
    ReadOver(record, from, file);
    return record;
}
template <class T> std::string WriteRecord(const T& record) {
    std::string json;
    WriteValue(json, &record, KindOf<T>::kind);
    return json;
}

void CopyValue(void* to, const void* from, const Kind& kind);
bool EqualValues(const void* a, const void* b, const Kind& kind);
inline const std::vector<Field>& FieldsOf(const Kind& record) { return MembersOf(record).AllFields(); }
}

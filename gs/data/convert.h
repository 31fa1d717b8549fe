#pragma once
#include "gs/data/value.h"
#include <optional>

// Converts between the values of a tree: numbers of every width, booleans, characters and texts.

namespace gs::data {

enum class Conversion : std::uint8_t { Done, InvalidCast, BadFormat, Overflow };

// Converts the value to exactly the given type. A null stays null. The result is changed only if the answer is Done.
Conversion TryConvert(const Value& value, const Type& to, Value& result);

// The same, but a failure raises an InvalidCastError, a FormatError or an OverflowError.
Value Convert(const Value& value, const Type& to);

// Answers none if the conversion fails, and for null too.
template <class T> std::optional<T> TryConvert(const Value& value) {
    Value result;
    if (TryConvert(value, TypeOf<StoredAs<T>>, result) != Conversion::Done || result.IsNull()) return std::nullopt;
    return result.As<T>();
}
}

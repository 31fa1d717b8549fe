#pragma once
#include "gs/data/value.h"
#include <optional>

// The general conversion between the values of a tree: numbers of every width, booleans, characters and texts.

namespace gs::data {

enum class Conversion : std::uint8_t { Done, InvalidCast, BadFormat, Overflow };

// The value as one of exactly the given type; a null stays null. The result is untouched unless it is done.
Conversion TryConvert(const Value& value, const Type& to, Value& result);

// raises InvalidCastError, FormatError or OverflowError
Value Convert(const Value& value, const Type& to);

// none also for null
template <class T> std::optional<T> TryConvert(const Value& value) {
    Value result;
    if (TryConvert(value, TypeOf<StoredAs<T>>, result) != Conversion::Done || result.IsNull()) return std::nullopt;
    return result.As<T>();
}
}

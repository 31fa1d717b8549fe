#pragma once
#include "gs/data/convert.h"
#include <string_view>

namespace CGUtil {

// A field of a record that comes from outside, such as from another player. What is missing or of no use gives the
// default, also in no record at all.
template <class T> T ReadField(const gs::data::Dictionary& record, std::string_view key, T otherwise = {}) {
    const gs::data::Value* value = record ? record.Find(key) : nullptr;
    return value ? gs::data::TryConvert<T>(*value).value_or(std::move(otherwise)) : std::move(otherwise);
}
}

#pragma once
#include "gs/data/value.h"
#include <optional>

namespace gs {

// A text that may be missing, which is a null then.
inline data::Value ValueOf(const std::optional<std::string>& text) { return text ? data::Value(*text) : data::Value(); }
}

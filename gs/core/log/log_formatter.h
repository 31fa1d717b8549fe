#pragma once
#include "gs/data/value.h"

namespace gs {

// Writes the arguments of log lines: trees as JSON, and a null so that it can be seen.
struct LogFormatter {
    // This function is a data::RenderValue.
    static void Format(std::string& out, const data::Value& value, std::string_view form);
};
}

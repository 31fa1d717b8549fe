#pragma once
#include "gs/data/value.h"

namespace gs {

// How the arguments of log lines are written: trees as JSON, and a null so that it can be seen.
struct LogFormatter {
    // a data::RenderValue
    static void Format(std::string& out, const data::Value& value, std::string_view form);
};
}

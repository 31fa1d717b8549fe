#include "gs/core/log/log_formatter.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs {

void LogFormatter::Format(std::string& out, const data::Value& value, std::string_view form) {
    if (value.IsNull())
        out += "(null)";
    else if (value.IsDictionary() || value.IsList())
        out += data::JSON::Stringify(value);
    else
        data::Render(out, value, form);
}
}

#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::net {

// Dates as web servers write them, in one of three forms:
//     Sun, 06 Nov 1994 08:49:37 GMT
//     Sunday, 06-Nov-94 08:49:37 GMT
//     Sun Nov  6 08:49:37 1994
struct HttpDate {
    // Answers local time. Any other text is a FormatError.
    static data::DateTime Parse(const std::string& dateStr);

    // The first of the forms.
    static std::string ToString(data::DateTime date);
};
}

/*
 * Measures nesting by recursion: each container spends one level, and the first branch that goes
 * too deep ends the search.
 */
#include "gs/data/descent.h"
#include "gs/data/value.h"

namespace gs::data {

bool IsWithin(const Value& value, int levels) {
    // With no level left even an empty container is too many: [[]] needs 2.
    if (!levels) return !value.IsList() && !value.IsDictionary();
    if (value.IsList()) {
        for (const Value& each : value.AsList())
            if (!IsWithin(each, levels - 1)) return false;
    } else if (value.IsDictionary()) {
        for (auto [key, each] : value.AsDictionary())
            if (!IsWithin(each, levels - 1)) return false;
    }
    return true;
}
}

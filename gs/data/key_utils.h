#pragma once
#include "gs/data/value.h"

namespace gs::data {

struct KeyUtils {
    // Walks the keys of two dictionaries side by side and calls visit(key, value, other): first each key of `from` with
    // both values, then the keys that only `to` has. A missing value is a null pointer.
    template <class Visit> static void ForEach(const Dictionary& from, const Dictionary& to, Visit&& visit) {
        // Both mostly hold the same keys in the same order, so the next key is tried before any search.
        auto same = to.begin();
        std::size_t common = 0;
        for (auto [key, value] : from) {
            const Value* other = nullptr;
            if (same != to.end() && (*same).key == key) {
                other = &(*same).value;
                ++same;
            } else {
                other = to.Find(key);
            }
            if (other) ++common;
            visit(key, &value, other);
        }
        if (common == to.Count()) return;
        for (auto [key, value] : to)
            if (!from.Has(key)) visit(key, static_cast<const Value*>(nullptr), &value);
    }
};
}

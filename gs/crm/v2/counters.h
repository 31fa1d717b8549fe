#pragma once
#include "gs/data/convert.h"
#include <algorithm>

// Counters by ids from outside, which are keys and never paths.

namespace gs::crm {

// Also reads times in milliseconds. None and what is no number count as 0, and no sum of these numbers overflows.
inline std::int64_t CountIn(const data::Dictionary& counts, std::string_view id) {
    const data::Value* count = counts.Find(id);
    return count ? std::clamp<std::int64_t>(data::TryConvert<std::int64_t>(*count).value_or(0), 0, 1LL << 53) : 0;
}

inline void CountOne(const data::Dictionary& counts, std::string_view id) { counts.Set(id, CountIn(counts, id) + 1); }

// The dictionary under an id. None if there is none.
inline data::Dictionary TreeIn(const data::Dictionary& tree, std::string_view id) {
    const data::Value* inner = tree ? tree.Find(id) : nullptr;
    return inner ? inner->AsDictionary() : nullptr;
}
}

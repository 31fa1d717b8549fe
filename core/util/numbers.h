#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

namespace CGUtil {

// What the player owns and scores is counted in 32 bits: a sum beyond the largest number stops there.
constexpr int Sum(std::int64_t a, std::int64_t b) {
    return int(std::clamp<std::int64_t>(a + b, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
}

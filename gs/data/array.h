#pragma once
#include <array>
#include <cstddef>
#include <vector>

namespace gs::data {

// Elements in several dimensions, such as the cells of a board:
//     Array<int, 2> cells({9, 7});
//     cells.At({8, 6}) = 1;
template <class T, std::size_t Rank> struct Array {
    using Indices = std::array<std::size_t, Rank>;

    Array() = default;
    explicit Array(const Indices& lengths) : Lengths(lengths) {
        std::size_t count = 1;
        for (std::size_t length : lengths) count *= length;
        Elements.resize(count);
    }
    decltype(auto) At(const Indices& indices) {
        std::size_t at = 0;
        for (std::size_t i = 0; i < Rank; ++i) at = at * Lengths[i] + indices[i];
        return Elements[at];
    }

    Indices Lengths{};

    // In order, with the last index running fastest.
    std::vector<T> Elements;
};
}

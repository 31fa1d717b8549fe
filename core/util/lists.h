/*
 * Reads list elements by index, joins and compares lists, and fetches typed values from SDK
 * dictionaries. SafeGet and GetLast rely on CheckIndex and give a default value where there is no
 * element, whereas SwapIndex checks nothing and needs two valid indexes.
 */
#pragma once
#include "gs/data/value.h"
#include <algorithm>
#include <cstddef>
#include <string_view>
#include <utility>
#include <vector>

// Lists asked for places that they may not have.

namespace CGUtil {

template <class List> bool CheckIndex(const List& list, int index) {
    return index >= 0 && std::size_t(index) < std::size(list);
}
template <class List> typename List::value_type SafeGet(const List& list, int index) {
    if (!CheckIndex(list, index)) return {};
    return list[std::size_t(index)];
}
template <class List> typename List::value_type GetLast(const List& list) {
    // An empty list asks for index -1, which CheckIndex refuses.
    return SafeGet(list, int(list.size()) - 1);
}
template <class A, class B> bool ListsAreSameSize(const A& a, const B& b) { return std::size(a) == std::size(b); }
template <class List> void SwapIndex(List& list, int i, int j) {
    std::swap(list[std::size_t(i)], list[std::size_t(j)]);
}

template <class T> std::vector<T> ConcatListWithoutDuplicate(const std::vector<T>& a1, const std::vector<T>& a2) {
    std::vector<T> all;
    // Repeats within one list are dropped as well: {1, 1, 2} and {2, 3} give {1, 2, 3}.
    for (auto* list : {&a1, &a2})
        for (const T& element : *list)
            if (std::find(all.begin(), all.end(), element) == all.end()) all.push_back(element);
    return all;
}

// Only a value of exactly this type counts: a whole number of 64 bits is no int.
template <class T> bool TryGetValue(const gs::data::Dictionary& dictionary, std::string_view key, T& value) {
    auto* found = dictionary ? dictionary.Find(key) : nullptr;
    bool fits = found && found->Is<T>();
    // Overwritten on failure too, so a fallback stored in `value` beforehand is lost.
    value = fits ? found->As<T>() : T();
    return fits;
}
}

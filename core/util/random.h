#pragma once
#include "engine/base/random.h"
#include <cstddef>
#include <span>
#include <utility>
#include <vector>

// Picks and shuffles. They decide the game, so they draw from engine::Random.

namespace CGUtil {

template <class List> void ShuffleList(List& list) {
    for (std::size_t i = 0; i < std::size(list); i++)
        std::swap(list[i], list[std::size_t(engine::Random->Range(int(i), int(std::size(list))))]);
}

// The numbers from 0 to length - 1, shuffled.
std::vector<int> GetRandomizedIndexArray(int length);

// Gives a new value for an empty list.
template <class List> typename List::value_type PickRandom(const List& list) {
    if (list.empty()) return {};
    return list[std::size_t(engine::Random->Range(0, int(list.size())))];
}

// Picks different elements, as many as there are.
template <class List> std::vector<typename List::value_type> PickRandom(const List& list, int numPicks) {
    std::vector<typename List::value_type> picks;
    for (int index : GetRandomizedIndexArray(int(list.size())))
        if (int(picks.size()) < numPicks) picks.push_back(list[std::size_t(index)]);
    return picks;
}

inline int GetRandomSign() { return engine::Random->Share() < 0.5f ? -1 : 1; }

// An index, each as likely as its weight. Where no weight decides it is the last.
int ChooseFromWeight(std::span<const float> weights);
int ChooseFromWeight(std::span<const int> weights);
}

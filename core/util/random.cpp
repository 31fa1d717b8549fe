/*
 * Shuffles indices, and chooses one by weight by walking the running sum of the weights until it
 * passes a random threshold.
 */
#include "core/util/random.h"
#include <numeric>

namespace CGUtil {

std::vector<int> GetRandomizedIndexArray(int length) {
    std::vector<int> indices(std::size_t(std::max(length, 0)));
    std::iota(indices.begin(), indices.end(), 0);
    ShuffleList(indices);
    return indices;
}

int ChooseFromWeight(std::span<const float> weights) {
    float threshold = std::accumulate(weights.begin(), weights.end(), 0.f) * engine::Random->Share();
    float sum = 0;
    for (std::size_t i = 0; i < weights.size(); i++) {
        sum += weights[i];
        // Weights 1, 0, 3 with a share of 0.25 give the threshold 1. The comparison is strict, so
        // the 0 can't win and index 2 is chosen.
        if (sum > threshold) return int(i);
    }
    return std::max(int(weights.size()) - 1, 0);
}
int ChooseFromWeight(std::span<const int> weights) {
    return ChooseFromWeight(std::vector<float>(weights.begin(), weights.end()));
}
}

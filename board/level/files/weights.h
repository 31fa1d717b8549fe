#pragma once
#include "board/model/block_model.h"

// Weighted choices, as levels hold them: of colours and of pieces. What a board and its spawners share, they share by
// reference.

// How likely each colour is, in the order of the level file.
class ColorRatio {
public:
    using Entry = std::pair<BlockColors, float>;
    ColorRatio() = default;
    ColorRatio(std::initializer_list<Entry> weights) : _weights(weights) {}

    // None for a colour that it doesn't name.
    float* Find(BlockColors color) {
        for (auto& entry : _weights)
            if (entry.first == color) return &entry.second;
        return nullptr;
    }

    // Appends a colour that is missing.
    float& operator[](BlockColors color) {
        if (float* weight = Find(color)) return *weight;
        return _weights.emplace_back(color, 0.f).second;
    }

    // What is negative counts, too.
    bool HasWeight() const {
        return std::any_of(_weights.begin(), _weights.end(), [](auto& entry) { return entry.second != 0; });
    }
    auto begin() const { return _weights.begin(); }
    auto end() const { return _weights.end(); }
    bool operator==(const ColorRatio&) const = default;

private:
    std::vector<Entry> _weights;
};

// By the move, or the progress, from which on it holds. "0" is the start.
using ColorRatioTable = engine::OrderedMap<std::shared_ptr<ColorRatio>>;

// A piece and how likely, or how important, it is.
struct BlockValuePair {
    BlockPtr Block;
    float Value = 0;
    void ToJson(JsonWriter& writer) const;
    static BlockValuePair FromJson(const engine::Json& json);
};
using BlockTable = std::vector<BlockValuePair>;

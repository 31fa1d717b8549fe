#pragma once
#include "board/model/block_model.h"

// Weighted choices, as levels hold them: of colours and of pieces. What a board and its spawners share, they share by
// reference.

// weight by the name of the colour
using ColorRatio = engine::OrderedMap<float>;
// by the move, or the progress, from which on it holds. "0" is the start
using ColorRatioTable = engine::OrderedMap<std::shared_ptr<ColorRatio>>;

// A piece and how likely, or how important, it is.
struct BlockValuePair {
    BlockPtr Block;
    float Value = 0;
    void ToJson(JsonWriter& writer) const;
    static BlockValuePair FromJson(const engine::Json& json);
};
using BlockTable = std::vector<BlockValuePair>;
using BlockQueue = std::vector<BlockPtr>;

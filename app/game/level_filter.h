#pragma once
#include "board/level/level_definition.h"

// Reads little of a level, for those who want to know something about many.
struct LevelFilterUtils {
    // The goals, the suggested animals, whether the level is long or without an end, and how long its paths are. The
    // board stays empty. Only a level in the old form is read whole. Throws for what is no JSON.
    static std::shared_ptr<LevelDefinition> FromJsonLite(std::string_view json, bool compressed);
    static std::shared_ptr<BoardModel> FromJsonDataLite(const engine::Json& board);
};

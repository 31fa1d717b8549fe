#pragma once
#include "core/constants/piece_kinds.h"

class JsonWriter;
namespace engine {
class Fields;
struct Json;
}

// What the player has to do in a level.
struct Goal {
    ENGINE_INNER_ENUM(GoalTypes, Break, Collect)
    static constexpr int MAX_GOALS = 4;

    GoalTypes GoalType = GoalTypes::Break;

    // NONE means any colour.
    BlockColors Color = BlockColors::BLUE;
    BlockTypes BlockType = BlockTypes::MATCH;

    // How many it takes.
    int Value = 0;

    // It isn't stored.
    int Id = 0;

    bool Equals(const Goal& other) const {
        return GoalType == other.GoalType && Color == other.Color && BlockType == other.BlockType &&
               Value == other.Value;
    }
    static BlockColors intToColor(int n) { return n >= 0 && n < BlockColorCount ? BlockColors(n) : BlockColors::NONE; }
    void Describe(engine::Fields& fields);
    void ToJson(JsonWriter& writer) const;
    static Goal FromJsonData(const engine::Json& json);
};

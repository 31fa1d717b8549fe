/*
 * Builds a level from a few parts of its JSON and leaves the rest at its defaults, which spares
 * the work of reading a whole board. FromJsonLite reads the level's own keys and hands the board's
 * part to FromJsonDataLite, which gives the paths their lengths.
 */
#include "app/game/level_filter.h"
#include "board/level/files/json_values.h"
#include "board/level/files/level_json.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"

using engine::Json;

std::shared_ptr<LevelDefinition> LevelFilterUtils::FromJsonLite(std::string_view text, bool compressed) {
    if (!compressed) return LevelDefinition::FromJson(text, false);
    auto json = Json::Parse(text, "a level");
    auto level = std::make_shared<LevelDefinition>();
    if (auto* board = level::Object(json).Find(LevelDefinition::BOARD_MODEL_KEY))
        level->BoardModel = FromJsonDataLite(*board);
    if (auto* goals = json.Find("Goals"))
        for (auto& goal : level::List(*goals)) level->Goals.push_back(Goal::FromJsonData(goal));
    // Only the key's presence counts, so an empty "FocalPoints" makes the level long too.
    level->IsLongLevel = json.Find("FocalPoints");
    Read(json, "InfinitePath", level->InfinitePath);
    if (auto* animals = json.Find("SuggestedAnimals")) {
        // Surplus animals in the file are dropped, and places that the file doesn't fill keep
        // their defaults.
        auto count = std::min(level::List(*animals).size(), level->SuggestedAnimals.size());
        for (std::size_t i = 0; i < count; i++) Read(animals->items[i], level->SuggestedAnimals[i]);
    }
    return level;
}

std::shared_ptr<BoardModel> LevelFilterUtils::FromJsonDataLite(const Json& json) {
    auto board = std::make_shared<BoardModel>();
    // Only their length counts, so each cell is the first one.
    auto lengthOf = [&](const char* key) {
        auto* cells = level::Object(json).Find(key);
        // A missing path has length 0.
        return cells ? level::List(*cells).size() : 0;
    };
    board->Walkers.CompanionPath.resize(lengthOf("CompanionPath"));
    board->Walkers.RivalPath.resize(lengthOf("RivalPath"));
    return board;
}

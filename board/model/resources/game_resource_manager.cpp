/*
 * Reads prototypes from data and answers requests for pieces with copies of them. Load makes the
 * one instance, whose constructor passes each entry of the files to ReadPrototype and keeps the
 * result by name. A request by type is turned into a general name and then goes the same way as a
 * request by name.
 */
#include "board/model/resources/game_resource_manager.h"
#include "board/model/blocks/layered_blocks.h"
#include "core/log.h"
#include "engine/base/record.h"
#include "engine/scene/resources.h"
#include <unordered_map>

namespace {
constinit engine::Global<std::unique_ptr<GameResourceManager>> manager;

// With is_transparent and std::equal_to<>, find takes a string_view without making a std::string
// for the lookup.
struct NameHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
};
}

struct GameResourceManager::Prototypes {
    std::unordered_map<std::string, BlockPtr, NameHash, std::equal_to<>> byName;
};

GameResourceManager* GameResourceManager::instance() { return manager->get(); }
GameResourceManager& GameResourceManager::Load() {
    // The constructor is private, so make_unique can't be used. It runs before reset stores the
    // pointer, so instance() still answers none while the prototypes are being read.
    if (!*manager) manager->reset(new GameResourceManager());
    return **manager;
}

// Files in content/Blocks hold prototypes by their names: {"rocks": {"class": "RockModel", "Type": "ROCK", "TileLayer": 6, "Breaks": 1}}.
GameResourceManager::GameResourceManager() : _prototypes(std::make_shared<Prototypes>()) {
    for (auto& path : engine::Resources->Paths("Blocks")) {
        auto text = engine::Resources->Load<engine::Text>(path.substr(0, path.rfind('.')));
        if (!text) continue;
        auto file = engine::Json::Parse(text->Content, path);
        // A failed prototype is stored as null under its name, and emplace keeps the first entry
        // when a name comes twice.
        for (std::size_t i = 0; i < file.keys.size(); i++) _prototypes->byName.emplace(file.keys[i], ReadPrototype(file.items[i], path));
    }
}

BlockPtr GameResourceManager::ReadPrototype(const engine::Json& json, std::string_view file) {
    auto* className = json.Find("class");
    auto* type = className ? engine::Type::Find(className->text) : nullptr;
    BlockPtr block(type ? type->MakeAs<BlockModel>() : nullptr);
    if (!block) {
        Log::Error("GameResourceManager", "{0}:{1}: there is no such class of blocks", std::string(file), json.line);
        return nullptr;
    }
    // An unknown setting is only logged, and the rest still apply. The class key isn't a setting,
    // so it passes without a message.
    for (std::size_t i = 0; i < json.keys.size(); i++) {
        auto* field = type->FindField(json.keys[i]);
        if (field)
            engine::ReadValue(field->In(block.get()), *field->kind, json.items[i], file);
        else if (json.keys[i] != "class")
            Log::Error("GameResourceManager", "{0}:{1}: {2} has no setting {3}", std::string(file), json.items[i].line, className->text, json.keys[i]);
    }
    return block;
}

BlockPtr GameResourceManager::GetBlockModel(std::string_view name) {
    auto found = _prototypes->byName.find(name);
    // The null test sends a name whose prototype failed on to FromStringName, just like a name
    // that has none.
    if (found != _prototypes->byName.end() && found->second) return found->second->Copy();
    return LayeredBlockModel::FromStringName(name);
}

BlockPtr GameResourceManager::GetBlockModel(BlockTypes type) {
    using enum BlockTypes;
    constexpr std::pair<BlockTypes, const char*> general[] = {{MATCH, "any"},
                                                              {ROW_BREAKER, "any_row_breaker"},
                                                              {COLUMN_BREAKER, "any_column_breaker"},
                                                              {X_BREAKER, "any_x_breaker"},
                                                              {BOMB_BREAKER, "any_bomb_breaker"},
                                                              {RAINBOW, "rainbow"},
                                                              {ROCKET, "any_rocket"},
                                                              {SHOE, "any_shoe"},
                                                              {MYSTERY_BOX, "any_mystery_box"}};
    // A type outside the table, or one whose name gives no piece, ends at the error below.
    for (auto& [kind, name] : general)
        if (kind == type)
            if (auto block = GetBlockModel(name)) return block;
    Log::Error(this, "GetBlockModel by type - could not find BlockModel for type");
    return nullptr;
}

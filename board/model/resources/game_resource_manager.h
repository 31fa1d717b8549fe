#pragma once
#include "board/model/blocks/block_model.h"

// The catalogue of what stands on boards. A prototype is data: content/Blocks names the class and the settings of each. Every piece that levels, spawners and
// rules make by name is a copy of one. It needs no scene.
class GameResourceManager : public engine::Owner {
public:
    static GameResourceManager* instance(); // none: no prototypes are loaded
    static GameResourceManager& Load();     // the one instance, made when there is none

    BlockPtr GetBlockModel(std::string_view name); // a fresh copy; none for an unknown name. "rocks_3" has three hits
    BlockPtr GetBlockModel(BlockTypes type);       // the general piece of that type

private:
    GameResourceManager();
    static BlockPtr ReadPrototype(const engine::Json& json, std::string_view file);
    struct Prototypes;
    std::shared_ptr<Prototypes> _prototypes;
};

inline BlockPtr NewBlock(std::string_view name) { // none, too, where no prototypes are
    auto* manager = GameResourceManager::instance();
    return manager ? manager->GetBlockModel(name) : nullptr;
}

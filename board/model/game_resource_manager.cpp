/*
 * Holds the prototypes of blocks and the templates of their views, and makes copies of both by
 * name. OnCreated claims the single instance, reads the prototypes and turns the lists of the
 * template into tables; OnStart then adds the pool, before which nothing can be spawned. A block
 * name is sought among the prototypes first and then read as a layered name. A view is sought by
 * the name of the block, then by the short name of a layered one, then among the other game
 * objects.
 */
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "core/log/log.h"
#include "engine/animation/controller.h"
#include "engine/base/record.h"
#include "engine/render/material.h"
#include "engine/render/picture.h"
#include <set>

static const engine::Register<GameResourceManager> registered("GameResourceManager");

namespace {
constinit engine::Global<Ref<GameResourceManager>> manager;

// Blocks without a view that the log has named.
constinit engine::Global<std::set<std::string>> invisible;
}

GameResourceManager* GameResourceManager::instance() {
    // A manager that is doomed counts as none, so a new one can take its place while the old one
    // still exists.
    auto* found = manager->Get();
    return found && !found->Doomed() ? found : nullptr;
}
GameResourceManager& GameResourceManager::Load() {
    auto* found = instance();
    return found ? *found : *SceneObject::Make("GameResourceManager")->Add<GameResourceManager>();
}

void GameResourceManager::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(BlockList, GameObjectList, SpriteList, AnimationList, SpriteMaterial, SpriteMaterialSpecular,
                  SpriteMaterialZTest, SpriteMaterialGoo, TileMaterial, PropWorldMaterialEgg, SilhouetteMaterial,
                  UIGreyedOutMaterial, TextMaterial, ComingSoonPrefab, ParkClouds, SpeechBubblePrefab,
                  AnimalIconCameraPrefab, SwapCurve, PowerupCreationScaleCurve, PowerupCreationMoveCurve,
                  DoubleRainbowWarpExplosionCurve);
}

void GameResourceManager::OnCreated() {
    ResetMaterials();
    // This must be asked before the global is set. A second manager switches itself off and reads
    // nothing, so the first one stays in charge with its tables untouched.
    if (instance()) {
        Log::Error(this, "Multiple GameResourceManager's loaded.");
        return Object().SetActive(false);
    }
    *manager = this;
    ReadPrototypes();
    // Moves a list into its table. The exchange leaves the list empty, null entries are skipped,
    // and try_emplace keeps the entry that came first when two share a name.
    auto index = [](auto& list, auto& table, auto name) {
        for (auto& entry : std::exchange(list, {}))
            if (entry) table.try_emplace(std::string(name(*entry)), entry);
    };
    index(BlockList, _blockTable, [](auto& from) { return from.Name(); });
    index(GameObjectList, _gameObjectTable, [](auto& from) { return from.Name(); });
    index(SpriteList, _spriteTable, [](auto& picture) { return picture.FileName(); });
}

// Filling the optional is what makes IsReady answer true.
void GameResourceManager::OnStart() { GamePiecePool.emplace(0, 25); }

void GameResourceManager::ResetMaterials() {
    if (SpriteMaterialZTest) SpriteMaterialZTest->SetFloat("_Type", 0);
}

// ---------------------------------------------------------------------- Prototypes

namespace {
BlockPtr ReadPrototype(const engine::Json& json, std::string_view file) {
    auto* className = json.Find("class");
    auto* type = className ? engine::Type::Find(className->text) : nullptr;
    BlockPtr block(type ? type->MakeAs<BlockModel>() : nullptr);
    // A missing "class" and an unknown one both end here, as neither gives a block.
    if (!block) {
        Log::Error("GameResourceManager", "{0}:{1}: there is no such class of blocks", std::string(file), json.line);
        return nullptr;
    }
    // Keys and items run in parallel, so one index serves both. A setting that the class lacks is
    // logged and passed over, and the block is kept with the rest of its settings.
    for (std::size_t i = 0; i < json.keys.size(); i++) {
        auto* field = type->FindField(json.keys[i]);
        if (field)
            engine::ReadValue(field->In(block.get()), *field->kind, json.items[i], file);
        else if (json.keys[i] != "class")
            Log::Error("GameResourceManager", "{0}:{1}: {2} has no setting {3}", std::string(file), json.items[i].line,
                       className->text, json.keys[i]);
    }
    return block;
}
}

// Files in content/Blocks hold prototypes by their names: {"rocks": {"class": "RockModel", "Type": "ROCK", "TileLayer":
// 6, "Breaks": 1}}.
void GameResourceManager::ReadPrototypes() {
    for (auto& path : engine::Resources->Paths("Blocks")) {
        // The resource is loaded by its path without the extension, while AddPrototypes gets the
        // full path for its messages.
        auto text = engine::Resources->Load<engine::Text>(path.substr(0, path.rfind('.')));
        if (text) AddPrototypes(text->Content, path);
    }
}
void GameResourceManager::AddPrototypes(std::string_view text, std::string_view file) {
    auto json = engine::Json::Parse(text, file);
    // An entry that fails to read stores nothing, so an earlier prototype of the same name stays.
    for (std::size_t i = 0; i < json.keys.size(); i++)
        if (auto block = ReadPrototype(json.items[i], file)) _prototypes[json.keys[i]] = block;
}

BlockPtr GameResourceManager::CopyPrototype(std::string_view name) const {
    auto found = _prototypes.find(name);
    // The prototype itself is never handed out here: a caller that changed it would change every
    // later piece of that name.
    return found == _prototypes.end() ? nullptr : found->second->Copy();
}

BlockPtr GameResourceManager::GetBlockModel(std::string_view name) {
    // The prototypes come first, so a name that is listed in the data wins over its reading as a
    // layered name.
    auto block = CopyPrototype(name);
    return block ? block : LayeredBlockModel::FromStringName(name);
}

BlockPtr GameResourceManager::GetBlockModel(BlockTypes type) {
    auto name = BlockModel::GeneralName(type);
    // A type without a general name and a name without a block both fall through to the same
    // error.
    if (auto block = name.empty() ? nullptr : GetBlockModel(name)) return block;
    Log::Error(this, "GetBlockModel by type - could not find BlockModel for type");
    return nullptr;
}

// ---------------------------------------------------------------------- Views

PrefabPoolManager::Prefab GameResourceManager::BlockTemplate(std::string_view name) const {
    return In(_blockTable, name);
}

PrefabPoolManager::Prefab GameResourceManager::GameObjectTemplate(std::string_view name) const {
    return In(_gameObjectTable, name);
}

Ref<SceneObject> GameResourceManager::SpawnGameObject(std::string_view name) {
    if (!GamePiecePool) return {};
    auto from = BlockTemplate(name);
    // The layered model is made just to learn its short name, and only when the full name has no
    // template. This lets all layer counts of a block share one view.
    if (auto layered = from ? nullptr : LayeredBlockModel::FromStringName(name))
        from = BlockTemplate(layered->ShortName());
    // Game objects come last, so a block template hides a game object of the same name.
    auto made = GamePiecePool->Spawn(from ? from : In(_gameObjectTable, name));
    if (made) made->Send("PoolSpawnInit");
    return made;
}
Ref<SceneObject> GameResourceManager::SpawnGameObjectWithModel(const BlockModel& block) {
    auto name = ViewName(block);
    auto made = SpawnGameObject(name);
    // The insert succeeds once for each name, so a missing view is logged once and not at every
    // spawn. Without the test of the pool, spawns that come too early would be blamed on the
    // template and use up that one warning.
    if (!made && GamePiecePool && invisible->insert(name).second)
        Log::Warning(this, "{0} is invisible: content/Board/GameResources.template lists no view of that name", name);
    return made;
}
std::string GameResourceManager::ViewName(const BlockModel& block) {
    // The cast is unchecked and rests on IsLayered being true for LayeredBlockModel and its
    // subclasses only.
    return block.IsLayered() ? static_cast<const LayeredBlockModel&>(block).ShortName() : block.ToString();
}
Ref<SceneObject> GameResourceManager::InstantiateGameObject(std::string_view name) const {
    return engine::Instantiate(In(_gameObjectTable, name));
}

void GameResourceManager::ResetSpawnPool() {
    // The pool is emptied but not removed, so IsReady stays true and spawning can go on.
    if (GamePiecePool) GamePiecePool->Clear();
}

std::shared_ptr<engine::Picture> GameResourceManager::LoadSprite(std::string_view name) const {
    return In(_spriteTable, name);
}

std::shared_ptr<engine::Controller> GameResourceManager::GetAnimation(std::string_view name) const {
    // Animations have no table, so the list is kept and walked at each call. Null entries are
    // skipped and the first match wins.
    auto found = std::find_if(AnimationList.begin(), AnimationList.end(),
                              [&](auto& entry) { return entry && entry->FileName() == name; });
    return name.empty() || found == AnimationList.end() ? nullptr : *found;
}

Ref<SceneObject> GameResourceManager::PlaceAnimalIconCamera() {
    auto made = engine::Instantiate(AnimalIconCameraPrefab, Ref<SceneObject>(Object()));
    if (!made) return {};
    // The cameras stand 100 apart: the first at 100, the next at 200, up to 3100 for the 31st. The
    // count then returns to 0 and the next one is at 100 again. A failed instantiation uses up no
    // place.
    made->SetLocalPosition({0, 100 * float(++_camCount), 0});
    // The first ones are long gone.
    if (_camCount > 30) _camCount = 0;
    return made;
}

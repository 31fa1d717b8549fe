#pragma once
#include "board/model/block_model.h"
#include "core/engine.h"
#include "core/pools/prefab_pool.h"
#include "engine/scene/template.h"
#include <optional>

class AnimalIconCamera;
class BlockView;
namespace engine {
class Controller;
class Material;
class Picture;
}

// The catalogue of what stands on boards, and of how it looks: one for the board in play.
//     if (auto rock = NewBlock("rocks_3")) tile->AddBlock(rock);
//     auto view = GameResourceManager::instance()->SpawnGameObjectWithModel(*rock);
// A prototype is data: content/Blocks names the class and the settings of each. Every piece that levels, spawners and
// rules make by name is a copy of one. The template of a view bears the name of its block. A manager made by Load has
// prototypes and no views, which is all that the rules need.
class GameResourceManager : public Component {
public:
    // There is none where no prototypes are loaded.
    static GameResourceManager* instance();

    // Answers the one instance, and makes it when there is none.
    static GameResourceManager& Load();

    // Answers a fresh copy, or none for an unknown name. "rocks_3" has three hits.
    BlockPtr GetBlockModel(std::string_view name);

    // Answers the general piece of that type.
    BlockPtr GetBlockModel(BlockTypes type);

    // Knows prototypes by their own names only: "rocks".
    BlockPtr CopyPrototype(std::string_view name) const;

    // Takes prototypes from such a file. Those that are there already are replaced.
    void AddPrototypes(std::string_view text, std::string_view file);

    // These make views and other objects by name, or none for an unknown one. Pooled ones go back through
    // GamePiecePool.

    // Whether views can be made, which is so from the first frame on.
    bool IsReady() const { return GamePiecePool.has_value(); }
    std::optional<PrefabPoolManager> GamePiecePool;
    Ref<SceneObject> SpawnGameObject(std::string_view name);
    Ref<SceneObject> SpawnGameObjectWithModel(const BlockModel& block);

    // The name of the template that shows the block.
    static std::string ViewName(const BlockModel& block);

    // The object isn't pooled.
    Ref<SceneObject> InstantiateGameObject(std::string_view name) const;
    template <class View = BlockView> Ref<View> InstantiateBlock(std::string_view name) const {
        auto made = engine::Instantiate(BlockTemplate(name));
        return made ? made->template Find<View>() : nullptr;
    }
    PrefabPoolManager::Prefab BlockTemplate(std::string_view name) const;

    // Of what stands on boards and is no block.
    PrefabPoolManager::Prefab GameObjectTemplate(std::string_view name) const;

    // Destroys all pooled views.
    void ResetSpawnPool();

    template <class View = BlockView>
    std::shared_ptr<engine::Picture> GetSpriteWithBlockName(std::string_view name) const {
        auto from = BlockTemplate(name);
        auto view = from ? from->Root().template Find<View>() : nullptr;
        return view && !view->SpritesFromAtlas.empty() ? view->SpritesFromAtlas.front() : nullptr;
    }
    std::shared_ptr<engine::Picture> LoadSprite(std::string_view name) const;
    std::shared_ptr<engine::Controller> GetAnimation(std::string_view name) const;

    // A camera that photographs one animal, apart from all others. Its object belongs to the caller.
    template <class Camera = AnimalIconCamera> Ref<Camera> CreateAnimalIconCamera() {
        auto made = PlaceAnimalIconCamera();
        return made ? made->template Find<Camera>() : nullptr;
    }

    // What its template names. Of equal names the first counts.
    using Prefab = PrefabPoolManager::Prefab;
    using Material = std::shared_ptr<engine::Material>;

    // Both are empty once they are indexed, and so is the next.
    std::vector<Prefab> BlockList, GameObjectList;
    std::vector<std::shared_ptr<engine::Picture>> SpriteList;
    std::vector<std::shared_ptr<engine::Controller>> AnimationList;
    Material SpriteMaterial, SpriteMaterialSpecular, SpriteMaterialZTest, SpriteMaterialGoo, TileMaterial,
        PropWorldMaterialEgg, SilhouetteMaterial, UIGreyedOutMaterial, TextMaterial;
    Prefab ComingSoonPrefab, ParkClouds, SpeechBubblePrefab, AnimalIconCameraPrefab;
    engine::Curve SwapCurve, PowerupCreationScaleCurve, PowerupCreationMoveCurve, DoubleRainbowWarpExplosionCurve;
    void ResetMaterials();

    void Describe(engine::Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;

private:
    struct NameHash {
        using is_transparent = void;
        std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
    };
    template <class T> using Table = std::unordered_map<std::string, std::shared_ptr<T>, NameHash, std::equal_to<>>;
    template <class T> static std::shared_ptr<T> In(const Table<T>& table, std::string_view name) {
        auto found = table.find(name);
        return found == table.end() ? nullptr : found->second;
    }
    void ReadPrototypes();
    Ref<SceneObject> PlaceAnimalIconCamera();
    Table<BlockModel> _prototypes;
    Table<engine::Template> _blockTable, _gameObjectTable;
    Table<engine::Picture> _spriteTable;
    int _camCount = 0;
};

// Answers none, too, where no prototypes are loaded.
inline BlockPtr NewBlock(std::string_view name) {
    auto* manager = GameResourceManager::instance();
    return manager ? manager->GetBlockModel(name) : nullptr;
}

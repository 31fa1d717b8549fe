/*
 * Puts copies of templates into the scene and remembers which hold on a template belongs to which
 * copy. All ways to spawn lead to Request, which lists an entry, asks the asset manager and has
 * MakeCopy fill the entry when the answer comes. Despawn destroys the copy and lets go of the
 * template together; UnRef only strikes the entry and leaves both to the caller. The derived
 * loaders differ in OnLoaded, which mainly chooses the layer.
 */
#include "services/assets/asset_loader.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/constants/layers.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "engine/scene/frame.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"

static const Register<AssetLoader> registered("AssetLoader");
static const Register<BoardAnimalLoader> boardAnimals("BoardAnimalLoader");
static const Register<FTUEAnimalLoader> tutorialAnimals("FTUEAnimalLoader");
static const Register<WorldAnimalLoader> worldAnimals("WorldAnimalLoader");
static const Register<SafariLoader> safari("SafariLoader");

void AssetLoader::Describe(Fields& fields) {
    ENGINE_FIELDS(LoadOnAwake, LoadList, TempObject, NormalizeScale);
    fields("OnSpawned", &AssetLoader::OnSpawned);
    fields("OnDespawned", &AssetLoader::OnDespawned);
}

void AssetLoader::OnSpawned() {
    // The flag is set even when LoadOnAwake is off. The list is spawned once until OnDespawned
    // clears the flag, so an object that is used again spawns it anew.
    if (std::exchange(_hasSpawnedList, true) || !LoadOnAwake) return;
    // Goes over a copy, since an answer can come inside Spawn and change LoadList.
    for (auto& name : std::vector(LoadList)) Spawn(name);
}
void AssetLoader::OnDespawned() {
    _hasSpawnedList = false;
    // At the end of the game everything goes by itself.
    if (!engine::ShuttingDown()) DespawnAll();
}

std::uint32_t AssetLoader::Spawn(std::string_view name, SpawnCB callback) {
    return Request(name, Pose::AsWritten, std::move(callback));
}
std::uint32_t AssetLoader::Spawn2(std::string_view name, SpawnCBNamed callback) {
    // The name is copied because the view may no longer be valid when the answer comes in a later
    // frame.
    auto tell = [callback = std::move(callback), asked = std::string(name)](const Copy& copy) {
        if (callback) callback(copy, asked);
    };
    return Request(name, Pose::AsWritten, tell);
}
std::uint32_t AssetLoader::SpawnAnimal(std::string_view name, SpawnAnimalCB callback) {
    auto tell = [callback = std::move(callback)](const Copy& copy) {
        // The animal is null both when there is no copy and when the copy has no AnimalBase.
        if (callback) callback(copy ? copy->Find<AnimalBase>() : nullptr);
    };
    return Request(name, Pose::Zero, tell);
}

std::uint32_t AssetLoader::Request(std::string_view name, Pose pose, SpawnCB callback) {
    // Without a name nothing is asked, and the callback isn't called.
    if (name.empty()) return 0;
    // Shared by the list and the answer, so the entry outlives being struck from the list by its
    // own callback.
    auto asset = std::make_shared<LoadedAsset>();
    asset->assetName = name;
    // It is listed before the answer comes, so that the callback can despawn its copy at once.
    _loadedAssets.push_back(asset);
    auto complete = [this, asset, pose, callback = std::move(callback)](auto& from, std::uint32_t id, auto&) {
        // Load can answer before it returns, and the callback may want to despawn at once, so the
        // id is taken from the answer. For a later answer the line after Load sets it, which lets
        // Despawn cancel a load by its id.
        asset->UID = id;
        auto copy = MakeCopy(*asset, from, pose);
        if (callback) callback(copy);
    };
    auto id = ServiceManager::AssetManager().Load(name, this, std::move(complete));
    if (!asset->UID) asset->UID = id;
    return id;
}

// Returns an empty copy when there is no template or it can't be instantiated. The callback is
// called even then and has to check.
AssetLoader::Copy AssetLoader::MakeCopy(LoadedAsset& asset, const std::shared_ptr<Template>& from, Pose pose) {
    if (!from) {
        Log::Warning(this, "Failed to load asset: " + asset.assetName);
        return {};
    }
    auto copy = engine::Instantiate(from, &Object());
    if (!copy) {
        Log::Warning(this, "Failed to instantiate asset: " + asset.assetName);
        return {};
    }
    if (pose == Pose::Zero) {
        copy->SetLocalPosition({});
        copy->SetLocalAngles({});
    }
    // Comes before OnLoaded, so a derived loader has the last word on the scale.
    if (NormalizeScale) copy->SetLocalScale(1);
    if (TempObject) TempObject->SetActive(false);
    // Noted before OnLoaded and the callback, because Despawn and UnRef find the entry by this
    // object.
    asset.assetObj = copy;
    OnLoaded(copy);
    return copy;
}

AssetLoader::Asset AssetLoader::Take(const Copy& copy) {
    // An empty copy matches nothing. Otherwise it would hit an entry that is still loading, whose
    // assetObj is empty as well.
    auto found = std::ranges::find_if(_loadedAssets, [&](auto& asset) { return copy && asset->assetObj == copy; });
    if (found == _loadedAssets.end()) return {};
    auto asset = *found;
    _loadedAssets.erase(found);
    return asset;
}
void AssetLoader::Release(LoadedAsset& asset) {
    engine::Destroy(asset.assetObj);
    // Unload both cancels and unrefs, so it fits an entry that is still loading as well as one
    // that has its copy.
    if (!engine::ShuttingDown()) ServiceManager::AssetManager().Unload(asset.UID);
}

void AssetLoader::Despawn(Copy copy) {
    if (CGUtil::IsNullOrDestroyed(copy))
        return Log::Error("AssetLoader", "AssetLoader: attempt to despawn null object.");
    // A copy this loader hasn't listed, such as one given away by UnRef, is left alone.
    if (auto asset = Take(copy)) Release(*asset);
}
void AssetLoader::Despawn(std::uint32_t id) {
    // The id 0 stands for no hold and matches no entry.
    auto found = std::ranges::find_if(_loadedAssets, [id](auto& asset) { return id && asset->UID == id; });
    if (found == _loadedAssets.end()) return;
    auto asset = *found;
    _loadedAssets.erase(found);
    Release(*asset);
}
void AssetLoader::DespawnAll() {
    // The list is emptied first, so a call that comes back here during Release finds nothing to
    // release twice.
    for (auto& asset : std::exchange(_loadedAssets, {})) Release(*asset);
}
// Gives the copy away: it stays in the scene, DespawnAll no longer touches it, and the caller must
// unload the returned id. 0 means the copy wasn't listed.
std::uint32_t AssetLoader::UnRef(Copy copy) {
    auto asset = Take(copy);
    return asset ? asset->UID : 0;
}

// An empty object is passed over in silence; one without a loader is warned of.
Ref<AssetLoader> AssetLoader::WarnWithout(const Copy& object) {
    if (!object) return {};
    auto loader = object->Find<AssetLoader>();
    if (!loader) Log::Warning("AssetLoader", "AssetLoader component not found in " + object->Name());
    return loader;
}
void AssetLoader::Despawn(const Copy& object, Copy copy) {
    if (auto loader = WarnWithout(object)) loader->Despawn(copy);
}
void AssetLoader::Despawn(const Copy& object, std::uint32_t id) {
    if (auto loader = WarnWithout(object)) loader->Despawn(id);
}
// Unlike the two above, this and the static UnRef accept an object without a loader and don't
// warn.
void AssetLoader::DespawnAll(const Copy& object) {
    if (auto loader = object ? object->Find<AssetLoader>() : nullptr) loader->DespawnAll();
}
std::uint32_t AssetLoader::UnRef(const Copy& object, Copy copy) {
    auto loader = object ? object->Find<AssetLoader>() : nullptr;
    return loader ? loader->UnRef(copy) : 0;
}

std::string AssetLoader::TemplateOf(std::string_view animal, bool useLowRes) {
    auto* data = AnimalConfig::Find(animal);
    // An unknown animal gets the lion's template. The result is empty if the lion isn't configured
    // either, which SkinOrLion then catches.
    if (!data) data = AnimalConfig::Find(AnimalConfig::LION);
    return data ? data->GetPrefabNameHiLo(useLowRes) : "";
}
std::string AssetLoader::TemplateOfCurrentAnimal(bool useLowRes) {
    return SkinOrLion(TemplateOf(PlayerState::GetCurrentAnimal(), useLowRes));
}
std::string AssetLoader::SkinOrLion(std::string_view skin) {
    return std::string(skin.empty() ? GameConst::DEFAULT_ANIMAL_PREFAB : skin);
}

void BoardAnimalLoader::OnLoaded(Copy copy) { CGUtil::SetLayerAll(copy, GameConst::UL_BOARD); }
void FTUEAnimalLoader::OnLoaded(Copy copy) {
    // Sets the scale whether or not NormalizeScale is on.
    copy->SetLocalScale(1);
    CGUtil::SetLayerAll(copy, GameConst::UL_FTUE_CHARACTER);
}
void WorldAnimalLoader::OnLoaded(Copy copy) { CGUtil::SetLayerAll(copy, GameConst::UL_WORLD_CHARACTER); }
void SafariLoader::OnLoaded(Copy copy) { CGUtil::SetLayerAll(copy, GameConst::UL_SAFARI); }

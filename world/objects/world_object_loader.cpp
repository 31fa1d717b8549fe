/*
 * Measures each frame how far the object is from the point the camera looks at, and loads or
 * unloads the whole SpawnList by that. Requests count up as they go out and down as they answer,
 * and the answer that brings the count to zero marks the thing as loaded. Copies made here and
 * those handed in through Attach both pass through Adopt and then OnLoad.
 */
#include "world/objects/world_object_loader.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/scene/frame.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"

static const Register<WorldObjectLoader> registered("WorldObjectLoader");

void WorldObjectLoader::Describe(Fields& fields) { ENGINE_FIELDS(SpawnList); }

void WorldObjectLoader::OnStart() {
    for (auto& name : SpawnList) name = CGUtil::AddPrefabExtension(name);
}

void WorldObjectLoader::OnDestroyed() {
    if (!engine::ShuttingDown()) UnloadObjects();
}

void WorldObjectLoader::CheckDistance() {
    float distance = engine::Distance(Object().Position(), CameraManager->GetZoomFloor());
    // Between 50 and 65 nothing changes: at 60 a loaded thing stays, and an absent one stays away.
    // The count keeps a second round of requests from going out while the first is under way.
    if (distance < LoadDistance && !_isLoaded && _loadCount == 0) LoadObjects();
    if (distance > UnloadDistance && _isLoaded) UnloadObjects();
}

void WorldObjectLoader::LoadObjects() {
    auto& assets = ServiceManager::AssetManager();
    for (auto& name : SpawnList) {
        if (!assets.HasBundleForAsset(name)) continue;
        // The answer may come inside the call.
        _loadCount++;
        _spawnedUID.push_back(
            assets.Load(name, this, [this](auto& asset, auto, auto& name) { OnLoaded(asset, name); }));
    }
}

void WorldObjectLoader::OnLoaded(const std::shared_ptr<Template>& asset, const std::string& name) {
    if (--_loadCount == 0) _isLoaded = true;
    auto copy = asset ? engine::Instantiate(asset) : nullptr;
    if (copy) Adopt(copy);
    OnLoad(copy, name);
}

void WorldObjectLoader::Attach(const Ref<SceneObject>& copy, const std::string& templateName, std::uint32_t UID) {
    _isLoaded = true;
    if (UID == 0) Log::Error(this, "Attached objects must have a UID");
    if (copy) {
        _spawnedUID.push_back(UID);
        Adopt(copy);
        copy->SetActive(true);
    }
    OnLoad(copy, templateName);
}

void WorldObjectLoader::Adopt(const Ref<SceneObject>& copy) {
    _spawnedObjects.push_back(copy);
    CGUtil::SetLayerAll(copy, GameConst::UL_WORLD);
    copy->SetParent(&Object(), Keep::WorldScale);
}

void WorldObjectLoader::UnloadObjects() {
    // Without ids there is nothing to give back, so the destruction of a loader that has already
    // unloaded doesn't send OnUnload again.
    if (_spawnedUID.empty()) return;
    OnUnload();
    for (auto id : std::exchange(_spawnedUID, {})) ServiceManager::AssetManager().Unload(id);
    for (auto& copy : std::exchange(_spawnedObjects, {})) engine::Destroy(copy);
    _isLoaded = false;
    _loadCount = 0;
}

/*
 * Draws a small stage with its own camera into a texture, and shows that texture on the RawImage
 * of this object. Enabling runs initScene: light and effects are made, the texture and camera are
 * set up, and displayScene puts the actors in place. Animals arrive through callbacks, and
 * SceneLoaded is raised once the lion stands. Disabling clears the stage but keeps the camera, so
 * the same object can be shown again.
 */
#include "animals/dialog_scene.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "core/constants/layers.h"
#include "core/constants/object_names.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"

static const Register<BaseDialogSceneController> registered("BaseDialogSceneController");

void BaseDialogSceneController::Describe(Fields& fields) {
    ENGINE_FIELDS(SceneCam, OrthoCamSize, CamPos, DialogType, BasicLightRigRef, BasicEffectsRef);
}

// ---------------------------------------------------------------------- The stage comes

void BaseDialogSceneController::initScene() {
    if (!Object().Find<engine::RawImage>() || !SceneCam) return;
    SceneCam->Object().SetActive(true);
    SceneCam->PointerMask = 0;
    if (BasicLightRigRef) {
        _lightRig = spawnLightRig(BasicLightRigRef);
        if (_lightRig) _lightRig->SetParent(&Object());
        // Angles are local, so they are set once the rig has its parent.
        if (_lightRig) _lightRig->SetLocalAngles({0, 240, 0});
    }
    if (BasicEffectsRef) _effects = Spawn(BasicEffectsRef);
    if (_effects) _effects->SetParent(&Object());
    initRenderTexture();
    scaleCamSize();
    SceneCam->Object().SetLocalPosition(CamPos);
    // Last, so that an overriding displayScene finds the light, the texture and the camera ready.
    displayScene();
}

// No other camera sees any of it, not even before it has its place.
Ref<SceneObject> BaseDialogSceneController::Spawn(const std::shared_ptr<Template>& from) {
    auto made = engine::Instantiate(from);
    CGUtil::SetLayerAll(made, GameConst::UL_DIALOG_SCENE);
    return made;
}
Ref<SceneObject> BaseDialogSceneController::spawnLightRig(const std::shared_ptr<Template>& from) {
    if (from) return Spawn(from);
    Log::Warning(this, "Dialog scene light rig prefab not attached!");
    return {};
}

void BaseDialogSceneController::initRenderTexture() {
    _rawImage = Object().Find<engine::RawImage>();
    auto rect = Object().Find<engine::UIRect>();
    // An empty rect ends the method below, which also keeps the division by size.x from dividing
    // by zero.
    Vector2 size = rect ? rect->Size() : Vector2();
    if (!SceneCam || !_rawImage || size.x <= 0 || size.y <= 0) return;
    int width = QualityConfig::Current().HalfRenderTextures ? 512 : 1024;
    FreeTexture();
    // The height follows the shape of the rect: 400 x 300 gives 1024 x 768, or 512 x 384 with
    // halved textures.
    _renderTexture = CGUtil::NewRenderTexture(width, int(size.y / size.x * float(width)), true);
    _rawImage->Source = _renderTexture;
    SceneCam->Target = _renderTexture;
}

void BaseDialogSceneController::scaleCamSize() {
    float size = DialogCameraSize(Object(), OrthoCamSize);
    // The flag is tested last, so it is set only when a size is really applied. Without a canvas
    // the size is 0, and a later showing tries again; after a success the camera keeps its size.
    if (SceneCam && size > 0 && !std::exchange(_camScaled, true)) SceneCam->Size = size;
}

Ref<SceneObject> StageRoot() { return CGUtil::FindOrCreateObject(GameConst::UO_GAMEROOT); }

float DialogCameraSize(const SceneObject& object, float orthoCamSize) {
    constexpr float designWidth = 1136;
    if (!object.FindAbove<engine::Canvas>()) return 0;
    // On a screen of 1920 x 1080 with orthoCamSize 5: 1136 / 0.5625 / 5, about 404. The casts keep
    // the ratio from being an integer division, which would give 0 here.
    return designWidth / (float(engine::Screen->Height()) / float(engine::Screen->Width())) / orthoCamSize;
}

// ---------------------------------------------------------------------- Who stands on it

void BaseDialogSceneController::displayScene() {
    if (DialogType == "playmore") return ShowLion(0, "GB_Point_High_Left_01");
    if (DialogType == "endofcontent") return ShowLion(-0.1f, "");
    Log::Error(this, "Unknown dialog type.");
}

void BaseDialogSceneController::ShowLion(float height, std::string animation) {
    // The x of -200 matches the default of CamPos, which brings the lion in front of the camera.
    // Whoever changes one has to change the other.
    PRSTransform place{{-200, height, 0}, engine::FromAngles({0, 180, 0}), {1, 1, 1}};
    loadMapAnimalsFromList({AnimalConfig::LION}, place, [this, animation = std::move(animation)](auto& animals) {
        // The lookup of AnimalBase needs no check, because the map variant has already dropped
        // animals without one. An empty name plays nothing, but SceneLoaded is raised all the
        // same.
        for (auto& animal : animals)
            if (!animation.empty()) animal->template Find<AnimalBase>()->PlayAnim(animation);
        SceneLoaded.Invoke();
    });
}

void BaseDialogSceneController::loadMapAnimalsFromList(const std::vector<std::string>& animalNames,
                                                       const PRSTransform& trans, SpawnCB cb) {
    // True demands an AnimalBase on each animal; the board variant passes false and takes models
    // without one.
    LoadAnimals(animalNames, trans, std::move(cb), true);
}
void BaseDialogSceneController::loadBoardAnimalsFromList(const std::vector<std::string>& animalNames,
                                                         const PRSTransform& trans, SpawnCB cb) {
    LoadAnimals(animalNames, trans, std::move(cb), false);
}

void BaseDialogSceneController::LoadAnimals(const std::vector<std::string>& names, const PRSTransform& trans,
                                            SpawnCB cb, bool isOnMap) {
    // Shared by the callbacks, because they may run after this method has returned. Animals are
    // listed in the order of their arrival, which need not be that of the names.
    auto found = std::make_shared<Objects>();
    for (auto& name : names) {
        auto* data = AnimalConfig::Find(name);
        auto model = data ? data->Get2DModelResName(false) : "";
        if (model.empty()) continue;
        // The count is that of all names, including those skipped above. With three names and one
        // failed load, the list stops at 2 and cb is not called; an empty list does not call it
        // either.
        auto arrived = [=, this, count = names.size()](Ref<SceneObject> animal) {
            if (!animal) return;
            CGUtil::SetLayerAll(animal, GameConst::UL_DIALOG_SCENE);
            if (isOnMap && !animal->Find<AnimalBase>()) return;
            animal->SetParent(&Object());
            animal->SetLocalPosition(trans.pos);
            animal->SetLocalRotation(trans.rot);
            animal->SetLocalScale(trans.scale);
            found->push_back(animal);
            if (found->size() == count && cb) cb(*found);
        };
        AssetLoader::Spawn<AssetLoader>(&Object(), model, arrived);
    }
}

void BaseDialogSceneController::playAnim(const Ref<SceneObject>& object, const std::string& animName,
                                         bool restartAnim) {
    auto animator = object ? object->FindBelow<engine::Animator>(Self::Include) : nullptr;
    if (!animator || animName.empty() || !animator->HasState(animName)) return;
    if (restartAnim)
        animator->Play(animName, 0, 0);
    else
        animator->Play(animName);
}

// ---------------------------------------------------------------------- And goes

void BaseDialogSceneController::FreeTexture() {
    // Camera and image let go of the texture before it is freed, so neither is left pointing at
    // it.
    if (SceneCam) SceneCam->Target = nullptr;
    if (_rawImage) _rawImage->Source = nullptr;
    CGUtil::FreeRenderTexture(_renderTexture);
}

void BaseDialogSceneController::OnDisabled() {
    engine::CancelTweens(&Object());
    // These two children belong to the template and are needed at the next showing. Everything
    // else under this object, such as light, effects and animals, is made anew by initScene.
    // Renaming either child would get it destroyed here.
    for (auto& child : Object().Children())
        if (child->Name() != "SceneCam" && child->Name() != "ShadowOffset") engine::Destroy(child);
    FreeTexture();
    if (SceneCam) SceneCam->Object().SetActive(false);
    // The animals were spawned with this object as their owner, so one call covers them.
    AssetLoader::DespawnAll(&Object());
}

void BaseDialogSceneController::OnDestroyed() {
    // OnDisabled only switches the camera off; here it goes for good.
    if (SceneCam) engine::Destroy(&SceneCam->Object());
    engine::Destroy(_lightRig);
    engine::Destroy(_effects);
}

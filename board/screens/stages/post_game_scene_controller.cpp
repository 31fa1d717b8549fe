/*
 * Sets up a camera, loads a stage and the current animal side by side, and plays the opening and
 * closing animations on them. InitScene starts both loads, and each raises its own flag on
 * arrival, which IsSceneLoaded combines. RevealScene comes after that, because it looks up the
 * locators by their names in the loaded stage before it plays the intro. AnimateExit uses the
 * animators found on the way.
 */
#include "board/screens/stages/post_game_scene_controller.h"
#include "animals/stage_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/screens/stages/wild_box.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"

static const Register<PostGameSceneController> registered("PostGameSceneController");

void PostGameSceneController::Describe(Fields& fields) {
    BaseDialogSceneController::Describe(fields);
    fields("InitScene", &PostGameSceneController::InitScene);
    fields("RevealScene", &PostGameSceneController::RevealScene);
    fields("AnimateExit", &PostGameSceneController::AnimateExit);
}

void PostGameSceneController::OnDestroyed() {
    if (_envData.ModelUID) AssetLoader::Despawn(StageRoot(), _envData.ModelUID);
    if (SceneCam) engine::CancelTweens(&SceneCam->Object());
}

void PostGameSceneController::InitScene() {
    if (!SceneCam) return;
    SceneCam->Clear = engine::CameraClear::Sky;
    SceneCam->PointerMask = 0;
    SceneCam->Depth = 1;
    SceneCam->FieldOfView = 32;
    SceneCam->Near = 1;
    scaleCamSize();
    _envData = {"PostgameScene", "Models", "PostgameScene.prefab"};
    LoadStage();
    LoadAnimal();
}

void PostGameSceneController::LoadStage() {
    // The stage may arrive after this controller is gone, so the callback tests a Ref to it and
    // carries its own copy of the name for the warning.
    auto arrived = [self = Ref<PostGameSceneController>(this), name = _envData.PrefabName](Ref<SceneObject> stage) {
        if (!stage || !self)
            return Log::Warning("EnvDialogSceneController", "Dialog Scene " + name + " failed to load.");
        self->_envData.Model = stage;
        CGUtil::SetLayerAll(stage, GameConst::UL_POSTGAME);
        stage->SetPosition({});
        self->EnvLoaded = true;
    };
    _envData.ModelUID = AssetLoader::Spawn<AssetLoader>(StageRoot(), _envData.PrefabName, arrived);
}

void PostGameSceneController::LoadAnimal() {
    AssetLoader::SpawnCurrentAnimal<AssetLoader>(&Object(), false, [this](Ref<SceneObject> animal) {
        // Without an animal AnimalLoaded isn't set, and IsSceneLoaded stays false.
        if (!animal) return;
        CGUtil::SetLayerAll(animal, GameConst::UL_POSTGAME);
        CGUtil::ResetTransformLocal(animal);
        PlayerAnimal = animal;
        if (auto figure = animal->Find<AnimalBase>()) {
            figure->Init(AnimalConfig::Find(PlayerState::GetCurrentAnimal()));
            if (auto root = figure->Root()) _animalAnims = root->Add<PostgameAnimalAnimations>();
        }
        // Set even when the object has no AnimalBase, so _animalAnims can be empty in a loaded
        // scene.
        AnimalLoaded = true;
    });
}

void PostGameSceneController::displayScene() {
    auto spot = engine::FindObject("AnimalLocator");
    // The local transform was reset on loading, so keeping the local values puts the animal
    // exactly on the locator.
    if (spot && PlayerAnimal) PlayerAnimal->SetParent(spot, Keep::LocalValues);
    auto view = engine::FindObject("camera_locator");
    if (!view) return;
    if (SceneCam) {
        SceneCam->Object().SetParent(view);
        CGUtil::ResetTransformLocal(&SceneCam->Object());
        SceneCam->Object().SetLocalAngles({0, 180, 0});
    }
    // The animator is looked for above the locator that now holds the camera. If there is no
    // locator it stays empty, and the intro and outro play without camera movement.
    _cameraAnimator = view->FindAbove<engine::Animator>();
}

void PostGameSceneController::RevealScene() {
    displayScene();
    AnimateIntro();
}
void PostGameSceneController::AnimateIntro() {
    if (_animalAnims) _animalAnims->PlayOpenBox();
    if (_cameraAnimator) _cameraAnimator->Play("OpenBox");
}
void PostGameSceneController::AnimateExit() {
    if (auto box = _envData.Model ? _envData.Model->FindBelow<WildBox>() : nullptr) box->StopEffects();
    if (_cameraAnimator) _cameraAnimator->Play("Outro");
    if (_animalAnims) _animalAnims->PlayOpenBoxEnd();
    SoundManager::RaiseMusic();
}

/*
 * Loads a stage with up to three animals on it, and lets them trade places, jump out or drop in.
 * The handler sits on the stage and owns its camera and the spots; the controller loads the stage
 * first and then the animals, since they need the spots and the stage as their parent.
 * AnimalLoadedEvent tells when the first group is complete, and again for an animal fetched later.
 * The swaps and outros work on the animals that have arrived by then.
 */
#include "board/screens/stages/pregame_scene_controller.h"
#include "animals/stage_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/material.h"
#include "services/assets/asset_loader.h"
#include "ui/camera_manager.h"
#include "ui/steps/transition_steps.h"

static const Register<PregameSceneHandler> handler("PregameSceneHandler");
static const Register<PregameSceneController> controller("PregameSceneController");

// ---------------------------------------------------------------------- The stage

void PregameSceneHandler::Describe(Fields& fields) {
    ENGINE_FIELDS(SceneCam, AnimalLocatorMain, AnimalLocatorS1, AnimalLocatorS2, OrthoCamSize);
}

void PregameSceneHandler::OnEnabled() {
    // Once, however often it is shown again.
    if (std::exchange(_camScaled, true)) return;
    // OnDestroyed shows the world again, but only if _camScaled is set, so a stage that was never
    // enabled leaves the world view as it is.
    CameraEffects->ShowWorld(false);
    if (!SceneCam) return;
    SceneCam->Clear = engine::CameraClear::Color;
    SceneCam->Background = {0, 0.74f, 1, 1};
    SceneCam->PointerMask = 0;
    SceneCam->Depth = 1;
    SceneCam->Near = 1;
    SceneCam->FieldOfView = 35;
    if (float size = DialogCameraSize(Object(), OrthoCamSize); size > 0) SceneCam->Size = size;
}

void PregameSceneHandler::OnDestroyed() {
    if (_camScaled) CameraEffects->ShowWorld(true);
    if (SceneCam) engine::Destroy(&SceneCam->Object());
}

// ---------------------------------------------------------------------- Loading

void PregameSceneController::Describe(Fields& fields) {
    ENGINE_FIELDS(SkyMaterial);
    fields("RevealScene", &PregameSceneController::RevealScene);
    fields("SwapAnimal", &PregameSceneController::SwapAnimal);
    fields("TriggerMainOutro", &PregameSceneController::TriggerMainOutro);
}

void PregameSceneController::InitScene(std::vector<std::string> animals, int loadCount) {
    _animalsToShow = std::move(animals);
    _targetLoadCount = loadCount;
    _envData = {"PregameSelectScene", "UI", "PregameSelectScene.prefab"};
    auto arrived = [self = Ref<PregameSceneController>(this)](Ref<SceneObject> stage) {
        if (self) self->OnStageLoaded(stage);
    };
    _envData.ModelUID = AssetLoader::Spawn<AssetLoader>(StageRoot(), _envData.PrefabName, arrived);
}

void PregameSceneController::OnStageLoaded(Ref<SceneObject> stage) {
    if (!stage)
        return Log::Warning("EnvDialogSceneController", "Dialog Scene " + _envData.PrefabName + " failed to load.");
    _envData.Model = stage;
    CGUtil::SetLayerAll(stage, GameConst::UL_WORLD_PREGAME);
    stage->SetPosition({});
    _sceneHandler = stage->Find<PregameSceneHandler>();
    if (!_sceneHandler) return;
    _animalLoadCount = 0;
    _animalObjects.clear();
    Ref<SceneObject> spots[] = {_sceneHandler->AnimalLocatorMain, _sceneHandler->AnimalLocatorS1,
                                _sceneHandler->AnimalLocatorS2};
    // The smallest of three limits: the spots, the names, and the target, which counts as at least
    // 1. Five names with a target of 2 load two animals, for the main spot and S1.
    std::size_t count = std::min({std::size(spots), _animalsToShow.size(), std::size_t(std::max(_targetLoadCount, 1))});
    for (std::size_t i = 0; i < count; i++) LoadAnimal(_animalsToShow[i], spots[i], false);
    if (SkyMaterial) engine::Sky->Look = SkyMaterial;
}

static void Place(const Ref<AnimalBase>& animal, const Ref<SceneObject>& spot) {
    if (!animal || !spot) return;
    auto& object = animal->Object();
    object.SetPosition(spot->Position());
    object.SetRotation(spot->Rotation());
    object.SetLocalScale(spot->LocalScale());
}

void PregameSceneController::LoadAnimal(const std::string& name, Ref<SceneObject> spot, bool comesLater) {
    if (name.empty()) return;
    AssetLoader::SpawnAnimal<AssetLoader>(&Object(), name, false, [=, this](Ref<AnimalBase> animal) {
        auto root = animal ? animal->Root() : nullptr;
        if (!root || !_envData.Model) return;
        root->Add<PregameAnimalAnimations>();
        animal->Init(AnimalConfig::Find(name));
        CGUtil::SetLayerAll(&animal->Object(), GameConst::UL_WORLD_PREGAME);
        animal->Object().SetParent(_envData.Model);
        // Comes after SetParent, because Place sets a local scale, which is relative to the
        // parent.
        Place(animal, spot);
        // The list is in order of arrival, not in that of _animalsToShow, so GetAnimal has to
        // search it by name.
        _animalObjects.push_back(animal);
        _animalLoadCount++;
        // The first group is announced once: with a target of 3, the first two arrivals are silent
        // and the third invokes the event. An animal that comes later is announced by itself.
        if (comesLater || _animalLoadCount == _targetLoadCount) AnimalLoadedEvent.Invoke();
    });
}

void PregameSceneController::OnDisabled() {
    engine::CancelTweens(&Object());
    if (auto camera = SceneCam()) {
        camera->Target = nullptr;
        camera->Object().SetActive(false);
    }
    // Takes away the animals, which were spawned for this object. The stage was spawned for
    // StageRoot and goes in OnDestroyed.
    AssetLoader::DespawnAll(&Object());
}
void PregameSceneController::OnDestroyed() {
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &PregameSceneController::OnAnimationEnded);
    if (_envData.ModelUID) AssetLoader::Despawn(StageRoot(), _envData.ModelUID);
}

// ---------------------------------------------------------------------- Who stands where

void PregameSceneController::RevealScene() { GameManager->PushState(std::make_shared<ActionTransitionOutro>()); }

// The index counts in _animalsToShow. The result is empty while that animal hasn't arrived.
Ref<AnimalBase> PregameSceneController::GetAnimal(std::size_t index) const {
    if (index >= _animalsToShow.size()) return {};
    for (auto& animal : _animalObjects)
        if (animal && animal->Data() && animal->Data()->Name == _animalsToShow[index]) return animal;
    return {};
}

// The main animal trades places with a neighbour: left takes index 2 and S2, otherwise index 1 and
// S1. _animalsToShow keeps its order, so index 0 still means the same animal afterwards.
void PregameSceneController::SwapAnimal(bool left) {
    if (!_sceneHandler) return;
    Place(GetAnimal(0), left ? _sceneHandler->AnimalLocatorS2 : _sceneHandler->AnimalLocatorS1);
    Place(GetAnimal(left ? 2 : 1), _sceneHandler->AnimalLocatorMain);
}

static constexpr auto exitAnimation = "INT_Pregame_Exit_01";

void PregameSceneController::TriggerMainOutro() {
    _previousMain = GetAnimal(0);
    auto root = _previousMain ? _previousMain->Root() : nullptr;
    auto moods = root ? root->Find<PregameAnimalAnimations>() : nullptr;
    if (!moods) return;
    // Registered before the jump begins, so that its end can't be missed.
    GlobalEvent->AnimalAnimationEndedEvent.Register(this, &PregameSceneController::OnAnimationEnded);
    moods->JumpOut();
}
void PregameSceneController::OnAnimationEnded(const std::string& animation) {
    // The event is global and passes a name, so the wait goes on until the exit animation is the
    // one that ended.
    if (animation != exitAnimation) return;
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &PregameSceneController::OnAnimationEnded);
    if (_previousMain) _previousMain->Object().SetPosition({});
}

// Returns true when the animal has to be loaded first, with AnimalLoadedEvent following once it
// stands on the stage. False means that one already here drops in, or that there is no stage yet.
bool PregameSceneController::SpawnNewAnimalMain(const std::string& name) {
    if (!_sceneHandler) return false;
    Ref<AnimalBase> known;
    for (auto& animal : _animalObjects)
        if (animal && animal->Data() && animal->Data()->Name == name) known = animal;
    auto root = known ? known->Root() : nullptr;
    if (!root) {
        LoadAnimal(name, _sceneHandler->AnimalLocatorMain, true);
        return true;
    }
    if (auto moods = root->Find<PregameAnimalAnimations>()) moods->DropIn();
    if (_sceneHandler->AnimalLocatorMain) known->Object().SetPosition(_sceneHandler->AnimalLocatorMain->Position());
    return false;
}

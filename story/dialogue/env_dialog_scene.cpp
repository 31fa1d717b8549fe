// How a stage is built: its land, then all that its layout names.
#include "story/env_dialog_scene.h"
#include "animals/animal_base.h"
#include "animals/animal_effects.h"
#include "app/config/animals/animal_config.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_animals.h"
#include "app/player/social_friend.h"
#include "board/view/creatures/river_animals.h"
#include "core/constants/dialog_scenes.h"
#include "core/constants/layers.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "core/util/objects.h"
#include "engine/animation/clip_player.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_service.h"
#include "story/dialogue/dialog_scene_names.h"
#include "ui/picture_updaters.h"

static const Register<EnvDialogSceneController> registered("EnvDialogSceneController");

void DialogSceneObj::Describe(Fields& fields) { ENGINE_FIELDS(name, trans); }
void DialogScene::Describe(Fields& fields) { ENGINE_FIELDS(name, objects); }
void DialogueData::Describe(Fields& fields) { ENGINE_FIELDS(PrefabName, FolderName, DialogScenes); }
void DialogueDataWrapper::Describe(Fields& fields) { ENGINE_FIELDS(Dialogues); }

void EnvDialogSceneController::Describe(Fields& fields) {
    BaseDialogSceneController::Describe(fields);
    ENGINE_FIELDS(LeavesL, LeavesR, TextureUpdater);
    // The index is the moment as DialogLevel::MomentOf counts it: 0 before the game, 1 won, 2
    // lost. A rig bound to another index would light the wrong scene.
    fields("frogPregameLightRig", frogLightRigs[0]);
    fields("frogWinLightRig", frogLightRigs[1]);
    fields("frogLoseLightRig", frogLightRigs[2]);
    fields("pandaPregameLightRig", pandaLightRigs[0]);
    fields("pandaWinLightRig", pandaLightRigs[1]);
    fields("pandaLoseLightRig", pandaLightRigs[2]);
    fields("parakeetPregameLightRig", parakeetLightRigs[0]);
    fields("parakeetWinLightRig", parakeetLightRigs[1]);
    fields("parakeetLoseLightRig", parakeetLightRigs[2]);
    fields("penguinPregameLightRig", penguinLightRigs[0]);
    fields("penguinWinLightRig", penguinLightRigs[1]);
    fields("penguinLoseLightRig", penguinLightRigs[2]);
    fields("pathPregameLightRig", pathLightRigs[0]);
    fields("pathWinLightRig", pathLightRigs[1]);
    fields("pathLoseLightRig", pathLightRigs[2]);
    fields("racePregameLightRig", raceLightRigs[0]);
    fields("raceWinLightRig", raceLightRigs[1]);
    fields("raceLoseLightRig", raceLightRigs[2]);
    fields("racePregameEffects", raceEffects[0]);
    fields("raceWinEffects", raceEffects[1]);
    fields("raceLoseEffects", raceEffects[2]);
    fields("pathPregameEffects", pathEffects[0]);
    fields("pathWinEffects", pathEffects[1]);
    fields("pathLoseEffects", pathEffects[2]);
    fields("InitScene", &EnvDialogSceneController::InitScene);
    fields("RevealScene", &EnvDialogSceneController::RevealScene);
    fields("PlayWinLeafAnimation", &EnvDialogSceneController::PlayWinLeafAnimation);
}

// ---------------------------------------------------------------------- The stage

void EnvDialogSceneController::InitScene(const std::string& levelType) {
    // Kept even if the stage cannot be built, since PlayWinLeafAnimation looks up its clips by it.
    _levelType = levelType;
    Clear();
    if (!SceneCam || !Object().Find<engine::RawImage>() || levelType.empty()) return;
    // The land may leave a part of the picture open.
    SceneCam->Clear = engine::CameraClear::Color;
    SceneCam->Background = {0, 0, 0, 0};
    SceneCam->PointerMask = 0;
    // It slept while the menu was hidden.
    SceneCam->Object().SetActive(true);
    // For a level DialogType must be set by now, as it chooses the moment. For a place this call
    // sets it.
    _sceneData = getSceneDataForLevelType(levelType);
    if (!_sceneData) return;
    _lightRig = _sceneData->LightRig;
    _effects = _sceneData->Effects;
    initRenderTexture();
    scaleCamSize();
    _envData = {GameConst::DIALOG_Parks, GameConst::DIALOG_Parks, _sceneData->EnvName};
    // The layout has to be there before the land is asked for, because the arrival of the land
    // puts everything in its place.
    _sceneObjData = getDialogScenes(_sceneData->LocatorsName);
    loadPark();
}

// A stage can be built anew before its menu closes.
void EnvDialogSceneController::Clear() {
    // PlaceCamera hangs the camera on the land, so it has to be taken off before the land goes, or
    // it would go with it.
    if (SceneCam) SceneCam->Object().SetParent(&Object());
    // Setting the id to 0 keeps OnDestroyed from giving back the same land a second time.
    if (_envData.ModelUID) AssetLoader::Despawn(StageRoot(), std::exchange(_envData.ModelUID, 0));
    AssetLoader::DespawnAll(&Object());
    engine::Destroy(_lightRig);
    engine::Destroy(_effects);
    _animObjects.clear();
    _sceneData.reset();
}

Ref<SceneObject> EnvDialogSceneController::spawnEffectsPF(const std::shared_ptr<Template>& from) {
    if (from) return Spawn(from);
    Log::Warning(this, "Dialog scene effects prefab not attached!");
    return {};
}

// Finds land, layout, light and effects for a level type, and spawns the last two on the way.
// Places are tried first, as they need no moment and overwrite DialogType with their own; all else
// is a level whose moment comes from DialogType. With "race" and "win" the moment is 1, so the
// second scene, rig and effects are taken. The result is empty if the level type or the moment is
// unknown, and InitScene then stops.
std::optional<EnvDialogSceneController::SceneData>
EnvDialogSceneController::getSceneDataForLevelType(const std::string& levelType) {
    if (auto* place = DialogPlace::Of(levelType)) {
        DialogType = place->dialogType;
        // Places have no rigs of their own: the marathon borrows the first one of "path", the
        // parks that of the parakeet.
        auto& rigs = DialogType == "marathon" ? pathLightRigs : parakeetLightRigs;
        return SceneData{place->env, place->locators, spawnLightRig(rigs[0]), {}};
    }
    auto* level = DialogLevel::Of(levelType);
    if (!level) {
        Log::Error(this, "Could not find scene for getSceneDataForLevelType: {0}", levelType);
        return {};
    }
    auto moment = DialogLevel::MomentOf(DialogType);
    if (!moment) return {};
    auto& [env, locators] = level->scenes[*moment];
    // Only a level that names effects asks for them, so the others cause no warning about a
    // missing template.
    auto effects = level->effects ? spawnEffectsPF((this->*level->effects)[*moment]) : nullptr;
    return SceneData{env, locators, spawnLightRig((this->*level->lightRigs)[*moment]), effects};
}

std::vector<DialogScene> EnvDialogSceneController::getDialogScenes(const std::string& layout) {
    std::vector<DialogScene> scenes;
    auto info = CGUtil::FromJson<DialogueDataWrapper>("DialogueInfo");
    // If several dialogues have the name of the layout, the last one counts. Without the file or a
    // match the list stays empty, and the land is shown with nobody on it.
    if (info)
        for (auto& dialogue : info->Dialogues)
            if (dialogue.PrefabName == layout) scenes = dialogue.DialogScenes;
    return scenes;
}

void EnvDialogSceneController::loadPark() {
    // A reference, so the ending added below is also kept in _envData.
    auto& name = _envData.PrefabName;
    if (name.empty()) return;
    if (!name.ends_with(".prefab")) name += ".prefab";
    // The land can arrive after the controller is gone. The Ref tells so, and the name is captured
    // as a copy for the same reason.
    auto arrived = [self = Ref<EnvDialogSceneController>(this), name](Ref<SceneObject> land) {
        if (!self) return;
        if (!land) return Log::Warning(self, "Dialog Scene Track {0} failed to load. Loading placeholder.", name);
        // The tint comes before the effects and the light rig join the land, so neither of them is
        // coloured by it.
        self->LightUp(land, GameConfig::instance().Environment->DialogSceneEnvAmbientColor);
        self->_envData.Model = land;
        land->SetPosition({});
        if (auto& effects = self->_sceneData->Effects) {
            effects->SetParent(land);
            effects->SetLocalPosition({});
        }
        if (self->_lightRig) self->_lightRig->SetParent(land);
        // Only now do the effects and the light rig hang below the land, so that they get its
        // layer too.
        CGUtil::SetLayerAll(land, GameConst::UL_DIALOG_SCENE);
        self->displayScene();
    };
    _envData.ModelUID = AssetLoader::Spawn<SafariLoader>(StageRoot(), name, arrived);
}

void EnvDialogSceneController::OnDestroyed() {
    // The avatar may hang on the land by now and no longer on this object, so it is destroyed by
    // itself.
    if (TextureUpdater) engine::Destroy(&TextureUpdater->Object());
    engine::Destroy(LeavesL);
    engine::Destroy(LeavesR);
    if (_envData.ModelUID) AssetLoader::Despawn(StageRoot(), _envData.ModelUID);
    BaseDialogSceneController::OnDestroyed();
}

// Multiplies the colour of each renderer, hidden ones included, by the ambient colour and keeps
// its alpha. A red of 0.8 under an ambient of 0.5 becomes 0.4. The result is stored in the
// renderer, so a second call on the same object would darken it again, to 0.2. Without a light rig
// nothing is tinted, and white would change nothing.
void EnvDialogSceneController::LightUp(const Ref<SceneObject>& object, Color ambient) const {
    if (!_sceneData || !_sceneData->LightRig || ambient == Color(1, 1, 1, 1)) return;
    for (auto& part : object->FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) {
        Color tint = part->Tint();
        part->SetTint({tint.r * ambient.r, tint.g * ambient.g, tint.b * ambient.b, tint.a});
    }
}

// ---------------------------------------------------------------------- Who stands on it

void EnvDialogSceneController::displayScene() {
    if (!_sceneData || !_envData.Model) return;
    // Only the first scene that has the name of the layout and holds objects is built.
    for (auto& scene : _sceneObjData) {
        if (scene.name != _sceneData->LocatorsName || scene.objects.empty()) continue;
        int animals = 0;
        for (auto& object : scene.objects) PlaceObject(object, animals);
        return;
    }
}

// The kind of an object is read from its name, and the first test that fits decides. So a name
// with "player" never becomes a board animal, even if it contains one, and a player outside a park
// unlock is left out. Names that fit nothing are passed over.
void EnvDialogSceneController::PlaceObject(const DialogSceneObj& object, int& animals) {
    auto& [name, trans] = object;
    auto has = [&](std::string_view part) { return name.find(part) != name.npos; };
    if (has("player")) {
        if (DialogType == "parkunlock" && has("Start")) LoadPlayerAnimal(trans);
    } else if (has("camera")) {
        PlaceCamera(object);
    } else if (DialogNames::IsBoardAnimal(name)) {
        // The number is given in the order of the layout, before anything is loaded. It stays the
        // same whichever model arrives first, and an animal without a model uses one up as well.
        LoadLevelTypeAnimal(DialogNames::AnimalOf(name, DialogType), DialogNames::AnimationOf(name), trans, animals++);
    } else if (auto* prop = DialogNames::PropOf(name)) {
        LoadProp(prop, DialogNames::AnimationOf(name), trans);
    } else if (has("magicLeaf")) {
        LoadMagicLeaf(trans);
    }
}

void EnvDialogSceneController::PlaceCamera(const DialogSceneObj& camera) {
    bool isEnd = camera.name.find("End") != camera.name.npos, isStart = camera.name.find("Start") != camera.name.npos;
    bool isUnlock = DialogType == "parkunlock";
    // For a park unlock the layout has two cameras. The one at the end is only remembered here;
    // LoadPlayerAnimal moves the camera there once the animal stands. The one at the start sets
    // the camera itself.
    if (isUnlock && isEnd && !isStart) _camEnd = camera.trans;
    if (SceneCam && (!isUnlock || isStart)) {
        auto& object = SceneCam->Object();
        object.SetParent(_envData.Model);
        object.SetPosition(camera.trans.pos);
        object.SetRotation(camera.trans.rot);
        if (DialogType == "marathon") object.SetActive(true);
    }
    // The avatar is placed relative to the camera, so the camera must have its pose first.
    loadAvatar();
}

static std::shared_ptr<ILoader> PictureOfPlayer() {
    auto& social = ServiceManager::SocialService();
    // Without a connection, or connected but without a profile, the picture comes from the tracker
    // by the id of the client.
    if (auto* profile = social.IsSocialConnected() ? social.MyProfile() : nullptr) return profile->ImageLoader;
    return ServiceManager::PlayerDisplayDataTracker().GetProfilePictureLoader(ServiceManager::QuboClient().ClientId());
}

// It comes from the right, beside what the camera looks at.
void EnvDialogSceneController::loadAvatar() {
    if (!TextureUpdater || !SceneCam || DialogType != "pregame") return;
    auto& avatar = TextureUpdater->Object();
    bool isShown = GameConfig::instance().UI->ProfilePicInDialogScene;
    avatar.SetActive(isShown);
    if (!isShown) return;
    avatar.SetParent(_envData.Model);
    avatar.SetLocalScale(0.4f);
    TextureUpdater->SetImageFromLoader(PictureOfPlayer());
    auto& camera = SceneCam->Object();
    // The offset follows the axes of the camera. For one at the origin without rotation the target
    // is (-1.1, 0.45, 16); the avatar starts at (-0.1, 0.45, 16) and, after a second, slides there
    // within another.
    Vector3 target = camera.Position() + camera.Rotation() * Vector3(-1.1f, 0.45f, 16);
    avatar.SetPosition(target + Vector3(1, 0, 0));
    engine::Move(&avatar, target, 1).Delay(1).With(Ease::OutExpo);
}

// Hangs a loaded object on the land and gives it the pose of the layout. Answers false if the
// object did not load or there is no land; the callers then skip what needs a placed object. The
// scale is the caller's, since not each kind takes it from the layout.
bool EnvDialogSceneController::Place(const Ref<SceneObject>& object, const PRSTransform& trans, Vector3 scale) {
    if (!object || !_envData.Model) return false;
    CGUtil::SetLayerAll(object, GameConst::UL_DIALOG_SCENE);
    object->SetParent(_envData.Model);
    object->SetPosition(trans.pos);
    object->SetRotation(trans.rot);
    object->SetLocalScale(scale);
    return true;
}

// Its land may show that it comes to a stop.
void EnvDialogSceneController::HandToEffects(const Ref<SceneObject>& animal) const {
    auto stop = _envData.Model->FindBelow<PreGameAnimalEffectController>();
    if (!stop) return;
    stop->animalBody = animal;
    // The animal must have an AnimalBase; LoadPlayerAnimal looks for it before it calls this.
    auto effects = animal->Find<AnimalBase>()->AnimalEffect();
    if (effects) stop->animalStoppingDelay = effects->animalPregameStoppingDelay;
}

void EnvDialogSceneController::LoadPlayerAnimal(const PRSTransform& trans) {
    constexpr float cameraSeconds = 1.35f;
    auto* data = AnimalConfig::Find(PlayerState::GetCurrentAnimal());
    if (!data || data->LoResPrefabName.empty()) return;
    // The event at the end is sent for any animal that loaded, even one that could not be placed.
    // If nothing was loaded there is no event.
    AssetLoader::Spawn<AssetLoader>(&Object(), data->LoResPrefabName, [=, this](Ref<SceneObject> animal) {
        if (!animal) return;
        LightUp(animal, GameConfig::instance().Environment->DialogSceneCharacterAmbientColor);
        bool isPlaced = animal->Find<AnimalBase>() && Place(animal, trans, trans.scale);
        if (isPlaced) HandToEffects(animal);
        if (isPlaced && DialogType == "parkunlock") {
            // From the start camera to the one at the end, begun only when the animal is there to
            // be seen.
            if (SceneCam) engine::Move(&SceneCam->Object(), _camEnd.pos, cameraSeconds);
            for (auto& child : _envData.Model->Children())
                if (child->Name().find("_Effects") != std::string::npos) engine::Destroy(child);
        }
        AnimalLoadedEvent.Invoke();
    });
}

void EnvDialogSceneController::LoadLevelTypeAnimal(const std::string& name, const std::string& animation,
                                                   const PRSTransform& trans, int index) {
    auto* data = AnimalConfig::Find(name);
    auto model = data ? data->GetPrefabName(PrefabType::LoRes) : "";
    if (model.empty()) return;
    AssetLoader::Spawn<AssetLoader>(&Object(), model, [=, this](Ref<SceneObject> animal) {
        // The scale of the layout is not used for these animals, unlike for props and the player:
        // they all get FigureScale.
        if (!Place(animal, trans, Vector3(1, 1, 1) * FigureScale)) return;
        LightUp(animal, GameConfig::instance().Environment->DialogSceneCharacterAmbientColor);
        // PlayWinLeafAnimation later tells the babies by this name, so it has to be the one from
        // AnimalOf.
        animal->SetName(name);
        // The order here is that of arrival, which may differ from the index; the numbered win
        // clips follow this order.
        _animObjects.push_back(animal);
        modifyAnimal(animal, name, index);
        playAnim(animal, animation, false);
        LevelTypeAnimalLoadedEvent.Invoke(animal, index);
        AnimalLoadedEvent.Invoke();
    });
}

void EnvDialogSceneController::modifyAnimal(const Ref<SceneObject>& animal, const std::string& name, int index) {
    if (name == "frog" && DialogType == "lose")
        if (auto frog = animal->Find<HippoFrogCreature>()) frog->SetSadTexture();
    struct Run {
        float start, way, period, delay;
    };
    // One entry for each of the first three animals by index; any further one gets no run. The
    // first, standing at x 5, waits 1.5 seconds, then goes to 4 within 3 seconds and back again.
    // Differing starts and periods keep the runners out of step.
    static constexpr Run runs[] = {{0, -1, 3, 1.5f}, {0.4f, 1, 4, 0.25f}, {0.2f, -1.25f, 3.5f, 1}};
    bool isRunner = name == "parakeet" || name == "tortoise";
    if (!isRunner || DialogType != "marathon" || index >= int(std::size(runs))) return;
    auto& run = runs[index];
    engine::After(animal, run.start, [animal] { playAnim(animal, "MarathonRunning", true); });
    engine::MoveX(animal, animal->Position().x + run.way, run.period)
        .Delay(run.delay)
        .With(Ease::InOutQuad)
        .PingPong(-1);
}

void EnvDialogSceneController::LoadProp(const std::string& prefab, const std::string& animation,
                                        const PRSTransform& trans) {
    AssetLoader::Spawn<BoardAnimalLoader>(&Object(), prefab, [=, this](Ref<SceneObject> prop) {
        // Here the scale of the layout counts too: 2 in the layout with a FigureScale of 3 gives
        // 6.
        if (!Place(prop, trans, trans.scale * FigureScale)) return;
        LightUp(prop, GameConfig::instance().Environment->DialogSceneCharacterAmbientColor);
        auto animator = prop->FindBelow<engine::Animator>(Self::Include);
        if (!animator || animation.empty()) return;
        // The state comes from the name in the layout, so it is checked first, and a name that
        // does not fit leaves a warning instead.
        if (animator->HasState(animation)) return animator->Play(animation);
        Log::Warning(this, "Unable to find mechanim state {0}. Make sure the Maya locator naming matches the mechanim.",
                     animation);
    });
}

void EnvDialogSceneController::LoadMagicLeaf(const PRSTransform& trans) {
    AssetLoader::Spawn<AssetLoader>(&Object(), "pfmagicLeaf_3D.prefab", [=, this](Ref<SceneObject> leaf) {
        if (!Place(leaf, trans, {1, 1, 1})) return;
        _animLeafObject = leaf->FindBelow<engine::ClipPlayer>(Self::Include);
        // Hidden until PlayWinLeafAnimation shows it and starts its clip.
        if (_animLeafObject) _animLeafObject->Object().SetActive(false);
    });
}

// ---------------------------------------------------------------------- What it shows

void EnvDialogSceneController::RevealScene() {
    constexpr float degrees = 110, seconds = 0.4f;
    if (!LeavesL || !LeavesR) return;
    // The axes are opposite, so the two sides turn away from each other by the same angle.
    engine::TurnAround(LeavesL, {0, 0, 1}, degrees, seconds);
    engine::TurnAround(LeavesR, {0, 0, -1}, degrees, seconds);
}

// Plays the clips of a win on the animals that have arrived so far, and then on the leaf. Counted
// animals get numbers from 1 on, in the order of _animObjects; the others share one clip and use
// up no number. For "gold" with a grown penguin and two babies, the babies play "DialogWinLeaf01"
// and "DialogWinLeaf02", and the grown one "DialogWinLeaf01".
void EnvDialogSceneController::PlayWinLeafAnimation() {
    if (_levelType.empty()) return;
    auto* win = DialogWin::Of(_levelType);
    if (!win) return Log::Error(this, "Could not find levelType in PlayWinLeafAnimation: {0}", _levelType);
    int number = 0;
    for (auto& animal : _animObjects) {
        // An animal that is gone is skipped before the count, so the numbers stay without a gap.
        if (!animal) continue;
        bool isCounted = win->counted == DialogWin::All ||
                         (win->counted == DialogWin::Babies && animal->Name().find("baby") != std::string::npos);
        playAnim(animal, isCounted ? "DialogWinLeaf0" + std::to_string(++number) : win->animals, false);
    }
    // Not each layout has a leaf, and it may still be loading; the animals play without it.
    if (!_animLeafObject) return;
    _animLeafObject->Object().SetActive(true);
    _animLeafObject->Play(win->leaf);
}

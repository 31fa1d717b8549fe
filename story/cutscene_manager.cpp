/*
 * Runs a cutscene from loading to clean-up. OnStart prepares the cameras and spawns the objects,
 * and each object's loaded event leads to playIfReady, which starts the timeline once the last has
 * come. From then on OnUpdate lends the active camera to the camera manager and watches for the
 * timeline's end. Complete, or destruction before that, goes through Leave, which gives back the
 * game state and the camera. Skipping doesn't end it directly: it jumps close to the end and lets
 * the same path finish.
 */
#include "story/cutscene_manager.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/world/cutscene_config.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/safe_call.h"
#include "core/util/spawn.h"
#include "engine/animation/timeline_player.h"
#include "engine/render/camera.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "story/cutscenes/cutscene_object.h"
#include "story/steps/conversation_steps.h"
#include "story/tutorials/ftue_object.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"
#include "ui/world_buttons.h"
#include "world/fog_manager.h"
#include "world/lighting_manager.h"
#include "world/sky_dome.h"

static const Register<CutsceneManager> registered("CutsceneManager");
static constinit Global<Ref<CutsceneManager>> current;

Ref<CutsceneManager> CutsceneManager::instance() { return *current; }

void CutsceneManager::Describe(Fields& fields) {
    ENGINE_FIELDS(FirstCamera, FirstCamDuration, KillFogEffectsOnStart, Unskippable);
}

// ---------------------------------------------------------------------- Its beginning

void CutsceneManager::OnCreated() {
    *current = this;
    GameManager->Cutscene = &Object();
    _director = Object().Find<engine::TimelinePlayer>();
    // Only when all are there. Until then the player sees the world.
    if (_director) _director->PlayOnStart = false;
    // Hidden cameras are found too, so those that the timeline shows later get the same mask and
    // depth.
    _cutSceneCameras = Object().FindAllBelow<engine::Camera>(Self::Include, Hidden::Include);
    EnableCameras(false);
}

void CutsceneManager::OnStart() {
    GameManager->SetHUDState(HUDState::NONE);
    LoaderObj = GameManager->WorldRoot;
    PrepareCameras();
    SpawnObjects();
    // Needed when there is nothing to load, as no loaded event would come then. If the objects
    // have all reported during Spawn, it has begun already and this does nothing.
    playIfReady();
    if (KillFogEffectsOnStart) GlobalEvent->CutsceneClearFogEffects.Invoke();
}

void CutsceneManager::PrepareCameras() {
    // Over the world, and below bars and panels.
    constexpr float depth = 2, farthest = 900, far = 80;
    auto worldOnly = engine::MaskOf({GameConst::UL_WORLD_ONLY});
    for (auto& camera : _cutSceneCameras) {
        camera->Depth = depth;
        // The mask is replaced, not extended. Of its former layers only UL_WORLD_ONLY outlives
        // this, and only where the camera had it.
        camera->Mask = engine::MaskOf({GameConst::UL_WORLD, GameConst::UL_CUTSCENE, GameConst::UL_CUTSCENE_ENVIRONMENT,
                                       GameConst::UL_UI}) |
                       (camera->Mask & worldOnly);
        camera->Clear = engine::CameraClear::Color;
        camera->Background = GameConfig::instance().Environment->DistanceFogColor;
        // A range of 1000 becomes 80, while one of 900 or less stays. The first camera is left out
        // because FlyIn gives it a range of its own.
        if (camera->Far > farthest && camera != FirstCamera) camera->Far = far;
    }
}

void CutsceneManager::EnableCameras(bool enable) {
    for (auto& camera : _cutSceneCameras) camera->SetEnabled(enable);
}

void CutsceneManager::SpawnObjects() {
    _cutsceneObjects = Object().FindAllBelow<CutsceneObject>(Self::Include, Hidden::Include);
    // The full count must stand before the first Spawn. An object may report during that call, and
    // a count that grew with the loop would let the cutscene begin with the first one.
    _numToLoad = int(_cutsceneObjects.size());
    for (auto& object : _cutsceneObjects) {
        object->LoadedEvent.Register(this, &CutsceneManager::handleObjectLoaded);
        object->Init(this);
        object->Spawn();
    }
}

void CutsceneManager::handleObjectLoaded() {
    _numLoaded++;
    playIfReady();
}

void CutsceneManager::playIfReady() {
    if (_played || _numLoaded < _numToLoad) return;
    _played = true;
    // Must be read before the state changes; CloseMenus puts it back.
    _previousState = GameManager->State();
    GameManager->SetState(GameState::CUTSCENE);
    EnableCameras(true);
    FlyIn();
    SendAnimalsAway();
    MenuManager->MenuPoppedEvent.Register(this, &CutsceneManager::menuPopped);
    GlobalEvent->CutsceneStarted.Invoke(Object().Name());
    if (_director) _director->Play();
    _state = TimelineState::PLAYING;
}

// The object above the first camera jumps to the world camera's view and moves from there to its
// own place, which therefore has to be read first. If that parent is the cutscene itself nothing
// flies, since moving it would carry the whole scene along.
void CutsceneManager::FlyIn() {
    constexpr float far = 250;
    if (!FirstCamera) return;
    FirstCamera->Far = far;
    auto world = CameraManager->GetCamera();
    if (!world) return;
    FirstCamera->FieldOfView = world->FieldOfView;
    auto traveller = FirstCamera->Object().Parent();
    if (!traveller || traveller == &Object()) return;
    Vector3 place = traveller->Position(), angles = traveller->Angles();
    traveller->SetPosition(world->Object().Position());
    traveller->SetRotation(world->Object().Rotation());
    engine::Move(traveller, place, FirstCamDuration).With(Ease::InOutCubic);
    engine::Turn(traveller, angles, FirstCamDuration).With(Ease::InOutCubic);
}

void CutsceneManager::SendAnimalsAway() {
    constexpr float gone = 0.3f;
    if (!FirstCamera) return;
    _animals.Hide(true);
    // Where the cutscene has animals of its own, nobody may stand there twice, not even for a moment.
    if (Object().FindBelow<CutsceneAnimal>()) return;
    auto animals = engine::MaskOf({GameConst::UL_WORLD_CHARACTER});
    // PrepareCameras left this layer out of the mask. Adding it for 0.3 seconds lets the animals
    // be seen while they go.
    FirstCamera->Mask |= animals;
    After(gone, [this, animals] {
        if (FirstCamera) FirstCamera->Mask &= ~animals;
    });
}

// ---------------------------------------------------------------------- Each frame

void CutsceneManager::OnUpdate() {
    // The object can outlive its end. Without this check ShowCamera would lend the camera again
    // after Leave took it back.
    if (_hasLeft) return;
    OfferSkipButton();
    GoOnWithoutPlayer();
    // A timeline at rest means the end only in the PLAYING state, so a pause for a talk doesn't
    // complete the cutscene. With no timeline it completes in the first update after it began.
    if (_state == TimelineState::PLAYING && (!_director || !_director->Playing())) return Complete();
    ShowCamera();
}

void CutsceneManager::OfferSkipButton() {
    constexpr double after = 1;
    auto& settings = GameConfig::instance().Cutscenes;
    bool isWanted = settings && settings->SkipButton && !Unskippable && !_skipped && !_skipButtonObj;
    if (isWanted && _director && _director->Time() > after)
        _skipButtonObj = CGUtil::SpawnFromPrefab("Menus/SkipCutscene", Ref<SceneObject>());
}

Ref<engine::Camera> CutsceneManager::GetActiveCamera() const {
    auto active = std::ranges::find_if(
        _cutSceneCameras, [](auto& each) { return each && each->Enabled() && each->Object().ActiveInTree(); });
    return active == _cutSceneCameras.end() ? nullptr : *active;
}

// Asked anew each frame, so the view follows whichever camera is on at the moment. While none is,
// the world and its own camera come back.
void CutsceneManager::ShowCamera() {
    auto camera = GetActiveCamera();
    _world.Hide(bool(camera));
    if (camera)
        CameraManager->LendCamera(GameState::CUTSCENE, camera);
    else
        CameraManager->TakeBackCamera(GameState::CUTSCENE);
}

// Each name is spawned once and then shared. A failed spawn isn't remembered, so the next request
// tries again.
Ref<SceneObject> CutsceneManager::GetsCustomLightRig(const std::string& name) {
    if (name.empty()) return {};
    auto known = std::ranges::find(_customLightRigs, name, [](auto& each) { return each.first; });
    if (known != _customLightRigs.end()) return known->second;
    auto rig = CGUtil::SpawnFromPrefab("Prefabs/" + name, &Object());
    if (!rig) return {};
    rig->SetActive(false);
    _customLightRigs.emplace_back(name, rig);
    return rig;
}

// ---------------------------------------------------------------------- Its end

void CutsceneManager::Complete() {
    _state = TimelineState::STOPPED;
    HandOverObjects();
    Leave();
    CompletedEvent.Invoke();
}

void CutsceneManager::Leave() {
    // Both Complete and OnDestroyed come here; only the first call does the work.
    if (std::exchange(_hasLeft, true)) return;
    // Another cutscene may have been created meanwhile, and its entry must stay.
    if (*current == this) {
        *current = nullptr;
        GameManager->Cutscene = nullptr;
    }
    StopListening();
    // Its cameras draw no more in this frame.
    _world.Hide(false);
    CameraManager->TakeBackCamera(GameState::CUTSCENE);
    engine::Destroy(_skipButtonObj);
    CloseMenus();
    if (_skipped && TransitionManager::HasTransition()) TransitionManager::End({}, 0.5f);
}

void CutsceneManager::HandOverObjects() {
    for (auto& object : _cutsceneObjects)
        if (object) object->GoOver();
}

void CutsceneManager::SkipCutscene() {
    constexpr double lastMoment = 0.1;
    if (std::exchange(_skipped, true)) return;
    StopListening();
    if (_director && _director->Length() > 0)
        _completionPercentage = std::max(_resumePauseTime, _director->Time()) / _director->Length();
    engine::Destroy(_skipButtonObj);
    if (auto panel = engine::FindComponent<FTUEObject>()) panel->OnNext();
    CloseMenus();
    if (auto hud = WorldButtons::instance()) hud->ShowNewTask();
    if (!_director) return;
    TransitionManager::BeginLogo(CGUtil::SafeAction(this, [this] {
        // Of 40 seconds the last 0.1 still play, from 39.9. A timeline already at 39.95 stays
        // there, as it must not run back. Its normal end then leads to Complete.
        _director->SetTime(std::max(_director->Length() - lastMoment, _director->Time()));
        _director->Play();
        _state = TimelineState::PLAYING;
    }));
}

void CutsceneManager::CloseMenus() {
    if (auto box = ZkDialogBox::Find()) box->Close();
    for (auto menu : {"WakeUpAardvark", "WakeUpLion", GameConst::Menu_LetterBoxingMenu})
        if (MenuManager->GetMenu(menu)) MenuManager->PopNow(menu);
    // Before the cutscene has begun no state was saved, and the game's own is left alone.
    if (_played) GameManager->SetState(_previousState);
}

void CutsceneManager::OnDestroyed() {
    // Cleans up a cutscene that is destroyed before its end; after Complete it does nothing.
    Leave();
    // The world's animals return only now, not in Leave, so they stay away as long as the object
    // exists.
    _animals.Hide(false);
    if (!_skipped) _completionPercentage = 1;
    ServiceManager::Analytics().CutsceneEnded(Object().Name(), _skipped, _completionPercentage);
    // Fog, sky and character lights get fixed values here, whatever they were before the cutscene.
    FogManager::EnableKivoFog(false);
    FogManager::SetFogBias(1);
    SkyDome::Show(true);
    LightingManager::ShowCharacterLights(true);
}

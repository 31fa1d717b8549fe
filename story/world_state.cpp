/*
 * Brings the player into the world and keeps it running. Entering pushes the first-run step where
 * it is due, clears the title, loads the scene, sets state and HUD, and listens for changes of the
 * camera effects. The scene may arrive later through a callback, so _world can be null for a
 * while, and whoever uses it checks first. Leaving ends the listening and unloads the scene.
 */
#include "story/world_state.h"
#include "app/config/game_config.h"
#include "app/config/world_config.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "engine/base/text.h"
#include "engine/render/camera.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/title_screen.h"
#include "world/camera_manager.h"

static const engine::Register<ActionFirstRun> firstRun("ActionFirstRun");
static const engine::Register<StateWorld> registered("StateWorld");

void ActionFirstRun::OnEnter() {
    constexpr int version = 3;
    PlayerState::SetValue(GameConst::GAMECONFIG_VERSION, version);
    PlayerState::SetValue(GameConst::PLAYER_FIRST_RUN, version);
    // The flag has a key of its own beside the version numbers. Whoever runs through here again
    // with it set gets the numbers written anew, but no second gift.
    if (!PlayerState::GetBool(GameConst::PLAYER_START_CURRENCY_AWARDED)) {
        PlayerState::SetValue(GameConst::PLAYER_START_CURRENCY_AWARDED, true);
        PlayerState::AddGameBonus(RedeemableItem::Create(GameConfig::instance().FirstStartupGifts), "FirstStartup",
                                  false);
    }
    ExitState();
}

void StateWorld::OnEnter() {
    if (PlayerState::FirstPlay()) GameManager->PushState(std::make_shared<ActionFirstRun>());
    TitleScreen::KillTitleScreen();
    TitleScreen::KillBlackScreen();
    LoadWorld();
    GameManager->SetState(GameState::WORLD);
    GameManager->SetHUDState(HUDState::ALL);
    MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    ResourcesHUD::ShowAll(true);
    CameraEffects->EffectChangedEvent.Register(this, &StateWorld::SwitchCamera);
    SoundManager::PlayWorldMusic();
}

// The scene comes with a bundle of its own name, which then stays.
void StateWorld::LoadWorld() {
    std::string scene = WorldConfig::GetWorldEntry(0).ShortScenePath(), bundle = engine::ToLower(scene);
    auto& assets = ServiceManager::AssetManager();
    // It ignores its argument, so it can serve as the callback for a cached bundle and be called
    // directly when the manifest has none.
    auto add = [this, scene](const std::string&) { _world = engine::AddScene(scene); };
    if (assets.IsBundleInManifest(bundle))
        assets.CacheBundle(bundle, true, 0, this, add);
    else
        add(bundle);
}

void StateWorld::SwitchCamera() {
    if (!_world) return;
    bool isOn = CameraEffects->HasWorld();
    for (auto& object : _world->Objects())
        if (auto camera = object->Find<engine::Camera>()) camera->SetEnabled(isOn);
}

void StateWorld::OnResume() {
    // What lay above may have left its own state, music and resources behind. They are put right
    // here without loading the world again.
    engine::Resources->ReleaseUnused();
    GameManager->SetState(GameState::WORLD);
    SoundManager::PlayWorldMusic();
}

void StateWorld::OnUpdate() {
    GameManager->CheckIdle();
    GameManager->CheckReload();
    CameraManager->UpdateMovement();
}

void StateWorld::OnExit() {
    CameraEffects->EffectChangedEvent.UnRegister(this, &StateWorld::SwitchCamera);
    if (_world) _world->Unload();
}

void StateWorld::OnAlwaysUpdate() { GameManager->CheckCleanup(); }

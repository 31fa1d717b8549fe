#include "story/world_state.h"
#include "app/config/world_config.h"
#include "core/constants/menus.h"
#include "engine/render/camera.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/title_screen.h"
#include "world/camera_manager.h"

static const engine::Register<StateWorld> registered("StateWorld");

void StateWorld::OnEnter() {
    TitleScreen::KillTitleScreen();
    TitleScreen::KillBlackScreen();
    _world = engine::AddScene(WorldConfig::GetWorldEntry(0).ShortScenePath());
    GameManager->SetState(GameState::WORLD);
    GameManager->SetHUDState(HUDState::ALL);
    MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    ResourcesHUD::ShowAll(true);
    CameraEffects->EffectChangedEvent.Register(this, &StateWorld::SwitchCamera);
    SoundManager::PlayWorldMusic();
}

void StateWorld::SwitchCamera() {
    bool isOn = CameraEffects->IsWorldShown();
    for (auto& object : _world->Objects())
        if (auto camera = object->Find<engine::Camera>()) camera->SetEnabled(isOn);
}

void StateWorld::OnResume() {
    engine::Resources->ReleaseUnused();
    GameManager->SetState(GameState::WORLD);
    SoundManager::PlayWorldMusic();
}

void StateWorld::OnUpdate() {
    GameManager->CheckIdle();
    GameManager->CheckReload();
}

void StateWorld::OnExit() {
    CameraEffects->EffectChangedEvent.UnRegister(this, &StateWorld::SwitchCamera);
    _world->Unload();
}

void StateWorld::OnAlwaysUpdate() { GameManager->CheckCleanup(); }

#include "story/world_state.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const engine::Register<StateWorld> registered("StateWorld");

void StateWorld::OnEnter() {
    engine::Destroy(engine::FindObject(GameConst::TITLE_SCREEN));
    engine::Destroy(engine::FindObject(GameConst::BLACK_SCREEN));
    GameManager->SetState(GameState::WORLD);
    GameManager->SetHUDState(HUDState::ALL);
    MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    SoundManager::PlayWorldMusic();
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

void StateWorld::OnAlwaysUpdate() { GameManager->CheckCleanup(); }

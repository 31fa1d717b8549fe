/*
 * Answers the buttons of several menus by handing the work to the managers of menus, game and
 * sound. Describe ties the names in the menus' data to the handlers. Resuming and leaving a level
 * are free functions, which both the buttons and the question of a live event use. Loading a level
 * does nothing while assets are busy, so a press at such a time is lost.
 */
#include "hud/game_menu_controller.h"
#include "app/game/game_manager.h"
#include "app/game/level_flow.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_view.h"
#include "board/view/level_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "engine/render/camera.h"
#include "engine/scene/scenes.h"
#include "engine/ui/ui_rect.h"
#include "hud/status_menu.h"
#include "services/analytics.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "social/social_panel_controller.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"

static const Register<GameMenuController> registered("GameMenuController");

void GameMenuController::Describe(Fields& fields) {
    // The texts are what data calls the handlers, so a method can get another name here as long as
    // its text stays.
    fields("OnQuit", &GameMenuController::CloseFront);
    fields("OnClose", &GameMenuController::OnClose);
    fields("OnSettings", &GameMenuController::OnSettings);
    fields("OnNoClan", &GameMenuController::OnNoClan);
    fields("ShowClanChat", &GameMenuController::ShowClanChat);
    fields("OnSpinner", &GameMenuController::OnSpinner);
    fields("OnResumeGame", &GameMenuController::OnResumeGame);
    fields("OnQuitGame", &GameMenuController::OnQuitGame);
    fields("QuitGame", &GameMenuController::QuitGame);
    fields("OnDev", &GameMenuController::OnDev);
    fields("OnPrevLevel", &GameMenuController::OnPrevLevel);
    fields("OnNextLevel", &GameMenuController::OnNextLevel);
    fields("OnRestartLevel", &GameMenuController::OnRestartLevel);
}

static void TellClick(std::string_view menu, std::string_view what) {
    ServiceManager::Analytics().AppPopupClicked(menu, what);
}

// ---------------------------------------------------------------------- Menus

void GameMenuController::CloseFront() { MenuManager->PopNow({}); }

void GameMenuController::OnClose(Ref<SceneObject> menu) {
    if (!menu) return;
    // Copied, because the menu may be gone once it is closed, and the click is reported after
    // that.
    std::string name = menu->Name();
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    MenuManager->PopNow(name);
    TellClick(name, "close");
}

// ---------------------------------------------------------------------- The world

void GameMenuController::OnSettings() {
    MenuManager->PushMenuState(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD, true);
    auto hud = StatusMenu::instance();
    if (hud && hud->SocialPanel) hud->SocialPanel->AnimateMainPanel(false);
}

void GameMenuController::OnNoClan() {
    constexpr float untilTheMenuIsThere = 0.6f;
    // PopNow tells whether it has closed the menu. If it has, the press is done; if not, the menu
    // opens. A tutorial goes on in both cases.
    if (!MenuManager->PopNow(GameConst::Menu_NoClanMenu)) MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    auto tutorials = TutorialManager::instance();
    if (tutorials && TutorialManager::IsPlayingTutorial()) tutorials->ContinueClanTutorial(untilTheMenuIsThere);
}

void GameMenuController::ShowClanChat() {
    auto hud = StatusMenu::instance();
    // Outside the world the press does nothing, even where the panel exists.
    if (GameManager->State() == GameState::WORLD && hud && hud->SocialPanel) hud->SocialPanel->ClanPressed();
}

void GameMenuController::OnSpinner() {
    if (GameManager->State() != GameState::WORLD) return;
    MenuManager->PushMenu(GameConst::Menu_StarterSelectMenu, CameraManager->GetFixedPosition(),
                          CameraManager->GetFixedRotation(), 0.1f, true);
}

// ---------------------------------------------------------------------- A level

// Live events may answer when the menu that asked has gone.
static void ResumeLevel() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    SwapController::SetCanSwap(true);
    // The level's menu may be gone by now, but the game state is set all the same.
    if (auto* menu = LevelMenu::instance()) menu->SetPauseButtonInteractable(true);
    GameManager->SetState(GameState::BOARD);
    MenuManager->PopNow(GameConst::Menu_QuitMenu);
    TellClick(GameConst::Menu_QuitMenu, "close");
}
static void LeaveLevel() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    MenuManager->PopNow(GameConst::Menu_QuitMenu);
    MenuManager->PopNow(GameConst::Menu_InGameChatMenu);
    // The view ends the level if there is one. Otherwise the level flow is told directly.
    if (auto* level = InGameView::instance())
        level->QuitLevel();
    else
        ServiceManager::LevelFlow().OnQuit();
}

void GameMenuController::OnResumeGame() { ResumeLevel(); }
void GameMenuController::QuitGame() { LeaveLevel(); }
void GameMenuController::OnQuitGame() {
    // True means that the live event takes over the decision, with the two functions as its
    // answers. The "quit" is reported even if the player then stays.
    if (!ServiceManager::SocialEventsManager().WarnOnGameEnd(&ResumeLevel, &LeaveLevel)) LeaveLevel();
    TellClick(GameConst::Menu_QuitMenu, "quit");
}

// ---------------------------------------------------------------------- For developers

void GameMenuController::OnDev() {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    engine::LoadScene("LevelSelect");
}

static void LoadLevel(int offset) {
    if (!ServiceManager::AssetManager().IsBusy())
        GameManager->PushState(std::make_shared<ActionLoadBoardLevel>(offset));
}
void GameMenuController::OnPrevLevel() { LoadLevel(-1); }
void GameMenuController::OnNextLevel() { LoadLevel(1); }
void GameMenuController::OnRestartLevel() {
    // Asked here as well, since LoadLevel would do nothing and the replay flag would stay for the
    // next level.
    if (ServiceManager::AssetManager().IsBusy()) return;
    GameManager->IsReplay = true;
    LoadLevel(0);
}

Vector3 GameMenuController::WorldToCanvas(const Ref<engine::Camera>& camera, const Ref<SceneObject>& canvas,
                                          Vector3 position) {
    // Without a camera or a canvas the answer is zero, the same as for a place in the middle.
    auto area = canvas ? canvas->Find<engine::UIRect>() : nullptr;
    if (!camera || !area) return {};
    // The viewport runs from 0 to 1 and the canvas counts from its middle: on 1000 by 600, (0.75,
    // 0.5) gives (250, 0).
    auto place = camera->WorldToViewport(position);
    return {(place.x - 0.5f) * area->Size().x, (place.y - 0.5f) * area->Size().y, 0};
}

/*
 * Spawns the title screen, starts its music half a second later, and on the first accepted press
 * pops the menu and starts the game.
 */
#include "ui/main_menu_controller.h"
#include "core/log/log.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/title_screen.h"

static const Register<MainMenuController> registered("MainMenuController");

void MainMenuController::Describe(Fields& fields) { fields("PlayPressed", &MainMenuController::PlayPressed); }

void MainMenuController::OnCreated() {
    TitleScreen::SpawnTitleScreen();
    After(0.5f, &SoundManager::PlayTitleScreenMusic);
}

void MainMenuController::PlayPressed() {
    if (MenuManager->WaitForNewPlayerState) return Log::Info(this, "Waiting for login completion");
    // Set only after the wait above, so a refused press can be repeated.
    if (std::exchange(_isPressed, true)) return;
    MenuManager->PopMenu(&Object(), 0.25f);
    GameManager->StartGame();
}

#include "hud/settings/settings_in_game_controller.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/screens/in_game_view.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<SettingsInGameController> registered("SettingsInGameController");

void SettingsInGameController::Describe(Fields& fields) {
    fields("AnimController", AnimController);
    fields("OnClosePressed", &SettingsInGameController::OnClosePressed);
    fields("QuitPressed", &SettingsInGameController::QuitPressed);
}

void SettingsInGameController::Close() {
    if (AnimController) AnimController->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

void SettingsInGameController::OnClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Close();
    if (auto* level = BoardUtil::InGameView()) level->SetPauseButtonInteractable(true);
}

void SettingsInGameController::QuitPressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Close();
    MenuManager->PushMenuState(GameConst::Menu_QuitMenu, GameStateGroup::BOARD);
}

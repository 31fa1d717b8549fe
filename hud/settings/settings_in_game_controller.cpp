/*
 * Runs the small settings menu inside a level. OnEnabled reads the current settings into the
 * switches, and the handlers bound in Describe write changes straight back to SoundManager and
 * PlayerState, so no copy is kept here. Both ways out go through Close, and then either free the
 * pause button or bring up the quit menu.
 */
#include "hud/settings/settings_in_game_controller.h"
#include "app/game/game_manager.h"
#include "app/player/player_settings.h"
#include "board/screens/in_game_view.h"
#include "board/view/level_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "engine/animation/animator.h"
#include "engine/platform/device.h"
#include "hud/settings/switches.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<SettingsInGameController> registered("SettingsInGameController");

void SettingsInGameController::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimController, MainPanel);
    fields("SoundToggle", _soundToggle);
    fields("MusicToggle", _musicToggle);
    fields("VibToggle", _vibToggle);
    fields("HintToggle", _hintToggle);
    fields("OnMusicPressed", &SettingsInGameController::OnMusicPressed);
    fields("OnSFXPressed", &SettingsInGameController::OnSFXPressed);
    fields("OnVibPressed", &SettingsInGameController::OnVibPressed);
    fields("OnHintsPressed", &SettingsInGameController::OnHintsPressed);
    fields("OnClosePressed", &SettingsInGameController::OnClosePressed);
    fields("QuitPressed", &SettingsInGameController::QuitPressed);
}

void SettingsInGameController::OnEnabled() {
    ShowOn(_soundToggle, !SoundManager::SFXMuted());
    ShowOn(_musicToggle, !SoundManager::MusicMuted());
    ShowOn(_vibToggle, PlayerState::UseVibration());
    // The vibration switch still shows the stored value on a desktop, but can't be changed there.
    if (_vibToggle) _vibToggle->SetInteractable(engine::Device->IsMobile);
    ShowOn(_hintToggle, PlayerState::UseHints());
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
}

// The switches say what is on while SoundManager stores what is muted, so the value is turned
// round here and in OnEnabled.
void SettingsInGameController::OnMusicPressed(bool on) { SoundManager::SetMusicMuted(!on); }
void SettingsInGameController::OnSFXPressed(bool on) { SoundManager::SetSFXMuted(!on); }
void SettingsInGameController::OnVibPressed(bool on) { PlayerState::SetUseVibration(on); }
void SettingsInGameController::OnHintsPressed(bool on) { PlayerState::SetUseHints(on); }

static void TellClick(std::string_view what) {
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_SettingsInGameMenu, what);
}

void SettingsInGameController::Close() {
    if (AnimController) AnimController->Play("Outro");
    // The 0.25 seconds leave time for the outro that has just begun.
    MenuManager->PopMenu(&Object(), 0.25f);
}

void SettingsInGameController::OnClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Close();
    if (auto* menu = LevelMenu::instance()) menu->SetPauseButtonInteractable(true);
    TellClick("close");
}

// Closes this menu before it pushes the next one. The pause button is left as it is, since the
// player doesn't go straight back to the level.
void SettingsInGameController::QuitPressed() {
    Close();
    MenuManager->PushMenuState(GameConst::Menu_QuitMenu, GameStateGroup::BOARD);
    TellClick("quit");
}

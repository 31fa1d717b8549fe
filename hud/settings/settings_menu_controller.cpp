#include "hud/settings/settings_menu_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "engine/animation/animator.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"

static const Register<SettingsMenuController> registered("SettingsMenuController");

void SettingsMenuController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    fields("Close", &SettingsMenuController::OnClosePressed);
}

void SettingsMenuController::OnEnabled() { SoundManager::PlaySFX(SFXNames::POPUP_OPEN); }

void SettingsMenuController::OnClosePressed() {
    if (std::exchange(_isClosing, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_SettingsMenu, "close");
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->Chain(std::make_shared<ActionSetGameState>(GameState::WORLD));
    machine->PushChain();
    if (MainAnimator) MainAnimator->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

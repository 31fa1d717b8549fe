/*
 * Runs the menus that hold the player up before the game. Presses reach them by the names given in
 * Describe. The privacy and update menus put GameManager into GameState::WARNING as they start;
 * only the privacy menu closes itself and brings the former state back. The Korean menu leaves the
 * game state alone: it records one of two consents, told apart by IsTOS, and the first paper leads
 * to the second.
 */
#include "hud/title/consent_menus.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/util/text.h"
#include "engine/animation/animator.h"
#include "engine/ui/controls.h"
#include "engine/ui/toggle.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

static const Register<ForcedPrivacyPolicyMenuController> privacyPolicy("ForcedPrivacyPolicyMenuController");
static const Register<ForcedUpdateMenuController> update("ForcedUpdateMenuController");
static const Register<TermsPrivacyKORController> consent("TermsPrivacyKORController");

void ForcedPrivacyPolicyMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim);
    fields("AcceptPressed", &ForcedPrivacyPolicyMenuController::AcceptPressed);
    fields("PrivacyPolicyPressed", &ForcedPrivacyPolicyMenuController::PrivacyPolicyPressed);
    fields("TermsOfUsePressed", &ForcedPrivacyPolicyMenuController::TermsOfUsePressed);
}

void ForcedPrivacyPolicyMenuController::OnStart() {
    // Has to be read before SetState, or AcceptPressed would bring back WARNING itself.
    _oldState = GameManager->State();
    GameManager->SetState(GameState::WARNING);
}

void ForcedPrivacyPolicyMenuController::AcceptPressed() {
    PlayerState::SetValueNow("policy-accepted", true);
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
    // At the start, the title has come meanwhile.
    if (GameManager->State() == GameState::WARNING) GameManager->SetState(_oldState);
}
void ForcedPrivacyPolicyMenuController::PrivacyPolicyPressed() {
    CGUtil::OpenUrl(GameConfig::instance().PrivacyPolicyUrl);
}
void ForcedPrivacyPolicyMenuController::TermsOfUsePressed() { CGUtil::OpenUrl(GameConfig::instance().TermsUrl); }

void ForcedUpdateMenuController::Describe(Fields& fields) {
    fields("UpdatePressed", &ForcedUpdateMenuController::UpdatePressed);
}

void ForcedUpdateMenuController::OnStart() { GameManager->SetState(GameState::WARNING); }

void ForcedUpdateMenuController::UpdatePressed() {
    // The return ends the method here, so the warning below appears only without a network.
    if (DeviceManager::IsDeviceConnectedToNetwork()) return ServiceManager::QuboClient().GoToStore();
    MenuManager->ShowWarning(Localizer::Key("popup_error_title"), Localizer::Key("popup_no_connection_desc"));
}

void TermsPrivacyKORController::Describe(Fields& fields) {
    ENGINE_FIELDS(IsTOS, CheckMark, ContinueButton);
    fields("OnChecked", &TermsPrivacyKORController::OnChecked);
    fields("ContinuePressed", &TermsPrivacyKORController::ContinuePressed);
}

void TermsPrivacyKORController::OnChecked() {
    // A missing CheckMark counts as not agreed, so the button stays locked.
    if (ContinueButton) ContinueButton->SetInteractable(CheckMark && CheckMark->On());
}

void TermsPrivacyKORController::ContinuePressed() {
    // MainMenuController::CheckKoreanConsent looks for these same keys, so both places must agree
    // on them.
    PlayerState::SetValue(IsTOS ? GameConst::PLAYER_KOR_TOS : GameConst::PLAYER_KOR_PP, true);
    // The privacy menu may now lie above this one, so PopMenu is told which menu to close.
    if (IsTOS && !PlayerState::HasValue(GameConst::PLAYER_KOR_PP))
        MenuManager->PushMenu(GameConst::Menu_PrivacyKORPopup, true);
    MenuManager->PopMenu(&Object());
}

/*
 * Carries the player from the title into the game. Enabling the menu schedules the consent check
 * and the request for a promotion, and half a second later the music and the leaves menu drawn
 * ahead. Pressing play closes this menu and hands over to StartFlow. The back key asks before the
 * app quits.
 */
#include "hud/title/main_menu_controller.h"
#include "app/game/start_flow.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/render/draw_ahead.h"
#include "engine/scene/scenes.h"
#include "engine/ui/canvas.h"
#include "gs/core/events.h"
#include "hud/title_screen.h"
#include "services/crm.h"
#include "services/device_manager.h"
#include "services/platform_achievement_service.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<MainMenuController> registered("MainMenuController");

void MainMenuController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(BottomPlayText);
    fields("OnPlayPressed", &MainMenuController::OnPlayPressed);
    fields("OnPlatformLogin", &MainMenuController::OnPlatformLogin);
    fields("OnDevPressed", &MainMenuController::OnDevPressed);
}

// Only a title spawned here starts with this menu transparent. TitleController::ShowWhenWhole sets
// Alpha back to 1 once its own canvas and this menu's both show.
void MainMenuController::OnCreated() {
    if (TitleScreen::HasTitleScreen()) return;
    TitleScreen::SpawnTitleScreen();
    // The title shows both at once.
    if (auto group = Object().Find<engine::CanvasGroup>()) group->Alpha = 0;
}

void MainMenuController::OnEnabled() {
    // Counted anew each time the menu is enabled, so a return to the title gets its full number of
    // tries.
    _crmAttempts = 0;
    // What opens now would lie below this menu, which isn't on the stack yet and hides a badge when it comes there.
    engine::After(&Object(), 0, [this] {
        CheckKoreanConsent();
        tryPlayScreenCRM();
    });
    engine::After(&Object(), 0.5f, &SoundManager::PlayTitleScreenMusic);
    // They close over the title as soon as the player presses. The title itself comes first.
    engine::After(&Object(), 0.5f, [this] { _leaves = engine::DrawAhead("Menus/LeavesTransitionMenu"); });
    if (BottomPlayText && DeviceManager::IsSquareScreenRatio())
        BottomPlayText->SetPosition({BottomPlayText->Position().x, 50});
}

void MainMenuController::OnDisabled() { engine::CancelTweens(&Object()); }

void MainMenuController::CheckKoreanConsent() {
    std::string locale = Locale::GetLocale();
    // Matches language or region: "ko", "ko-KR" and "en_KR" go on, while "kok-IN" doesn't, as
    // "ko-" isn't in it.
    auto has = [&](const char* part) { return locale.find(part) != std::string::npos; };
    if (locale != "ko" && !has("KR") && !has("ko-")) return;
    // One menu at most is pushed here, since the terms menu opens the privacy menu itself. The
    // second branch is for who agreed to the terms but not yet to the privacy policy.
    if (!PlayerState::HasValue(GameConst::PLAYER_KOR_TOS))
        MenuManager->PushMenu(GameConst::Menu_TermsKORPopup, true);
    else if (!PlayerState::HasValue(GameConst::PLAYER_KOR_PP))
        MenuManager->PushMenu(GameConst::Menu_PrivacyKORPopup, true);
}

void MainMenuController::tryPlayScreenCRM() {
    // With tries half a second apart, the tenth comes about 4.5 seconds after the first; the call
    // after it ends the chain here.
    if (_crmAttempts >= MAX_CRM_ATTEMPTS) return;
    _crmAttempts++;
    // The event is fired only when the trigger is met, and no further try is scheduled then.
    if (ServiceManager::CRM().CheckTrigger("play_screen", {}))
        ServiceManager::QuboClient().FireEvent(gs::GSEvent::PLAY_SCREEN);
    else
        engine::After(&Object(), 0.5f, [this] { tryPlayScreenCRM(); });
}

void MainMenuController::OnPlayPressed() {
    // Has to come before _playPressed is set: a press during the wait would otherwise use up the
    // only one that counts.
    if (MenuManager->WaitForNewPlayerState) return Log::Info(this, "Waiting for login completion");
    // Yields the old value while setting the new: false lets the first press through, true stops
    // the later ones.
    if (std::exchange(_playPressed, true)) return;
    ServiceManager::CRM().HideBadge();
    TitleScreen::KeepPressedButton();
    MenuManager->PopMenu(&Object());
    ServiceManager::StartFlow().StartGame();
}

void MainMenuController::OnPlatformLogin() {
    if (DeviceManager::IsDeviceConnectedToNetwork()) return ServiceManager::PlatformAchievement().SignIn();
    MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("popup_no_connection_desc"));
}

void MainMenuController::OnUpdate() {
    // A promotion closes with the same key.
    if (engine::Input->WasPressed(engine::Key::Escape) && !ServiceManager::CRM().IsPopupShown()) OnBackPressed();
}

void MainMenuController::OnBackPressed() {
    // Keeps repeated presses of the back key from piling up questions.
    if (MenuManager->GetMenu(GameConst::Menu_WarningPopup)) return;
    MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("quit_app_title"),
                             WarningController::ButtonCategories::ConfirmCancel, [] { engine::App->Quit(); });
}

// Loads the scene directly, without StartFlow and without the checks that OnPlayPressed makes.
void MainMenuController::OnDevPressed() {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    engine::LoadScene("LevelSelect");
}

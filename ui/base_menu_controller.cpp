/*
 * Gives menu screens their shared handling of menus, logout and the answers of the social service.
 * Logging out runs from a question through the waiting menu to OnLogoutCompleted, which takes that
 * menu away again. Login answers arrive in OnLoginCompleted, which does the same and also hands
 * the result to the service. Errors from both end in PopAndMessageIfError.
 */
#include "ui/base_menu_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/animation/animator.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/menu_property.h"

static constexpr float fadeTime = 0.5f;

void BaseMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(PortraitPanel, LandscapePanel, MainAnimator);
    fields("OnClosePressed", &BaseMenuController::OnClosePressed);
    fields("PushMenu", &BaseMenuController::PushMenu);
    fields("PopMenu", &BaseMenuController::PopMenu);
    fields("OnLogoutPressed", &BaseMenuController::OnLogoutPressed);
}

void BaseMenuController::OnStart() {
    auto device = DeviceManager::instance();
    // Without a landscape panel nothing is registered, and SetOrientation isn't called from here.
    if (!LandscapePanel || !device) return;
    device->DeviceOrientationChangedEvent.Register(this, &BaseMenuController::SetOrientation);
    SetOrientation(DeviceManager::IsOnPortrait());
}

// Ignores the orientation here, but it is virtual, and an override gets the value from OnStart and
// from the event.
void BaseMenuController::SetOrientation(bool) { CGUtil::SetActive(LandscapePanel, true); }

void BaseMenuController::OnDestroyed() {
    if (auto device = DeviceManager::instance())
        device->DeviceOrientationChangedEvent.UnRegister(this, &BaseMenuController::SetOrientation);
}

// ---------------------------------------------------------------------- Menus

void BaseMenuController::OnClosePressed(Ref<SceneObject> menu) {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    if (menu) PopMenu(menu->Name());
}
void BaseMenuController::PushMenu(const std::string& menuName) {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    MenuManager->PushMenu(menuName, true);
}
// Plays no sound itself, unlike PushMenu; OnClosePressed adds it for the button.
void BaseMenuController::PopMenu(const std::string& menuName) { MenuManager->PopMenu(menuName, fadeTime); }

void BaseMenuController::PopAndMessageIfError(ResponseCode code) {
    auto settings = Object().Find<OzmMenuProperty>();
    // Closes by object and not by name, and before the message comes up. A menu without the
    // property, or one that isn't modal, stays open.
    if (settings && settings->Modal) MenuManager->PopMenu(&Object());
    MenuManager->MessageUserIfError(code);
}

void BaseMenuController::showNoFriendSelectionWarning() {
    MenuManager->ShowWarning(Localizer::Key("popup_error_title"), Localizer::Key("lives_selection_error"));
}

// ---------------------------------------------------------------------- Login

void BaseMenuController::OnLogoutPressed() {
    auto logout = [this] {
        // The waiting menu must be up before Logout is called, since OnLogoutCompleted takes it
        // away even if the answer comes at once.
        PushMenu(GameConst::Menu_WaitingMenu);
        ServiceManager::SocialService().Logout(
            CGUtil::SafeAction(this, [this](ResponseCode code) { OnLogoutCompleted(code); }));
    };
    MenuManager->ShowWarning(Localizer::Key("social_logout"), Localizer::Key("social_logout_desc"),
                             WarningController::ButtonCategories::ConfirmCancel, CGUtil::SafeAction(this, logout));
}

void BaseMenuController::OnLoginCompleted(const std::optional<LoginResult>& result) {
    MenuManager->PopNow(GameConst::Menu_WaitingMenu);
    ServiceManager::SocialService().HandleResult(result, _shouldLoginReturnToWorldState);
    // No result at all counts as Failed. Ok is passed on as well, so a modal menu also closes
    // after a login that worked.
    PopAndMessageIfError(result ? result->Status : ResponseCode::Failed);
}

void BaseMenuController::OnLogoutCompleted(ResponseCode code) {
    MenuManager->PopNow(GameConst::Menu_WaitingMenu);
    // Unlike after a login, success does nothing more here, and a modal menu stays open.
    if (code != ResponseCode::Ok) PopAndMessageIfError(code);
}

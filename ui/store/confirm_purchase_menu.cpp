/*
 * Holds the two answers to a purchase question and runs the one that the player picks. Init stores
 * the callbacks and the buttons call them. Cancelling closes the menu here, while after accepting
 * the callback has to call Close.
 */
#include "ui/store/confirm_purchase_menu.h"
#include "core/constants/sfx_names.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<ConfirmPurchaseMenu> registered("ConfirmPurchaseMenu");

void ConfirmPurchaseMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(Anim);
    fields("OnAcceptPressed", &ConfirmPurchaseMenu::OnAcceptPressed);
    fields("OnCancelPressed", &ConfirmPurchaseMenu::OnCancelPressed);
}

void ConfirmPurchaseMenu::Init(Callback accept, Callback cancel) {
    onAccept = std::move(accept);
    onCancel = std::move(cancel);
}

void ConfirmPurchaseMenu::OnAcceptPressed() {
    // The callback is taken out before it runs, so a second tap, even one during the call, finds
    // nothing to do.
    if (auto accept = std::exchange(onAccept, {})) accept();
}

void ConfirmPurchaseMenu::OnCancelPressed() {
    if (auto cancel = std::exchange(onCancel, {})) cancel();
    Close();
}

void ConfirmPurchaseMenu::Close() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (Anim) Anim->Play("Outro");
    // With an animator the menu is popped only after 0.25, which leaves time for the outro to be
    // seen; without one it goes at once.
    MenuManager->PopMenu(&Object(), Anim ? 0.25f : 0);
}

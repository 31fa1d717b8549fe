/*
 * Runs a popup with two buttons, each of which leads to Close with the callback that Init stored
 * for it. Close starts the outro, takes the popup off the menus and then gives the answer.
 */
#include "board/screens/accept_decline_controller.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"

static const Register<AcceptDeclineController> registered("AcceptDeclineController");

void AcceptDeclineController::Describe(Fields& fields) {
    ENGINE_FIELDS(TextLabel, MyCanvas);
    fields("PlayOnPressed", &AcceptDeclineController::PlayOnPressed);
    fields("CloseButtonPressed", &AcceptDeclineController::CloseButtonPressed);
}

void AcceptDeclineController::Init(Callback accept, Callback decline, const std::string& text) {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    if (accept) _acceptCallback = std::move(accept);
    if (decline) _declineCallback = std::move(decline);
    CGUtil::SetText(TextLabel, text);
    // Without a canvas just the camera and the fitting are skipped; text and callbacks are already
    // in place.
    if (!MyCanvas) return;
    MyCanvas->Viewer = CameraManager->GetUICamera();
    MyCanvas->Fit();
}

void AcceptDeclineController::PlayOnPressed() { Close(_acceptCallback); }
void AcceptDeclineController::CloseButtonPressed() { Close(_declineCallback); }

void AcceptDeclineController::Close(const Callback& answer) {
    // The answer may destroy the popup, and a failure in it must not keep it open.
    auto call = answer;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Object().Find<engine::Animator>()->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
    // The answer is given in the same call, without waiting for the outro. A button without a
    // callback simply closes the popup.
    if (call) call();
}

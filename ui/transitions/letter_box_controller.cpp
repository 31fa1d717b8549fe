/*
 * Shows the letterbox bars during a dialog and removes them when either of two events reports its
 * end. If no action is running any more, OnUpdate removes them without waiting for an event.
 */
#include "ui/transitions/letter_box_controller.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/animation/animator.h"
#include "engine/ui/canvas.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"

static const Register<LetterBoxController> registered("LetterBoxController");

void LetterBoxController::Describe(Fields& fields) { ENGINE_FIELDS(MainAnim, MainCanvas); }

void LetterBoxController::OnCreated() {
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
    GlobalEvent->DialogSequenceEnded.Register(this, &LetterBoxController::Remove);
    GlobalEvent->LetterBoxComplete.Register(this, &LetterBoxController::Remove);
}

void LetterBoxController::OnUpdate() {
    if (_removed || GameManager->HasAction()) return;
    Log::Warning(this, "Letterbox menu left in limbo. Removing itself.");
    Remove();
}

void LetterBoxController::Remove() {
    constexpr float seconds = 0.5f;
    // Both events and OnUpdate can lead here, so only the first call plays the animation and
    // schedules the closing.
    if (std::exchange(_removed, true)) return;
    GlobalEvent->DialogSequenceEnded.UnRegister(this, &LetterBoxController::Remove);
    if (MainAnim) MainAnim->Play("LetterBoxingOut");
    // The menu stays for half a second, giving the bars time to move out.
    engine::After(&Object(), seconds, [this] { MenuManager->PopMenu(&Object()); });
}

void LetterBoxController::OnDestroyed() {
    GlobalEvent->DialogSequenceEnded.UnRegister(this, &LetterBoxController::Remove);
    GlobalEvent->LetterBoxComplete.UnRegister(this, &LetterBoxController::Remove);
}

/*
 * Plays the leaves closing and opening through the shared menu and animation helpers of the base.
 */
#include "ui/transitions/leaves_transition_controller.h"
#include "core/constants/menus.h"

static const Register<LeavesTransitionController> registered("LeavesTransitionController");

Ref<LeavesTransitionController> LeavesTransitionController::initMenu() {
    return Open<LeavesTransitionController>(GameConst::Menu_LeavesTransitionMenu);
}

float LeavesTransitionController::PlayIntro(Callback callback, float duration) {
    // The menu stays open after the intro, keeping the screen covered until the outro.
    if (auto view = initMenu())
        view->Play("LeavesTransitionIntro", std::move(callback), duration);
    else
        callback();
    return duration;
}

float LeavesTransitionController::PlayOutro(Callback callback, float duration) {
    // Closes the menu before the callback; without a view the callback comes immediately.
    if (auto view = initMenu())
        view->PlayAndClose("LeavesTransitionOutro", std::move(callback), duration);
    else
        callback();
    return duration;
}

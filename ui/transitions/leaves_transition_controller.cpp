#include "ui/transitions/leaves_transition_controller.h"
#include "core/constants/menus.h"
#include "core/util/display.h"
#include "engine/animation/animator.h"
#include "ui/menu_manager.h"

static const Register<LeavesTransitionController> registered("LeavesTransitionController");

float LeavesTransitionController::Play(std::string_view animation, Callback callback, float duration) {
    auto view = Open<LeavesTransitionController>(GameConst::Menu_LeavesTransitionMenu);
    if (!view) {
        callback();
        return duration;
    }
    CGUtil::PlayAnimScaled(view->Object().Find<engine::Animator>(), animation, duration);
    engine::After(&view->Object(), duration, std::move(callback));
    return duration;
}

float LeavesTransitionController::PlayIntro(Callback callback, float duration) {
    return Play("LeavesTransitionIntro", std::move(callback), duration);
}
float LeavesTransitionController::PlayOutro(Callback callback, float duration) {
    // The menu goes first, since the callback may begin the next transition.
    auto close = [callback = std::move(callback)] {
        MenuManager->PopNow(GameConst::Menu_LeavesTransitionMenu);
        callback();
    };
    return Play("LeavesTransitionOutro", std::move(close), duration);
}

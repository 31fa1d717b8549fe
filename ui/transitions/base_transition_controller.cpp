/*
 * Gives the transition views their common parts: opening the menu, fitting the background to the
 * camera and playing an animation with a callback after it. An outro goes through PlayAndClose,
 * which wraps the callback so that the menu closes first.
 */
#include "ui/transitions/base_transition_controller.h"
#include "core/util/display.h"
#include "engine/animation/animator.h"
#include "ui/menu_manager.h"

void BaseTransitionController::Describe(Fields& fields) { ENGINE_FIELDS(Background, TransitionCamera); }

void BaseTransitionController::FitBackgroundToScreen() {
    if (!Background || !TransitionCamera) return;
    auto size = Background->WorldBounds().size;
    // Size is half the height that the camera sees. With size 5 and aspect 2 the view is 20 by 10,
    // so a background of 4 by 5 is scaled by 5 and 2.
    float height = 2 * TransitionCamera->Size, width = height * TransitionCamera->Aspect();
    bool hasSize = size.x > 0 && size.y > 0;
    Background->Object().SetLocalScale(hasSize ? Vector3(width / size.x, height / size.y, 1) : Vector3(1, 1, 1));
}

Ref<SceneObject> BaseTransitionController::OpenMenu(std::string_view menuName) {
    // No other camera sees that place.
    return MenuManager->PushMenu(menuName, Vector3(0, 100, 0), {}, 0, true);
}

void BaseTransitionController::Play(std::string_view animation, Callback callback, float duration) {
    CGUtil::PlayAnimScaled(Object().FindBelow<engine::Animator>(), animation, duration);
    // The callback follows the given duration, not the end of the animation.
    engine::After(&Object(), duration, std::move(callback));
}

void BaseTransitionController::PlayAndClose(std::string_view animation, Callback callback, float duration) {
    auto close = [this, callback = std::move(callback)] {
        MenuManager->PopMenu(&Object());
        callback();
    };
    Play(animation, std::move(close), duration);
}

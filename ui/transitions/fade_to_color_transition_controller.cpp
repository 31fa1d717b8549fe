/*
 * Fades a single-coloured background in and out by changing its alpha. PlayIntro leaves the menu
 * open and opaque, and PlayOutro fades it away and removes the menu before calling back.
 */
#include "ui/transitions/fade_to_color_transition_controller.h"
#include "core/constants/menus.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"

static const Register<FadeToColorTransitionController> registered("FadeToColorTransitionController");

Ref<FadeToColorTransitionController> FadeToColorTransitionController::View() {
    auto view = Open<FadeToColorTransitionController>(GameConst::Menu_FadeToColorTransitionMenu);
    // A view without a background counts as none, so the callers can use Background unchecked.
    return view && view->Background ? view : nullptr;
}

void FadeToColorTransitionController::Fade(float from, float to, float duration, Callback callback) {
    // A fade still running would set the alpha against the new one.
    engine::CancelTweens(&Object());
    engine::Schedule
        ->Value(&Object(), from, to, duration,
                [this](float alpha) {
                    if (Background) Background->SetAlpha(alpha);
                })
        .Then(&Object(), std::move(callback));
}

void FadeToColorTransitionController::PlayIntro(Callback callback, Color color, float duration) {
    if (!TransitionManager::HasTransition())
        return Log::Error("TransitionManager", "Transition must only be triggered via TransitionManager");
    auto view = View();
    if (!view) return callback();
    // With a duration of 0 the colour is opaque at once and the callback comes before this
    // returns; otherwise the fade starts from invisible.
    view->Background->SetTint(color.WithAlpha(duration == 0 ? 1 : 0));
    if (duration == 0) return callback();
    view->Fade(0, 1, duration, std::move(callback));
}

void FadeToColorTransitionController::PlayOutro(Callback callback, Color color, float duration) {
    auto view = View();
    if (!view) return callback();
    // Starts from full cover, even if the menu was only opened now.
    view->Background->SetTint(color.WithAlpha(1));
    view->Fade(1, 0, duration, [callback = std::move(callback)] {
        MenuManager->PopNow(GameConst::Menu_FadeToColorTransitionMenu);
        callback();
    });
}

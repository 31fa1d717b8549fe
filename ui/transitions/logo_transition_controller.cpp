/*
 * Plays the two halves of a screen transition on one menu, which the intro opens and the outro
 * plays and closes. Each half gets the menu from initMenu, starts its sound and hands the callback
 * to the animation. Without a menu the callback runs at once, so that whoever waits for it still
 * goes on.
 */
#include "ui/transitions/logo_transition_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"

static const Register<LogoTransitionController> registered("LogoTransitionController");

// With false, a menu that isn't open gives an empty reference, so an outro doesn't open one just
// to close it.
Ref<LogoTransitionController> LogoTransitionController::initMenu(bool createIfNotFound) {
    if (!createIfNotFound && !MenuManager->GetMenu(GameConst::Menu_LogoTransitionMenu)) return {};
    return Open<LogoTransitionController>(GameConst::Menu_LogoTransitionMenu);
}

float LogoTransitionController::PlayIntro(Callback callback, float duration) {
    if (!TransitionManager::HasTransition()) {
        Log::Error("TransitionManager", "Transition must only be triggered via TransitionManager");
        return duration;
    }
    if (auto view = initMenu(true)) {
        SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_CLOSE);
        view->Play("TransitionIntro", std::move(callback), duration);
    } else {
        callback();
    }
    return duration;
}

float LogoTransitionController::PlayOutro(Callback callback, float duration) {
    if (auto view = initMenu(false)) {
        SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_OPEN);
        view->PlayAndClose("TransitionOutro", std::move(callback), duration);
    } else {
        callback();
    }
    return duration;
}

void LogoTransitionController::PlayTransitionComplete(Callback callbackIntro, Callback callbackOutro) {
    constexpr float seconds = 0.5f;
    auto view = initMenu(true);
    if (!view) return;
    // PlayIntro starts here, while the arguments are evaluated, and its answer of 0.5 seconds is
    // the delay before the outro.
    engine::After(&view->Object(), PlayIntro(callbackIntro, seconds), [=] {
        callbackIntro();
        PlayOutro(callbackOutro, seconds);
    });
}

#pragma once
#include "ui/transitions/base_transition_controller.h"

// The game's name comes up over its meadow.
class LogoTransitionController : public BaseTransitionController {
public:
    // Both answer the duration. Outside of a transition an intro is refused, and nobody is called.
    static float PlayIntro(Callback callback, float duration);
    static float PlayOutro(Callback callback, float duration);

    // Closes and opens in one go. The first callback may come twice.
    static void PlayTransitionComplete(Callback callbackIntro, Callback callbackOutro);

private:
    static Ref<LogoTransitionController> initMenu(bool createIfNotFound);
};

#pragma once
#include "ui/transitions/base_transition_controller.h"

// The screen turns into one colour, and back.
class FadeToColorTransitionController : public BaseTransitionController {
public:
    // The colour's own alpha doesn't count. Where there is no view the callback comes at once.
    static void PlayIntro(Callback callback, Color color, float duration);
    static void PlayOutro(Callback callback, Color color, float duration);

private:
    static Ref<FadeToColorTransitionController> View();
    void Fade(float from, float to, float duration, Callback callback);
};

#pragma once
#include "ui/transitions/base_transition_controller.h"

// Boughs close over the screen from both sides, and open again.
class LeavesTransitionController : public BaseTransitionController {
public:
    // Both answer the duration.
    static float PlayIntro(Callback callback, float duration);
    static float PlayOutro(Callback callback, float duration);

private:
    static Ref<LeavesTransitionController> initMenu();
};

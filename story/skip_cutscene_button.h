#pragma once
#include "core/engine.h"

namespace engine {
class Label;
class UIRect;
}

// Lets the player skip a cutscene or a story: Menus/SkipCutscene. In a story it shows itself when a skippable step
// lasts a while, and goes when there is nothing left to skip.
class SkipCutsceneButton : public Component {
public:
    // None while there is no button.
    static Ref<SkipCutsceneButton> instance();

    // Brings it to a story, if that may be skipped and there is none yet.
    static void CheckSkipMenu();

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

    // What the button calls.
    void Skip();

    // The same where there is no button.
    static void StaticSkip();

    // As wide as the text on it.
    Ref<engine::UIRect> SkipRect;
    Ref<engine::Label> SkipLabel;

private:
    void Show(bool show);
    float _revealTimer = 0, _revealDelay = 2;
};

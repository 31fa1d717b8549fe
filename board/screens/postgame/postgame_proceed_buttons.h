#pragma once
#include "core/engine.h"

namespace engine {
class Button;
class Label;
class UIRect;
}

// The ways out of the win screen. They rise into view after a while, and sink again when one of them was pressed.
class PostgameProceedButtons : public Component {
public:
    ENGINE_INNER_ENUM(ProceedOption, Continue, Both, MustReturn, ReturnForTask)

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void AnimateOut();

    // Those that haven't come yet are no longer needed.
    void StayAway() { CancelCalls(&PostgameProceedButtons::animateIn); }

    // What the player can do after the last finished level. Prepares the button of the next level.
    ProceedOption GetProceedOption();

    // The panel that moves.
    Ref<engine::UIRect> rt;

    Ref<engine::Label> ContinueText, LevelNumber;
    Ref<SceneObject> ThornvaleParent, NextLevelParent, ContinueParent;
    Ref<engine::Button> ThornvaleButton, NextLevelButton, ContinueButton;
    Ref<SceneObject> HardModeBtn, SuperHardModeBtn, TaskReadyGlow;

private:
    void Dress(ProceedOption option);
    void animateIn();
    int _level = 0;
};

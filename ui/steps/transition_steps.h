#pragma once
#include "core/engine.h"
#include "ui/steps/common_steps.h"
#include "ui/transition_manager.h"

// Cover the screen, and uncover it again, around what nobody shall see:
//     machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
//     machine->Chain(std::make_shared<ActionExitBoardMode>());
//     machine->Chain(std::make_shared<ActionTransitionOutro>());

class ActionTransitionIntro : public ActionSkippable {
public:
    explicit ActionTransitionIntro(TransitionType type, Color color = {0, 0, 0, 1}) : _type(type), _color(color) {}

    // Fades to a colour.
    explicit ActionTransitionIntro(Color color) : ActionTransitionIntro(TransitionType::FADE, color) {}

    void OnEnter() override;
    void OnUpdate() override;

private:
    bool _hasBegun = false;
    TransitionType _type;
    Color _color;
};

// Starts the game anew from its first scene. The title stands again before a player who hasn't started yet.
void ReturnToSplash();

// It waits until nothing loads any more.
class ActionTransitionOutro : public FSMBase {
public:
    // Without waiting the next step begins while the screen opens.
    explicit ActionTransitionOutro(bool waitAnim = true) : _waitAnim(waitAnim) {}
    void OnUpdate() override;

private:
    bool _hasBegun = false, _waitAnim;
};

#pragma once
#include "animals/base_animal_animations.h"

// The player's animals on the stages before and after a level.

// Drops in when it comes, and jumps out when another takes its place.
class PregameAnimalAnimations : public BaseAnimalAnimations {
public:
    void OnStart() override { DropIn(); }
    void DropIn() { PlayAnim("INT_Pregame_Intro_01"); }
    void JumpOut() { PlayAnim("INT_Pregame_Exit_01"); }
};

// Opens a box.
class PostgameAnimalAnimations : public BaseAnimalAnimations {
public:
    void PlayOpenBox() { PlayAnim("CS_Open_Box_Intro_01"); }
    void PlayOpenBoxEnd() { PlayAnim("CS_Open_Box_End_01"); }
};

// Tells the whole game that an animation has ended, once each time it plays: so many seconds before its end, or when
// another takes over.
class OnAnimationExitEvent : public engine::StateHook {
public:
    void Describe(Fields& fields) override;
    void OnEntered(engine::Animator&, int) override { _exited = false; }
    void OnUpdated(engine::Animator&, int) override;
    void OnLeft(engine::Animator&, int) override { Report(); }

    std::string AnimName;
    float ExitOffset = 0;

private:
    void Report();
    bool _exited = false;
};

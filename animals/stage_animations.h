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

// Opens a box. Before it slides out of the picture it waves.
class PostgameAnimalAnimations : public BaseAnimalAnimations {
public:
    void Describe(Fields& fields) override;
    void PlayIdle() { PlayAnim("INT_Idle_Loop"); }
    void WaveGoodbye();
    void PlayOpenBox() { PlayAnim("CS_Open_Box_Intro_01"); }
    void PlayOpenBoxEnd() { PlayAnim("CS_Open_Box_End_01"); }
};

// These hooks tell the whole game how far an animal is. Each has a name by which listeners know it.

// An animation begins.
class OnAnimationEnterEvent : public engine::StateHook {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(AnimName); }
    void OnEntered(engine::Animator&, int) override;
    std::string AnimName;
};

// The animal does something else from now on.
class ChangeAnimationState : public engine::StateHook {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(StateName); }
    void OnEntered(engine::Animator&, int) override;
    std::string StateName;
};

// It is poked. Whoever lets it play that state says which sound that makes, and which animal it is.
class OnInteractPoke : public engine::StateHook {
public:
    void OnEntered(engine::Animator&, int) override;
    std::string SoundEffectName, AnimalName;
};

// Tells that an animation has ended, once each time it plays: so many seconds before its end, or when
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

#pragma once
#include "animals/animal_visit.h"
#include "animals/base_animal_animations.h"
#include "animals/care/animal_interact_manager.h"

// Plays the animal of a visit. Its animator reports what it does (ChangeAnimationState), since some wishes count only
// while it is idle.
class InteractAnimalAnimations : public BaseAnimalAnimations {
public:
    using ToyType = AnimalInteractManager::ToyType;
    static constexpr auto PARAM_LOOKAT = "Int_LookAt", BLEND_EYES_X = "Int_EyeTrackBlendX",
                          BLEND_EYES_Y = "Int_EyeTrackBlendY", PARAM_DRESSUP = "DressUpState";
    static constexpr auto STATE_IDLE = "Idle", STATE_GREETING = "Greeting", STATE_PETTING = "Petting",
                          STATE_WASHING = "Washing";

    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void PlayIdle();

    // ------------------------------------------------------------------ Fingers
    // Only an idle animal minds. The sound is that of the audio catalogue.
    void Poke(const std::string& soundEffect);

    // Answers whether it lets itself be stroked.
    bool Rub();
    void EndRub();

    // ------------------------------------------------------------------ Washing
    void Scrub();
    void PlayMidWashIdle();
    void Rinse();
    void EndRinse();

    // ------------------------------------------------------------------ Food, toys and clothes
    void OpenMouthForFood();
    void Eat();
    void PlayWithToy(ToyType toy);
    void DoneWithBall();
    void BallFinale();

    // A new figure of the animal does so when it comes.
    void ReactGood(bool onEntry);

    // False when nobody is seen who could do it, so that nobody waits for its end.
    bool ReactNewOutfit();
    bool WaveGoodbye();

    // Its eyes follow a place on the screen, in shares of it.
    void LookAt(Vector2 place);
    void StopLooking();

    std::string CurrentAnimationState = STATE_IDLE, EnterAnimation = "INT_Greeting";

    // The player has had enough of the visit.
    bool IsSkipped = false;

protected:
    void registerForEvents() override;
    void unregisterForEvents() override;

private:
    void StateChanged(const std::string& state) { CurrentAnimationState = state; }
    void OnSkateboardActivated();
    void OnSkipped() { IsSkipped = true; }
    void Wash(std::string_view animation, float fadeSeconds);
    void WaitForFoam();

    // What it plays while it is washed.
    std::string_view _washing;
};

// Moves the eyes of a figure by the numbers that InteractAnimalAnimations gives to its animator, beside which it stands.
class FollowingEyes : public Component {
public:
    void OnCreated() override;
    void OnLateUpdate() override;

private:
    Ref<SceneObject> _eyes;
    Vector3 _rest;
    Vector2 _look;
};

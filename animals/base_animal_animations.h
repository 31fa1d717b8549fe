#pragma once
#include "animals/animal_base.h"

// Plays the animations of an animal by the names of its animator's states, and drives its parameters. Without an animal
// or an animator nothing happens, and all values are 0.
class BaseAnimalAnimations : public Component {
public:
    void OnDestroyed() override;

    // The animal on this object, or the nearest above.
    Ref<AnimalBase> Animal();

    // False when the animal has no such state, or isn't shown. A random start keeps animals from moving as one.
    virtual bool PlayAnim(std::string_view animation, float fadeSeconds = 0.1f, bool randomize = false);
    bool animCheck(std::string_view animation);

    virtual void PauseAnimation() { SetSpeed(0); }
    virtual void ResumeAnimation() { SetSpeed(1); }

    void SetBool(std::string_view parameter, bool value);
    void SetInt(std::string_view parameter, int value);
    void SetFloat(std::string_view parameter, float value);
    void SetTrigger(std::string_view parameter);
    void ResetTrigger(std::string_view parameter);
    bool GetBool(std::string_view parameter);
    int GetInt(std::string_view parameter);
    float GetFloat(std::string_view parameter);

protected:
    // What the animal answers to. Derived classes register when they start; the end comes by itself.
    virtual void registerForEvents() {}
    virtual void unregisterForEvents() {}

private:
    Ref<engine::Animator> Anim() { return Animal() ? Animal()->Anim() : nullptr; }
    void SetSpeed(float speed);
    Ref<AnimalBase> _animal;
};

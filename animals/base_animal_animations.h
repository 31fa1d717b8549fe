#pragma once
#include "animals/animal_base.h"

// Plays the animations of an animal by the names of its animator's states.
class BaseAnimalAnimations : public Component {
public:
    // The animal on this object, or the nearest above.
    Ref<AnimalBase> Animal();

    // False when the animal has no such state, or isn't shown. A random start keeps animals from moving as one.
    bool PlayAnim(std::string_view animation, float fadeSeconds = 0.1f, bool randomize = false);

    void SetBool(std::string_view parameter, bool value);
    bool GetBool(std::string_view parameter);

private:
    Ref<AnimalBase> _animal;
};

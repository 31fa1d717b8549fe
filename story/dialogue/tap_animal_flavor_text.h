#pragma once
#include "core/engine.h"

// Stands for an animal in the world. Who taps it hears one of its five lines ("tap_lion_01"), once the story is past a
// chapter.
class TapAnimalFlavorText : public Component {
public:
    void Describe(Fields& fields) override;
    void OnTouchUp();
    const std::string& GetAnimalName() const { return Animal; }

    std::string Animal;
    int Chapter = 0;

private:
    bool canTouch() const;
    bool IsUnlocked() const;
};

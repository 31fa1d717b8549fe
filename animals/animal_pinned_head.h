#pragma once
#include "core/engine.h"

namespace engine {
class Body;
class Hinge;
class Sprite;
}

// The head of an animal that hangs from a pin and swings.
class AnimalPinnedHead : public Component {
public:
    void Describe(Fields& fields) override;
    void OnUpdate() override;

    // Shows the animal's head, and its worried one before hard levels.
    void Init(std::string_view animalName);
    void Nudge();
    void Close();

    Ref<engine::Sprite> AnimalSpriteRenderer, PinSpriteRenderer;
    Ref<engine::Body> Rb;
    Ref<engine::Hinge> Hinge;

    // The strongest push.
    float Impulse = 1;

private:
    void Fade(float from, float to);
};

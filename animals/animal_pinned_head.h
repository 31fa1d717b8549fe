#pragma once
#include "core/engine.h"

namespace engine {
class Body;
class Hinge;
class Picture;
class Sprite;
}

// What is below the head of an animal.
struct PinnedBust {
    std::string Animal;
    std::shared_ptr<engine::Picture> Picture;
    void Describe(Fields& fields);
};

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

    // Who has none is only a head.
    std::vector<PinnedBust> Busts;
    Ref<engine::Body> Rb;
    Ref<engine::Hinge> Hinge;

    // The strongest push.
    float Impulse = 1;

private:
    void Fade(float from, float to);
};

#pragma once
#include "core/engine.h"

namespace engine {
class Body;
class Hinge;
class Picture;
class Sprite;
}

struct AnimalData;

// What is below the head of an animal, and where a hat sits on that.
struct PinnedBust {
    std::string Animal;

    // The whole clothes that it shows. Such a bust stands before the plain one of its animal.
    std::string Outfit;
    std::shared_ptr<engine::Picture> Picture;
    Vector2 Hat{0.45f, 1.84f};
    float HatSize = 2;

    // Large ears need to be smaller and further from what stands beside them.
    float Size = 1, Left = 0;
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
    void PutOnHat(const AnimalData& animal, const PinnedBust& bust);
    void Fade(float from, float to);
};

#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Label;
}

// Lets a reward fly to its counter in pieces, while the number that it leaves counts down. What it makes goes with it.
class RewardFlights : public engine::Owner {
public:
    struct Way {
        Vector3 start, end;

        // The number, and the reward to which it belongs.
        Ref<engine::Label> counter;
        Ref<SceneObject> reward;

        // The model of what flies.
        Ref<SceneObject> flyer;
    };

    // However many there are, no more than mostFlights fly: one in every part of totalDuration.
    void Dispense(int rewards, float flyDuration, float totalDuration, int mostFlights, const Way& way,
                  std::function<void()> landed);
    ~RewardFlights();

private:
    void Fly(const Way& way, float duration);
    std::vector<Ref<SceneObject>> _generatedObjects;
};

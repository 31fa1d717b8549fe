#pragma once
#include "board/screens/event_badges.h"
#include <functional>
#include <memory>
#include <vector>

namespace engine {
class Label;
class Picture;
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

    // A copy of the model flies from a place to the badge, which then shows what it has gained.
    void FlyMedal(const Ref<SceneObject>& model, std::shared_ptr<engine::Picture> medal, Vector3 start,
                  const Ref<MedalBadge>& badge);

private:
    Ref<SceneObject> MakeFlyer(const Ref<SceneObject>& model);
    void Fly(const Ref<SceneObject>& flyer, Vector3 start, Vector3 end, float duration, std::function<void()> landed);
    std::vector<Ref<SceneObject>> _generatedObjects;
};

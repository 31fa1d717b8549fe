#pragma once
#include "core/engine.h"

namespace engine {
class Emitter;
class Picture;
class Sprite;
}

// How far a flight bows out to the side on its way.
ENGINE_ENUM(ArcType, HalfSin, Custom)

// A reward pops up, hovers, and flies to where it is counted:
//     fly->SetIcon(coin);
//     fly->Destination = counter;
//     fly->StartAnimation();
// Part of an effect, which it destroys a second after it has landed.
class IconFly : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { StartAnimation(); }

    // Begins anew.
    void StartAnimation();
    void SetIcon(std::shared_ptr<engine::Picture> sprite);
    void EndAnimation();

    // In the world. It may move while the reward is on its way.
    Vector3 Destination;

    // Seconds. The hover's speed is the time from its highest to its lowest point.
    float ScaleDuration = 0.3f, HoverDuration = 1, FlyDuration = 3, HoverSpeed = 0.5f;

    // After it has popped up, and when it lands.
    float StartScaleAmount = 1.5f, EndScaleAmount = 0.5f;
    float HoverAmount = 0.25f;

    // To the left of its way, in units of the world.
    ArcType Arc = ArcType::HalfSin;
    float ArcAmount = 0;
    engine::Curve CustomArc;

    // What hovers, what flies, and what is seen at its end and its beginning.
    Ref<SceneObject> IconOffset;
    Ref<engine::Sprite> Icon;
    Ref<engine::Emitter> ImpactEffect, LaunchEffect;

private:
    void Fly();
    float BowAt(float share) const;
};

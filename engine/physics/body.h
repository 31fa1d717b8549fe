#pragma once
#include "engine/base/global.h"
#include "engine/scene/component.h"

// What falls, swings and can be pushed: a head on its pin, a picture on a spring.

namespace engine {

struct PhysicsSettings {
    // Units per second².
    Vector3 Gravity{0, -9.81f, 0};
};
inline constinit Global<PhysicsSettings> Physics;

// Gives its object a weight. It moves before the updates of each frame, equally far at any frame rate, and goes along
// with its parent. Nothing stops it but what it hangs from: a Hinge or a Spring on the same object.
class Body : public Component {
public:
    void Describe(Fields& fields) override;

    // A push of 1 moves a mass of 1 at one unit per second.
    float Mass = 1;

    // What it loses of its speed: at 1 nearly two thirds within a second.
    float Drag = 0;

    bool UseGravity = true;

    // Where its weight lies, in its object's coordinates. There it is pushed.
    Vector3 Center;

    Vector3 Velocity;

    void AddImpulse(Vector3 impulse);

    // For as long as the present frame or fixed step, so call it in each.
    void AddForce(Vector3 force);

    void Move(float seconds);

private:
    Vector3 Acceleration(Vector3 center, const class Spring* spring) const;
    void Swing(const class Hinge& hinge, const Spring* spring, float seconds);
    void Fly(const Spring* spring, float seconds);
};

// Pins a body to the place where its anchor lies, so that it swings around it. Whoever moves the object or the anchor
// moves the pin.
class Hinge : public Component {
public:
    void Describe(Fields& fields) override;

    // In the object's coordinates.
    Vector3 Anchor;

    Vector3 Axis{0, 0, 1};
};

// Hangs a body from another object.
class Spring : public Component {
public:
    void Describe(Fields& fields) override;
    Ref<SceneObject> From;

    // The length at which it neither pulls nor pushes.
    float Length = 0;

    // The force for each unit beyond that length.
    float Strength = 10;

    // The force against each unit per second by which the length changes.
    float Damping = 0.2f;

    Vector3 ForceOn(const Body& body, Vector3 center) const;
};
}

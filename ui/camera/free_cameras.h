#pragma once
#include "core/engine.h"
#include "engine/input/input.h"

namespace engine {
class Body;
class Camera;
class UIRect;
}

// Flies freely over the world, for whoever makes pictures of it: with two thumb sticks on a phone, else with keys and the
// mouse. It is part of the rig of the world's camera, which keeps it switched off.
class ControllableCamera : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void CloseGuide();

    Ref<engine::Camera> TargetCamera;
    float TranslationVelocity = 2, upDownVelocity = 1, RotationVelocity = 1.5f;

    // The knob and the pad of each stick, which show where the finger went down.
    Ref<SceneObject> VCTrackerL, VCPadL, VCTrackerR, VCPadR;

    // Tells once how it works.
    Ref<SceneObject> CameraGuide;
    bool GuideSeen = false;

    // Where a stick can begin, and the buttons for up and down.
    Ref<engine::UIRect> left, right, topLeft, topRight;

private:
    struct Stick {
        int touchId = -1;
        Vector2 origin, value;
    };
    void ReadKeys();
    void ReadTouches();
    void Follow(Stick& stick, const engine::Touch& touch, const Ref<engine::UIRect>& area, const Ref<SceneObject>& pad,
                const Ref<SceneObject>& knob);
    void Fly();

    bool _isEditor = false;
    Stick _left, _right;
    float _vertical = 0;
};

// A camera with a weight, which the keys W, A, S, D, Q and E push about.
class KeyboardCamera : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(speed); }
    void OnStart() override;
    void OnFixedUpdate() override;
    float speed = 0;

private:
    Ref<engine::Body> rb;
};

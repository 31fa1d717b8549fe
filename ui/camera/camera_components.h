#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"

// Small components for cameras, and for what keeps to them.

// Turns its object towards the camera, as soon as the two differ by a degree.
class CameraBillboard : public Component {
public:
    // Only tips it up and down.
    bool RestrictY = false;

    void Describe(Fields& fields) override { ENGINE_FIELDS(RestrictY); }

    // Otherwise it is the world's.
    void SetCamera(Ref<engine::Camera> camera) { _camera = camera; }
    void OnUpdate() override;

private:
    Ref<engine::Camera> _camera;
};

ENGINE_ENUM(AnchorEdge, Top, Right, Bottom, Left)

// Puts its object on an edge of what the board's camera sees.
class AnchorToCamera : public Component {
public:
    AnchorEdge Anchor = AnchorEdge::Top;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Anchor); }
    void OnStart() override;
};

ENGINE_ENUM(CanvasCamera, BOARD, UI, WORLD)

// Has the canvas on its object drawn by one of the game's cameras.
class CameraForCanvas : public Component {
public:
    CanvasCamera CamType = CanvasCamera::BOARD;
    void Describe(Fields& fields) override { ENGINE_FIELDS(CamType); }
    void OnStart() override;
};

// Lets a camera draw only while no other one does, so that the screen is never left as it was.
class VoidCamera : public Component {
public:
    Ref<engine::Camera> Fallback;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Fallback); }
    void OnLateUpdate() override;

private:
    std::vector<Ref<engine::Camera>> _enabled;
};

// What the camera on its object sees takes no presses.
class CameraDefaults : public Component {
public:
    void OnCreated() override;
};

#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"
#include <optional>

// Moves the camera of its object over the land: one finger drags, the wheel zooms. What lies under the finger stays
// there. For scenes that are looked at; it sees the land from +z, as all of the world is seen.
class DragCamera : public Component {
public:
    // How far the camera may be from the place that it looks at, in units.
    float Nearest = 12, Farthest = 26;

    // The land that may be seen: x and z of its lower corner, width and depth. Fog lies beyond its far end.
    engine::Rect Area{-29, -11, 58, 27};

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    // Where the land lies below a point of the screen. None for a point in the sky.
    std::optional<Vector3> LandAt(Vector2 point) const;

    void Zoom(float steps);

    // Moves the camera until a place of the land lies below a point of the screen.
    void Bring(Vector3 place, Vector2 point);

    void StayInArea();

    Ref<engine::Camera> _camera;

    // The finger that is down, and the place that it holds.
    int _finger = -1;
    std::optional<Vector3> _held;
};

#pragma once
#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/component.h"

namespace engine {

// Lets its object walk over the navigation mesh: around water and all that stands in the way, and past other walkers.
class Walker : public Component {
public:
    void Describe(Fields& fields) override;

    // In units a second, and by how much it changes in a second.
    float Speed = 3.5f, Acceleration = 10;

    // How fast the object turns to where it goes, in degrees a second. At 0 its rotation is left alone, as a picture
    // wants it that faces the camera.
    float TurnSpeed = 0;

    // How near to its target it may stop.
    float StoppingDistance = 0;

    // The room that it takes beside other walkers. The mesh already keeps it off everything else.
    float Radius = 0.5f;

    // How far from the mesh a target may lie, and the walker itself. It then goes to the nearest point.
    float Reach = 2;

    // Whether it may go straight from one place to another where it steps aside for somebody. None allows all that lies
    // on the mesh.
    std::function<bool(Vector2 from, Vector2 to)> MayStray;

    // Sets out for a place. False, and it goes on as before, when the mesh is out of reach.
    bool GoTo(Vector3 place);

    void Stop();
    bool IsWalking() const { return !_way.empty(); }

    // Whether the last way led to the place that it was asked for. Otherwise the walker goes as near as it can.
    bool WayComplete() const { return _isComplete; }

    // The corners that lie ahead, as x and z.
    const std::vector<Vector2>& Way() const { return _way; }

    // Where the last way ends.
    Vector3 Target() const { return _target; }

    // Along the way, in units.
    float DistanceLeft() const;

    // In units a second.
    Vector3 Velocity() const { return _velocity; }

    void OnUpdate() override;
    void OnDisabled() override { _velocity = {}; }

private:
    // False, and all stays as it was, when the mesh is out of reach.
    bool FindWay();

    // Goes on along the way and answers the place reached.
    Vector2 StepAlong(float length);
    Vector2 PastOthers(Vector2 place, float step) const;

    // The place it was asked to go to, and the end of the way there.
    Vector3 _asked, _target;

    std::vector<Vector2> _way;

    // On which the way was found.
    std::shared_ptr<const NavigationMesh> _mesh;

    bool _isComplete = false;
    float _speed = 0;
    Vector3 _velocity;
};
}

#pragma once
#include "engine/base/math.h"
#include <memory>
#include <span>

namespace engine {
class Mesh;
}

namespace CGUtil {

// How far a point lies outside a box. It is 0 inside.
float DistFromBox(float x, float y, float width, float height, engine::Vector2 center);

// Brings a value into 0 to range. In a loop -1 is the last one.
int ClampLoop(bool loop, int range, int value);

// A ribbon along points, twice `width` wide, flat on the ground. Its texture runs over it `vscale` times. None for
// fewer than 4 points.
std::shared_ptr<engine::Mesh> GenerateLineMesh(std::span<const engine::Vector3> points, float width, float vscale,
                                               bool closed);

// Rays are lines: what lies behind their start is hit as well. Their directions have the length 1.
bool RayIntersectCircle(engine::Vector3 start, engine::Vector3 direction, engine::Vector3 center, float radius,
                        engine::Vector3 (&points)[2]);

// Hits the mesh from the front only.
bool RayVsMesh(const std::shared_ptr<engine::Mesh>& mesh, engine::Vector3 origin, engine::Vector3 direction,
               engine::Vector3& hit);

bool PointInsideTriangle(engine::Vector3 p, engine::Vector3 a, engine::Vector3 b, engine::Vector3 c);

// The rotation turned round by half a circle.
inline engine::Quaternion MayaToKivo180(engine::Quaternion rotation) {
    return rotation * engine::AngleAxis(-180, {0, 1, 0});
}
}

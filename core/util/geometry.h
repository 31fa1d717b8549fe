#pragma once
#include "engine/base/math.h"
#include <memory>
#include <span>

namespace engine {
class Mesh;
}

namespace CGUtil {

// 0 inside
float DistFromBox(float x, float y, float width, float height, engine::Vector2 center);
// into 0 to range; in a loop -1 is the last
int ClampLoop(bool loop, int range, int value);

// A ribbon along points, twice `width` wide, flat on the ground. Its texture runs over it `vscale` times. None for
// fewer than 4 points.
std::shared_ptr<engine::Mesh> GenerateLineMesh(std::span<const engine::Vector3> points, float width, float vscale,
                                               bool closed);

// Rays are lines: what lies behind their start is hit as well. Their directions have the length 1.
bool RayIntersectCircle(engine::Vector3 start, engine::Vector3 direction, engine::Vector3 center, float radius,
                        engine::Vector3 (&points)[2]);
// from the front
bool RayVsMesh(const std::shared_ptr<engine::Mesh>& mesh, engine::Vector3 origin, engine::Vector3 direction,
               engine::Vector3& hit);
bool PointInsideTriangle(engine::Vector3 p, engine::Vector3 a, engine::Vector3 b, engine::Vector3 c);

// turned round
inline engine::Quaternion MayaToKivo180(engine::Quaternion rotation) {
    return rotation * engine::AngleAxis(-180, {0, 1, 0});
}
}

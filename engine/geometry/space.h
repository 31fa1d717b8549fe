#pragma once
#include "engine/base/math.h"

namespace engine {

// Where something looks or points: from a place on, in a direction of the length 1. Without a direction it meets
// nothing.
struct Ray {
    Vector3 origin, direction;
    Vector3 At(float distance) const { return origin + direction * distance; }
};

// How far along a ray a box begins: below 0 for a ray that starts inside, infinite for one that misses it.
float DistanceTo(const Ray& ray, Vector3 low, Vector3 high);

// The bounds of what fills `bounds` in the space that a matrix leads from.
Bounds Moved(const Matrix4& matrix, const Bounds& bounds);
}

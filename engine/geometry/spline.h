#pragma once
#include "engine/base/math.h"
#include <vector>

namespace engine {

class Fields;

// Between b and c, on a smooth line that comes from a and goes on to d.
Vector3 CatmullRom(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t);

// A smooth line through points, open or closed to a ring.
class Spline {
public:
    // The point at a share from 0 to 1 of the line. Each stretch between two points takes an equal share. Without
    // points it is zero.
    Vector3 At(float t) const;
    void Describe(Fields& fields);

    std::vector<Vector3> Points;
    bool Closed = false;
};
}

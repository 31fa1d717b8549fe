#include "engine/geometry/space.h"
#include <limits>

namespace engine {

float DistanceTo(const Ray& ray, Vector3 low, Vector3 high) {
    constexpr float endless = std::numeric_limits<float>::infinity();
    float enters = -endless, leaves = endless;
    // Between the two sides that face one axis. Answers false for a ray that runs beside them.
    auto cross = [&](float from, float along, float begin, float end) {
        if (along == 0) return from >= begin && from <= end;
        float one = (begin - from) / along, other = (end - from) / along;
        enters = std::max(enters, std::min(one, other));
        leaves = std::min(leaves, std::max(one, other));
        return true;
    };
    if (!cross(ray.origin.x, ray.direction.x, low.x, high.x) || !cross(ray.origin.y, ray.direction.y, low.y, high.y) ||
        !cross(ray.origin.z, ray.direction.z, low.z, high.z))
        return endless;
    // The factor makes up for rounding where a box is flat.
    return leaves < 0 || enters > leaves * 1.00001f ? endless : enters;
}

Bounds Moved(const Matrix4& matrix, const Bounds& bounds) {
    auto extent = [&](int axis) {
        return std::abs(matrix.m[axis]) * bounds.size.x + std::abs(matrix.m[4 + axis]) * bounds.size.y +
               std::abs(matrix.m[8 + axis]) * bounds.size.z;
    };
    return {matrix.Point(bounds.center), {extent(0), extent(1), extent(2)}};
}
}

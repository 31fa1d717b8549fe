/*
 * Evaluates a smooth line through points: a share of the line picks a stretch, and a cubic through
 * four neighbouring points gives the place on it.
 */
#include "engine/geometry/spline.h"
#include "engine/base/registry.h"

namespace engine {

Vector3 CatmullRom(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t) {
    return b + ((c - a) * t + (2 * a - 5 * b + 4 * c - d) * (t * t) + (3 * (b - c) + d - a) * (t * t * t)) * 0.5f;
}

Vector3 Spline::At(float t) const {
    int count = int(Points.size());
    int stretches = Closed ? count : count - 1;
    if (count < 2) return count ? Points[0] : Vector3();
    // NaN would pass through the clamp, and turning it into an int is undefined.
    float along = std::clamp(std::isnan(t) ? 0 : t, 0.f, 1.f) * float(stretches);
    // With 4 open points, 0.5 gives along 1.5: halfway from point 1 to 2. At 1 the last stretch is
    // kept and ends on its point.
    int from = std::min(int(along), stretches - 1);
    // An open line goes straight on beyond its ends.
    auto point = [&](int index) {
        if (Closed) return Points[std::size_t((index + count) % count)];
        if (index < 0) return 2 * Points[0] - Points[1];
        if (index >= count) return 2 * Points[std::size_t(count - 1)] - Points[std::size_t(count - 2)];
        return Points[std::size_t(index)];
    };
    return CatmullRom(point(from - 1), point(from), point(from + 1), point(from + 2), along - float(from));
}

void Spline::Describe(Fields& fields) { ENGINE_FIELDS(Points, Closed); }
}

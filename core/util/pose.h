#pragma once
#include "engine/base/math.h"

namespace engine {
class Fields;
}

// A place and a rotation.
struct PRTransform {
    engine::Vector3 pos;
    engine::Quaternion rot;
    static const PRTransform identity;
    bool operator==(const PRTransform&) const = default;
    void Describe(engine::Fields& fields);

    // The first pose is given relative to the second, and comes out in the space of the second.
    friend PRTransform operator*(const PRTransform& t1, const PRTransform& t2) {
        return {t2.pos + t2.rot * t1.pos, t2.rot * t1.rot};
    }
};
inline constexpr PRTransform PRTransform::identity{};

// The same with a scale.
struct PRSTransform {
    engine::Vector3 pos;
    engine::Quaternion rot;
    engine::Vector3 scale{1, 1, 1};
    static const PRSTransform identity;
    bool operator==(const PRSTransform&) const = default;
    void Describe(engine::Fields& fields);
};
inline constexpr PRSTransform PRSTransform::identity{};

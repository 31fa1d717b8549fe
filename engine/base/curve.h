#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <vector>

namespace engine {

// How a tween gets from its start (0) to its end (1). Back, elastic and spring overshoot; Punch and Shake return to 0.
ENGINE_ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart,
            InQuint, OutQuint, InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc,
            InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce,
            InOutBounce, Spring, Punch, Shake)
float Apply(Ease ease, float t);

// What a curve answers outside its keys.
ENGINE_ENUM(CurveEnd, Hold, Repeat, PingPong)

// A curve through keys with tangents. Without keys it is absent: At answers 0.
class Curve {
public:
    struct Key {
        float time = 0, value = 0;

        // Tangents: value per time, before and after the key.
        float in = 0, out = 0;
        bool operator==(const Key&) const = default;
    };
    Curve() = default;
    Curve(std::vector<Key> keys) : Keys(std::move(keys)) {}
    static Curve Line(float fromTime, float from, float toTime, float to);

    float At(float time) const;
    bool Empty() const { return Keys.empty(); }
    float Length() const { return Keys.empty() ? 0 : Keys.back().time; }
    bool operator==(const Curve&) const = default;

    std::vector<Key> Keys;
    CurveEnd Before = CurveEnd::Hold, After = CurveEnd::Hold;
};
}

#include "engine/base/curve.h"
#include "engine/base/math.h"
#include <cmath>

namespace engine {

namespace {

// A fall and three bounces. Each is a quarter as high as the one before.
float OutBounce(float t) {
    constexpr float fall = 2.75f, gravity = fall * fall;
    if (t < 1 / fall) return gravity * t * t;
    float middle = 2.625f, height = 0.984375f;
    if (t < 2 / fall) {
        middle = 1.5f;
        height = 0.75f;
    } else if (t < 2.5f / fall) {
        middle = 2.25f;
        height = 0.9375f;
    }
    t -= middle / fall;
    return gravity * t * t + height;
}

float InElastic(float t, float period) {
    return -std::exp2(10 * t - 10) * std::sin((t - 1 - period / 4) * 2 * Pi / period);
}
float InBack(float t, float over) { return t * t * ((over + 1) * t - over); }

// The "in" form of each family. The others are its mirror images. An ease that goes both ways has half the time for
// each, so some need other numbers there.
float In(Ease family, float t, bool both) {
    switch (family) {
    case Ease::InQuad: return t * t;
    case Ease::InCubic: return t * t * t;
    case Ease::InQuart: return t * t * t * t;
    case Ease::InQuint: return t * t * t * t * t;
    case Ease::InSine: return 1 - std::cos(t * Pi / 2);
    case Ease::InExpo: return std::exp2(10 * t - 10);
    case Ease::InCirc: return 1 - std::sqrt(1 - t * t);
    // These numbers let it go a tenth beyond.
    case Ease::InBack: return InBack(t, both ? 2.5949095f : 1.70158f);
    case Ease::InElastic: return InElastic(t, both ? 0.45f : 0.3f);
    case Ease::InBounce: return 1 - OutBounce(1 - t);
    default: return t;
    }
}
}

float Apply(Ease ease, float t) {
    if (ease == Ease::Linear) return t;
    if (t <= 0) return 0;
    if (t >= 1) return ease == Ease::Punch || ease == Ease::Shake ? 0.f : 1.f;
    switch (ease) {
    case Ease::Spring: return 1 - std::pow(1 - t, 3.f) * std::cos(t * 3.5f * Pi);
    // The factor lets the first swing reach 1.
    case Ease::Punch: return std::exp2(-8 * t) * std::sin(t * 4 * Pi) * (1 - t) * 1.9978f;
    case Ease::Shake: return std::sin(t * 2 * Pi);
    default: break;
    }
    // From here on the eases come in threes: in, out and both.
    int place = int(ease) - int(Ease::InQuad);
    auto family = Ease(int(Ease::InQuad) + place / 3 * 3);
    if (place % 3 == 0) return In(family, t, false);
    if (place % 3 == 1) return 1 - In(family, 1 - t, false);
    return t < 0.5f ? In(family, 2 * t, true) / 2 : 1 - In(family, 2 - 2 * t, true) / 2;
}
}

/*
 * Finds the value of a curve at a time. A time outside the keys is first brought back by the rule
 * for that side; then the two neighbouring keys are searched and blended by their values and
 * tangents. The search needs keys in order of time, so whoever fills them must keep that order.
 */
#include "engine/base/curve.h"
#include <algorithm>
#include <cmath>

namespace engine {

namespace {
// Brings a time that lies outside the keys back between them.
float Inside(float time, float first, float last, CurveEnd end) {
    float length = last - first;
    if (end == CurveEnd::Hold || !(length > 0)) return std::clamp(time, first, last);
    // With keys from 0 to 2, time 2.5 is 1.25 laps: Repeat gives 0.5, while PingPong runs the odd
    // lap backwards and gives 1.5.
    double laps = (double(time) - first) / length;
    double share = laps - std::floor(laps);
    bool backwards = end == CurveEnd::PingPong && std::fmod(std::floor(laps), 2.0) != 0;
    return float(first + length * (backwards ? 1 - share : share));
}
}

Curve Curve::Line(float fromTime, float from, float toTime, float to) {
    float slope = toTime > fromTime ? (to - from) / (toTime - fromTime) : 0;
    return Curve({{fromTime, from, slope, slope}, {toTime, to, slope, slope}});
}

float Curve::At(float time) const {
    if (Keys.empty()) return 0;
    float first = Keys.front().time, last = Keys.back().time;
    if (std::isnan(time)) time = first;
    if (time < first) time = Inside(time, first, last, Before);
    if (time > last) time = Inside(time, first, last, After);

    // Finds the first key later than the time. Of two keys at one time the second therefore counts
    // from then on, and the length below is never 0.
    auto next = std::upper_bound(Keys.begin(), Keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    if (next == Keys.begin()) return next->value;
    const Key& a = next[-1];
    if (next == Keys.end()) return a.value;
    const Key& b = *next;
    // An endless tangent makes a step.
    if (!std::isfinite(a.out) || !std::isfinite(b.in)) return a.value;
    float length = b.time - a.time, t = (time - a.time) / length, s = 1 - t;
    return s * s * (1 + 2 * t) * a.value + t * t * (3 - 2 * t) * b.value + s * t * length * (s * a.out - t * b.in);
}
}

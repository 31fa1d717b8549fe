#pragma once
#include "core/engine.h"

// Changes the whole picture of the board for a moment: one of the values of its pass, by name. The value is 0 again and the
// pass can go when the filter does, so a tween that holds it needs no end of its own:
//     auto blur = std::make_shared<ScreenFilter>(GameConst::SG_FLOAT_BLUR_INTENSITY);
//     engine::Schedule->Value(owner, 0.f, 0.15f, 0.2f, [blur](float strength) { blur->Set(strength); });
class ScreenFilter {
public:
    explicit ScreenFilter(const char* value) : _value(value) {}
    ScreenFilter(const ScreenFilter&) = delete;
    ~ScreenFilter();

    // Whether this device and the game's settings let anybody change the picture.
    static bool AreAllowed();

    // From the first call on, the picture goes through the pass, also with a strength of 0.
    void Set(float strength);

    // Streaks towards a point of the world, up to a strength along a curve.
    static Tween Blur(engine::OwnerRef owner, Vector3 place, float strength, float seconds, const engine::Curve& curve);

private:
    const char* _value;
    bool _isOn = false;
};

// A ring that runs outwards from a point of the world and bends what it passes. Its lengths are shares of the height of the
// screen, over the share of its time.
struct ShockWave {
    engine::Curve radius, amplitude, size;
    float seconds = 1;

    void Play(engine::OwnerRef owner, Vector3 place) const;
};

#pragma once
#include "engine/base/curve.h"
#include "engine/render/renderer.h"

namespace engine {

// A constant, a range or a curve over the life of a particle or emitter: `3`, `[1, 3]`, or `{"curve": …, "times": 3}` in a template.
struct Amount {
    float from = 0, to = 0;
    Curve curve; // when set: from + (to - from) × curve
    Amount(float value = 0) : from(value), to(value) {}
    Amount(float from, float to) : from(from), to(to) {}
    float At(float share, float chance) const;
    void Describe(Fields& fields);
    bool operator==(const Amount&) const = default;
};

ENGINE_ENUM(EmitterShape, Point, Circle, Ring, Cone, Box, Line)

struct Particle {
    Vector3 position, velocity;
    float life = 0, fullLife = 1; // seconds left and in all
    float size = 1, angle = 0, spin = 0;
    Vector2 aspect{1, 1}; // size per axis
    Color color;
    std::uint32_t seed = 0;
};

// One source of particles. An effect is an object with emitters on it and below it.
class Emitter : public Renderer {
public:
    void Describe(Fields& fields) override;
    struct Burst {
        float time = 0;
        Amount count = 10;
        int cycles = 1;
        float interval = 0.1f;
        void Describe(Fields& fields);
    };
    float Duration = 1, StartDelay = 0;
    bool Looping = false, PlayOnStart = true, WorldSpace = true;
    Amount StartLife = 1, StartSpeed = 1, StartSize = 0.2f, StartAngle, Spin, Rate = 10, Gravity;
    Vector2 StartAspect{1, 1};
    std::vector<Color> StartColors; // one is drawn for each particle; none: the tint
    Curve SizeOverLife, AlphaOverLife;
    std::vector<Color> ColorOverLife;
    Amount Drag, NoiseStrength;
    float NoiseFrequency = 1;
    int MaxParticles = 200;
    std::uint32_t Seed = 0; // 0: another one each time
    std::vector<Burst> Bursts;
    EmitterShape Shape = EmitterShape::Point;
    Vector3 ShapeSize{1, 1, 1};
    float ShapeAngle = 25;
    std::vector<Vector4> Planes; // particles bounce off: normal and distance
    float Bounce = 0.5f;
    std::vector<std::shared_ptr<Picture>> Images;
    Vector2 Pivot{0.5f, 0.5f};
    bool Stretched = false; // along the way they fly

    void Play();
    void Stop(bool clear = false); // live particles finish, unless cleared
    bool Playing() const;
    bool AnyAlive() const; // playing, or particles left
    float Speed = 1;       // of the simulation
    void Emit(int count);
    std::vector<Particle>& Particles() { return _particles; } // to read and write

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    void Simulate(float seconds);
    std::vector<Particle> _particles;
    double _time = 0;
    float _owed = 0;
    bool _playing = false;
};

// The whole effect on an object and below it.
void PlayEffect(Ref<SceneObject> effect);
void StopEffect(Ref<SceneObject> effect, bool clear = false);
bool EffectAlive(Ref<SceneObject> effect);
float EffectDuration(Ref<SceneObject> effect); // until its last particle can be gone
}

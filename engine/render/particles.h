#pragma once
#include "engine/base/curve.h"
#include "engine/base/enum.h"
#include "engine/render/renderer.h"
#include <optional>

namespace engine {

// A constant, a range from which each particle draws its own, or either of them times a curve. In a template such a
// value has up to three fields:
//     "Speed": 1, "SpeedTo": 3, "SpeedCurve": [[0, 1], [1, 0]]
struct Amount {
    float from = 0;
    std::optional<float> to;
    Curve curve;
    Amount(float value = 0) : from(value) {}
    Amount(float from, float to) : from(from), to(to) {}
    Amount(float from, float to, Curve curve) : from(from), to(to), curve(std::move(curve)) {}

    // The value at a share of the time, for a particle with this chance. Both run from 0 to 1.
    float At(float share, float chance) const;

    float Most() const;
    bool operator==(const Amount&) const = default;
};

// Where particles begin, and where they fly to: Point in all directions, Circle (anywhere in it) and Ring (on its edge)
// outwards, Cone, Box and Line upwards, the cone spread by its angle, Mesh in all directions.
ENGINE_ENUM(EmitterShape, Point, Circle, Ring, Cone, Box, Line, Mesh)

// How a new particle gets its colour: one of them, anything between two neighbours, or what the emitter's time has come
// to.
ENGINE_ENUM(ColorChoice, One, Between, OverTime)

struct Particle {
    Vector3 position, velocity;

    // Seconds that are left, and seconds in all.
    float life = 0, fullLife = 1;

    float size = 1, angle = 0, spin = 0;

    // The size is multiplied by this on each axis.
    Vector2 aspect{1, 1};

    Color color;

    // Decides what it draws from ranges.
    std::uint32_t seed = 0;
};

// One source of particles, on game time. An effect is an object with emitters on it and below it. Lengths are units,
// times its object's scale; in the interface, where a unit is a pixel, give the effect a scale of 100. Nothing in the
// game may wait for one: weak devices may leave it out.
class Emitter : public Renderer {
public:
    void Describe(Fields& fields) override;
    struct Burst {
        float time = 0;
        float count = 10;
        std::optional<float> countTo;
        int cycles = 1;
        float interval = 0.1f;
        void Describe(Fields& fields);
    };
    float Duration = 1, StartDelay = 0;
    bool Looping = false, PlayOnStart = true;

    // Whether particles stay behind when the object moves.
    bool WorldSpace = true;

    float SimulationSpeed = 1;

    // Amounts for new particles; their curves follow the emitter's time. They are in seconds, units a second, units,
    // degrees and particles a second.
    Amount StartLife = 1, StartSpeed = 1, StartSize = 0.2f, StartAngle, Rate = 10;

    // The size is multiplied by these.
    Amount StartWidth = 1, StartHeight = 1;

    // Each of them is multiplied by the tint.
    std::vector<Color> StartColors;
    ColorChoice StartColor = ColorChoice::One;

    int MaxParticles = 200;

    // Equal seeds give equal effects. 0 takes another seed each time.
    std::uint32_t Seed = 0;

    std::vector<Burst> Bursts;
    EmitterShape Shape = EmitterShape::Point;

    // Its width, height and depth.
    Vector3 ShapeSize{1, 1, 1};

    // On whose surface they begin, for the shape Mesh.
    std::shared_ptr<const class Mesh> ShapeMesh;

    // How far a cone opens to each side, in degrees.
    float ShapeAngle = 25;

    // Amounts for flying particles; their curves follow the particle's own life. They are in degrees a second, units a
    // second² downwards, the share of the speed that is lost a second, and units a second.
    Amount Spin, Gravity, Drag, NoiseStrength;

    float NoiseFrequency = 1;
    Curve SizeOverLife, AlphaOverLife;

    // The colours are evenly spaced over the particle's life.
    std::vector<Color> ColorOverLife;

    // The planes that particles bounce off, in the space of the particles: the normal, and the plane's distance along
    // it.
    std::vector<Vector4> Planes;
    float Bounce = 0.5f;

    // Each particle picks one of them at random.
    std::vector<std::shared_ptr<Picture>> Images;
    Vector2 Pivot{0.5f, 0.5f};

    // Above 0, particles are turned along their way and longer by what they fly in so many seconds.
    float Stretch = 0;

    MaskMode Masking = MaskMode::None;
    MaskMode Masks() const override { return Masking; }

    // Begins anew. Particles that are still alive go on.
    void Play();

    // Particles that are still alive finish, unless they are cleared.
    void Stop(bool clear = false);

    bool Playing() const { return _playing; }
    bool AnyAlive() const { return _playing || !_particles.empty(); }
    void Emit(int count);

    // The particles, to read and to change. Places are in the world, or around the object without WorldSpace.
    std::vector<Particle>& Particles() { return _particles; }

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    void Begin();
    void Simulate(float seconds);
    void EmitDue(float seconds, float ahead);
    void Add(float age);
    void Move(Particle& particle, float seconds) const;
    float Scale() const;

    // A random number from 0 to 1.
    float Draw();

    std::vector<Particle> _particles;

    // Seconds in the present round. Below 0 while the start is delayed.
    double _time = 0;

    // How much of the next particle is due already.
    float _owed = 0;

    std::uint32_t _chance = 1;
    bool _playing = false, _begun = false;

    // Where the object is, and how far it came in this frame.
    Vector3 _place, _step;

    float _scale = 1;
    Vector3 _down{0, -1, 0};
};

// The whole effect on an object and below it.
void PlayEffect(Ref<SceneObject> effect);
void StopEffect(Ref<SceneObject> effect, bool clear = false);

// Seconds until its last particle can be gone. Looping emitters count with a single round.
float EffectDuration(Ref<SceneObject> effect);
}

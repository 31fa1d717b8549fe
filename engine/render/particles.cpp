/*
 * Steps and draws particle emitters. Each late update moves the living particles first, then walks
 * through the emitter's rounds, where bursts and the steady rate add new ones. Each new one is
 * told how long ago it began and is moved on by that time, so the flow doesn't depend on the frame
 * rate. Start values come from a single chain of random numbers, later ones from the particle's
 * own seed. The place, step and scale of the object must be set before particles are added.
 * Painting builds camera-facing quads and sends them in batches by texture.
 */
#include "engine/render/particles.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"

namespace engine {

static const Register<Emitter> emitter("Emitter");

float Amount::At(float share, float chance) const {
    float value = to ? Lerp(from, *to, chance) : from;
    return curve.Empty() ? value : value * curve.At(share);
}

// The highest of its keys; a missing curve changes nothing.
static float PeakOf(const Curve& curve) {
    float peak = curve.Empty() ? 1 : curve.Keys[0].value;
    for (auto& key : curve.Keys) peak = std::max(peak, key.value);
    return peak;
}
// The ends of a range may stand in either order, so the larger one counts: 3 to 1 under a curve
// that peaks at 2 gives 6.
float Amount::Most() const { return std::max(from, to.value_or(from)) * PeakOf(curve); }

void Emitter::Burst::Describe(Fields& fields) {
    fields("Time", time);
    fields("Count", count);
    fields("CountTo", countTo);
    fields("Cycles", cycles);
    fields("Interval", interval);
}

void Emitter::Describe(Fields& fields) {
    Renderer::Describe(fields);
    // Spreads an Amount over three fields of the same record. The names are passed in full.
    auto amount = [&](const char* name, const char* to, const char* curve, Amount& value) {
        fields(name, value.from);
        fields(to, value.to);
        fields(curve, value.curve);
    };
    ENGINE_FIELDS(Duration, StartDelay, Looping, PlayOnStart, WorldSpace, SimulationSpeed);
    amount("Life", "LifeTo", "LifeCurve", StartLife);
    amount("Speed", "SpeedTo", "SpeedCurve", StartSpeed);
    amount("Size", "SizeTo", "SizeCurve", StartSize);
    amount("Angle", "AngleTo", "AngleCurve", StartAngle);
    amount("Rate", "RateTo", "RateCurve", Rate);
    amount("Width", "WidthTo", "WidthCurve", StartWidth);
    amount("Height", "HeightTo", "HeightCurve", StartHeight);
    fields("Colors", StartColors);
    fields("ColorChoice", StartColor);
    ENGINE_FIELDS(MaxParticles, Seed, Bursts, Shape, ShapeSize, ShapeAngle);
    amount("Spin", "SpinTo", "SpinCurve", Spin);
    amount("Gravity", "GravityTo", "GravityCurve", Gravity);
    amount("Drag", "DragTo", "DragCurve", Drag);
    amount("Noise", "NoiseTo", "NoiseCurve", NoiseStrength);
    ENGINE_FIELDS(NoiseFrequency, SizeOverLife, AlphaOverLife, ColorOverLife, Planes, Bounce, Images, Pivot, Stretch,
                  Masking);
}

// ---- Chance

static std::uint32_t Mixed(std::uint32_t value) {
    value = value * 747796405u + 2891336453u;
    value = ((value >> ((value >> 28) + 4)) ^ value) * 277803737u;
    return value >> 22 ^ value;
}
// Keeps the upper 24 bits, as many as a float holds exactly, so the result stays below 1.
static float ShareOf(std::uint32_t bits) { return float(bits >> 8) / float(1 << 24); }
// The same particle and number give the same chance every time, so a value drawn from a range
// holds for its whole life without being stored. Move uses 1 to 5 and Paint 6; a new use needs a
// number of its own, or it varies in step with another.
static float ChanceOf(const Particle& particle, std::uint32_t which) {
    return ShareOf(Mixed(particle.seed + which * 0x9e3779b9u));
}

// How much of its life is over, from 0 to 1.
static float AgeOf(const Particle& particle) {
    // With 3 of 4 seconds left this is 0.25. The lower limit avoids a division by zero.
    return std::clamp(1 - particle.life / std::max(particle.fullLife, 1e-6f), 0.f, 1.f);
}

// The colour at a share of the way along evenly spaced ones.
static Color Along(const std::vector<Color>& colors, float share) {
    // The list must not be empty, since its size less one would wrap around. With three colours a
    // share of 0.75 gives 1.5, halfway between the second and the third; at a share of 1 both
    // indices are the last.
    float at = share * float(colors.size() - 1);
    std::size_t first = std::min(std::size_t(at), colors.size() - 1);
    std::size_t second = std::min(first + 1, colors.size() - 1);
    return Lerp(colors[first], colors[second], at - float(first));
}
// Every call moves the chain on, so adding, dropping or reordering calls changes what a given seed
// looks like.
float Emitter::Draw() {
    _chance += 0x9e3779b9u;
    return ShareOf(Mixed(_chance));
}

// ---- Playing

void Emitter::Play() {
    // Just sets flags. The clock, the chain of chances and the owed share are reset by Begin in
    // the next step.
    _playing = true;
    _begun = false;
}
// In its first step, so that whoever makes one can still set it up.
void Emitter::Begin() {
    // Does its work once after each Play; later calls return here.
    if (std::exchange(_begun, true)) return;
    // A delay is time below zero: with a StartDelay of 2 the clock starts at -2, and EmitDue makes
    // nothing until it passes 0.
    _time = -double(std::max(StartDelay, 0.f));
    _owed = 0;
    _chance = Mixed(Seed ? Seed : std::uint32_t(Chance->Bits()));
    // Taken afresh, so that a move made before the start doesn't count as a step of this frame.
    _place = Object().Position();
    _particles.reserve(std::size_t(std::clamp(MaxParticles, 0, 100000)));
}
float Emitter::Scale() const {
    // In world space the larger of the x and y scales counts, never 0 because Move divides by it.
    // Otherwise it is 1, since the object's matrix scales the particles when they are painted.
    Vector3 scale = Object().WorldScale();
    return WorldSpace ? std::max({std::abs(scale.x), std::abs(scale.y), 1e-6f}) : 1;
}
void Emitter::Stop(bool clear) {
    // Without clearing, AnyAlive stays true until the last particle is gone, so the updates go on
    // that long.
    _playing = false;
    if (clear) _particles.clear();
}
void Emitter::OnEnabled() {
    if (PlayOnStart) Play();
}
void Emitter::OnDisabled() { Stop(true); }

void Emitter::OnLateUpdate() {
    // When time leaps ahead, the last minute is enough.
    float seconds = std::min(Time->FrameTime() * SimulationSpeed, 60.f);
    // A standing clock changes nothing, and an emitter that has finished costs no more than this
    // test.
    if (AnyAlive() && seconds > 0) Simulate(seconds);
}

// Old particles move before new ones are added. Add already moves a new one by its age, so the
// other order would move it twice.
void Emitter::Simulate(float seconds) {
    Begin();
    Vector3 place = Object().Position();
    _step = WorldSpace ? place - _place : Vector3();
    _place = place;
    _scale = Scale();
    // Without WorldSpace, down is turned into the object's space, so gravity still pulls towards
    // the bottom of the world when the object is rotated.
    _down = WorldSpace ? Vector3(0, -_scale) : Inverse(Object().Rotation()) * Vector3(0, -1);
    std::erase_if(_particles, [&](Particle& particle) {
        // Life is taken off before moving, so that the curves in Move see the age at the end of
        // the step.
        particle.life -= seconds;
        if (particle.life > 0) Move(particle, seconds);
        return particle.life <= 0;
    });

    float left = seconds, round = std::max(Duration, 0.01f);
    // A long frame may hold the end of a round and the start of the next.
    while (_playing && left > 0) {
        // Goes no further than the end of the round. With a Duration of 1, a clock at 0.8 and 0.5
        // seconds to go, the first part is 0.2 and the next round gets 0.3.
        float part = std::clamp(float(double(round) - _time), 0.f, left);
        left -= part;
        EmitDue(part, left);
        _time += double(part);
        // Rounding may leave the clock a hair short of the end; that still counts as the end.
        if (_time < double(round) - 1e-6) continue;
        // Back to 0 and not to the delay, so StartDelay holds for the first round alone.
        _time = 0;
        _playing = Looping;
    }
}

// What begins within the next seconds of the round. `ahead` is how long ago they end.
void Emitter::EmitDue(float seconds, float ahead) {
    double end = _time + double(seconds);
    // Still within the delay. A stretch that crosses 0 counts from 0 on.
    if (end <= 0) return;
    float begin = float(std::max(_time, 0.0)), share = begin / std::max(Duration, 0.01f);
    for (auto& burst : Bursts)
        for (int cycle = 0; cycle < burst.cycles && int(_particles.size()) < MaxParticles; cycle++) {
            double time = double(burst.time) + double(cycle) * double(std::max(burst.interval, 0.f));
            // A burst belongs to the stretch that contains its time, start included and end not,
            // so one on the border between two steps fires once, in the later step. Cycle times
            // never fall, which allows leaving the loop here.
            if (time >= end) break;
            if (time < std::max(_time, 0.0)) continue;
            // Draws a number just when there is a range, so a constant count leaves the chain of
            // chances alone.
            int count = RoundToEven(Lerp(burst.count, burst.countTo.value_or(burst.count), burst.countTo ? Draw() : 0));
            for (int i = 0; i < count && int(_particles.size()) < MaxParticles; i++) Add(ahead + float(end - time));
        }

    float rate = std::max(Rate.At(share, Rate.to ? Draw() : 0), 0.f);
    float length = float(end) - begin;
    // At a rate of 10, 0.25 seconds and 0.2 left over give 2.7: two particles now, and 0.7 is kept
    // for the next step.
    float due = _owed + rate * length;
    // This may be far more than there is room for.
    if (due > float(std::max(MaxParticles, 0))) due = float(std::max(MaxParticles, 0)) + 0.5f;
    for (float next = 1; next <= due; next++) {
        // How long ago the count reached this particle. In the same example the two are 0.17 and
        // 0.07 seconds old, plus what follows this stretch.
        float age = ahead + (due - next) / std::max(rate, 1e-6f);
        // With no room left a particle is skipped but still counted as made, so no backlog bursts
        // out later.
        if (int(_particles.size()) < MaxParticles) Add(std::min(age, ahead + length));
    }
    // Keeping the fraction lets slow rates work: at 2 a second, steps of 0.02 seconds add up 0.04
    // at a time.
    _owed = due - std::floor(due);
}

// Works without Play, too. If nothing is alive it starts the clock and chances anew; afterwards
// the living particles keep the updates running. The step is zero because these particles begin
// now, at the object's present place.
void Emitter::Emit(int count) {
    if (!AnyAlive()) _begun = false;
    Begin();
    _place = Object().Position();
    _step = {};
    _scale = Scale();
    for (int i = 0; i < count && int(_particles.size()) < MaxParticles; i++) Add(0);
}

// On the triangle that the first share picks.
static Vector3 PointOn(const Mesh& mesh, float pick, float across, float up) {
    // Leftover corners that make no whole triangle are ignored, here and in the search below.
    std::size_t corners = 0;
    for (auto& part : mesh.Triangles) corners += part.size() / 3 * 3;
    if (!corners) return {};
    // Every triangle is equally likely, whatever its area. A pick of 0.55 among 10 gives triangle
    // 5, so corner 15; if the first sub-mesh has 4 triangles, 12 are taken off and corner 3 of the
    // second remains.
    auto first = std::min(std::size_t(pick * float(corners / 3)), corners / 3 - 1) * 3;
    auto part = mesh.Triangles.begin();
    while (first >= part->size() / 3 * 3) first -= part++->size() / 3 * 3;
    auto corner = [&](std::size_t i) { return mesh.Positions[std::size_t((*part)[first + i])]; };
    // Points in the far half of the parallelogram are folded back into the triangle: 0.8 and 0.7
    // become 0.2 and 0.3. The spread stays even.
    if (across + up > 1) {
        across = 1 - across;
        up = 1 - up;
    }
    return corner(0) + (corner(1) - corner(0)) * across + (corner(2) - corner(0)) * up;
}

// Adds a particle that has lived for that time already.
void Emitter::Add(float age) {
    float share = std::clamp(float(_time) / std::max(Duration, 0.01f), 0.f, 1.f);
    Particle particle;
    _chance += 0x9e3779b9u;
    particle.seed = Mixed(_chance);
    particle.fullLife = particle.life = StartLife.At(share, Draw());
    float speed = StartSpeed.At(share, Draw());
    // These are drawn for every shape, used or not, so that another Shape doesn't shift the
    // chances that follow.
    float turn = Draw() * 360;
    float far = Draw();
    float across = Draw() - 0.5f;
    float up = Draw() - 0.5f;
    float deep = Draw() - 0.5f;
    particle.size = StartSize.At(share, Draw()) * _scale;
    particle.angle = StartAngle.At(share, Draw());
    auto side = [&](const Amount& amount) { return amount.At(share, amount.to ? Draw() : 0); };
    // The braces evaluate from left to right, so the width draws before the height.
    particle.aspect = {side(StartWidth), side(StartHeight)};
    if (StartColor == ColorChoice::One && !StartColors.empty()) {
        auto pick = std::size_t(Draw() * float(StartColors.size()));
        particle.color = StartColors[std::min(pick, StartColors.size() - 1)];
    } else if (!StartColors.empty()) {
        particle.color = Along(StartColors, StartColor == ColorChoice::OverTime ? share : Draw());
    }
    // In a long frame a particle may be over before it is ever seen. Leaving after all the draws
    // keeps the chain the same either way.
    if (particle.life <= age) return;

    // Upwards unless the shape says otherwise; Box and Line leave it so.
    Vector3 place, way(0, 1);
    auto toward = [](float degrees) { return Vector3(std::cos(degrees * Pi / 180), std::sin(degrees * Pi / 180)); };
    switch (Shape) {
    case EmitterShape::Point: way = toward(turn); break;
    case EmitterShape::Circle:
    case EmitterShape::Ring:
        way = toward(turn);
        // ShapeSize is the full width, hence the halves. The root spreads points evenly over the
        // area: a quarter of them lies within half the radius.
        place = Scaled(way, ShapeSize) * (Shape == EmitterShape::Ring ? 0.5f : std::sqrt(far) / 2);
        break;
    case EmitterShape::Cone:
        place = {across * ShapeSize.x, 0};
        // The direction leans with the starting place: at the right end across is 0.5, and a
        // ShapeAngle of 25 gives 65 degrees, where 90 is straight up.
        way = toward(90 - 2 * across * ShapeAngle);
        break;
    case EmitterShape::Box: place = {across * ShapeSize.x, up * ShapeSize.y, deep * ShapeSize.z}; break;
    case EmitterShape::Line: place = {across * ShapeSize.x, 0}; break;
    case EmitterShape::Mesh:
        way = toward(turn);
        if (ShapeMesh) place = PointOn(*ShapeMesh, far, across + 0.5f, up + 0.5f);
        break;
    }
    if (WorldSpace) {
        // The particle began where the object was then.
        float frame = Time->FrameTime() * SimulationSpeed;
        // A particle that began half a frame ago is set back by half of the object's step, so a
        // moving source leaves an even trail instead of clumps.
        float back = frame > 0 ? std::min(age / frame, 1.f) : 0;
        place = Object().ToWorld(place) - _step * back;
        way = Object().Rotation() * way * _scale;
    }
    particle.position = place;
    particle.velocity = way * speed;
    // The age comes off first, since Move reads the age of the particle from its remaining life.
    particle.life -= age;
    if (age > 0) Move(particle, age);
    _particles.push_back(particle);
}

void Emitter::Move(Particle& particle, float seconds) const {
    float share = AgeOf(particle);
    auto own = [&](const Amount& amount, std::uint32_t which) {
        return amount.At(share, amount.to ? ChanceOf(particle, which) : 0);
    };
    particle.velocity += _down * (own(Gravity, 1) * seconds);
    float drag = own(Drag, 2);
    // The exponential makes the loss independent of the frame rate: two half steps multiply to the
    // same factor as a whole one. A drag of 1 leaves about 0.37 of the speed after a second.
    if (drag > 0) particle.velocity = particle.velocity * std::exp(-drag * seconds);
    particle.position += particle.velocity * seconds;
    // Noise shifts the place and not the velocity, so its push doesn't build up. Dividing by the
    // scale keeps the pattern in proportion to the effect, and the particle's own offset keeps
    // neighbours from drifting alike.
    if (float strength = own(NoiseStrength, 3)) {
        float x = particle.position.x / _scale * NoiseFrequency;
        float y = particle.position.y / _scale * NoiseFrequency;
        float seed = ChanceOf(particle, 4) * 100;
        Vector3 push(Noise(x + seed, y) * 2 - 1, Noise(x, y + seed + 57) * 2 - 1);
        particle.position += push * (strength * _scale * seconds);
    }
    particle.spin = own(Spin, 5);
    particle.angle += particle.spin * seconds;
    // Comes after all the movement, so that noise can't leave a particle behind a plane.
    for (Vector4 plane : Planes) {
        Vector3 normal = Normalized(Vector3(plane.x, plane.y, plane.z));
        float inside = Dot(normal, particle.position) - plane.w;
        float speed = Dot(normal, particle.velocity);
        if (inside >= 0) continue;
        particle.position -= normal * inside;
        // Just for particles heading into the plane; one that is already leaving keeps its way. At
        // a speed of -4 and a Bounce of 0.5, 6 is added along the normal, which leaves 2 outwards.
        if (speed < 0) particle.velocity -= normal * (speed * (1 + Bounce));
    }
}

// ---- Drawing

Bounds Emitter::WorldBounds() const {
    if (_particles.empty()) return {Object().Position(), {}};
    Vector3 low = _particles[0].position, high = low;
    float rim = 0, growth = std::max(PeakOf(SizeOverLife), 1.f);
    for (auto& particle : _particles) {
        Vector3 place = particle.position;
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
        float length = Stretch > 0 ? Length(particle.velocity) * Stretch : 0;
        // Half of the rim falls on each side: 1.5 sizes, more than the diagonal of a square, so a
        // turned picture fits even with its Pivot in a corner. Stretched particles add their extra
        // length.
        rim = std::max(rim, 3 * particle.size * growth * std::max(particle.aspect.x, particle.aspect.y) + 2 * length);
    }
    Bounds bounds{(low + high) / 2, high - low + Vector3(rim, rim, rim)};
    if (WorldSpace) return bounds;
    // The length of the box's diagonal serves for all three sides, so the box is large enough
    // however the object is turned.
    float size = Length(Object().ToWorld().Direction(bounds.size));
    return {Object().ToWorld(bounds.center), {size, size, size}};
}

namespace {
// Kept, so that painting allocates nothing.
struct ParticleWorkshop {
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices;
    struct Shown {
        PictureOnChip on;
        // The sides of the picture; the longer one is 1.
        Vector2 shape{1, 1};
    };
    std::vector<Shown> pictures;
};
// One set serves all emitters, so its content holds for a single Paint.
constinit Global<ParticleWorkshop> Workshop;
}

static Color Times(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

// The colour of a particle at a share of its life.
static Color ColorAt(const Emitter& emitter, const Particle& particle, float share) {
    Color color = particle.color;
    if (!emitter.ColorOverLife.empty()) color = Times(color, Along(emitter.ColorOverLife, share));
    if (!emitter.AlphaOverLife.Empty()) color.a *= emitter.AlphaOverLife.At(share);
    return Times(color, emitter.Tint());
}

void Emitter::Paint(Painter& painter) {
    if (_particles.empty() || _tint.a <= 0) return;
    auto& [vertices, indices, pictures] = *Workshop;
    const Matrix4& toWorld = Object().ToWorld();
    // In world space the particle sizes already contain the scale; applying it here again would
    // double it.
    float scale = WorldSpace ? 1 : std::max(Length(toWorld.Direction({1, 0})), Length(toWorld.Direction({0, 1})));
    float largest = StartSize.Most() * std::max(StartWidth.Most(), StartHeight.Most()) * PeakOf(SizeOverLife) *
                    (WorldSpace ? _scale : scale) * painter.PixelsPerUnit(Object().Position());
    pictures.clear();
    for (auto& image : Images) {
        if (!image) continue;
        // A picture of 200 by 100 gets the shape 1 by 0.5, so a particle's size is its longer
        // side. If the largest particle covers 400 pixels, it is asked for at 2 pixels for each of
        // its own.
        float longer = std::max({image->Size().x, image->Size().y, 1.f});
        pictures.push_back({painter.Prepare(*image, largest / longer), image->Size() / longer});
    }

    const Camera* camera = painter.View();
    // Quads are laid out along the camera's right and up, so they face it. Without a camera they
    // lie along the world's axes.
    Quaternion facing = camera ? camera->Object().Rotation() : Quaternion();
    Vector3 right = facing * Vector3(1, 0), up = facing * Vector3(0, 1);
    const Texture* texture = nullptr;
    vertices.clear();
    indices.clear();
    auto send = [&] {
        if (!indices.empty()) painter.Triangles(_material.get(), texture, vertices, indices);
        vertices.clear();
        indices.clear();
    };
    for (auto& particle : _particles) {
        ParticleWorkshop::Shown shown;
        if (!pictures.empty()) {
            auto pick = std::size_t(ChanceOf(particle, 6) * float(pictures.size()));
            shown = pictures[std::min(pick, pictures.size() - 1)];
            if (!shown.on.texture) continue;
        }
        const PictureOnChip& on = shown.on;
        // Must come before the texture changes, since it draws what has been gathered with the old
        // one. Indices have 16 bits; with four corners added after this test, the highest is
        // 60003.
        if (on.texture != texture || vertices.size() > 60000) send();
        texture = on.texture;

        float share = AgeOf(particle), size = particle.size * scale;
        if (!SizeOverLife.Empty()) size *= SizeOverLife.At(share);
        std::uint32_t color = Packed(ColorAt(*this, particle, share));
        Vector3 place = WorldSpace ? particle.position : toWorld.Point(particle.position);
        float width = size * particle.aspect.x * shown.shape.x;
        float height = size * particle.aspect.y * shown.shape.y;
        float angle = particle.angle * Pi / 180;
        if (Stretch > 0) {
            Vector3 way = WorldSpace ? particle.velocity : toWorld.Direction(particle.velocity);
            // Turns the picture's upper side towards the flight as seen by the camera, in place of
            // the particle's own angle. Flying right gives -90 degrees.
            angle = std::atan2(Dot(way, up), Dot(way, right)) - Pi / 2;
            height += Length(way) * Stretch;
        }
        float cosine = std::cos(angle), sine = std::sin(angle);
        Vector3 across = (right * cosine + up * sine) * width;
        Vector3 along = (up * cosine - right * sine) * height;
        // The lower left corner, placed so that Pivot lands on the particle's position and the
        // picture turns around it.
        Vector3 corner = place - across * Pivot.x - along * Pivot.y;
        std::size_t first = vertices.size();
        vertices.push_back(Corner(corner, on.left, on.bottom));
        vertices.push_back(Corner(corner + across, on.right, on.bottom));
        vertices.push_back(Corner(corner + across + along, on.right, on.top));
        vertices.push_back(Corner(corner + along, on.left, on.top));
        for (std::size_t i = first; i < first + 4; i++) vertices[i].color = color;
        for (std::size_t next : {0, 1, 2, 0, 2, 3}) indices.push_back(std::uint16_t(first + next));
    }
    send();
}

// ---- Effects

template <class F> static void ForEach(const Ref<SceneObject>& effect, F call) {
    if (!effect) return;
    for (auto& emitter : effect->FindAllBelow<Emitter>(Self::Include, Hidden::Include))
        if (emitter) call(*emitter);
}

void PlayEffect(Ref<SceneObject> effect) {
    ForEach(effect, [](Emitter& emitter) {
        // Inactive or disabled emitters are passed over here, while StopEffect reaches them as
        // well.
        if (emitter.ActiveAndEnabled()) emitter.Play();
    });
}
void StopEffect(Ref<SceneObject> effect, bool clear) {
    ForEach(effect, [&](Emitter& emitter) { emitter.Stop(clear); });
}
float EffectDuration(Ref<SceneObject> effect) {
    float longest = 0;
    ForEach(effect, [&](Emitter& emitter) {
        // The last particle may begin at the very end of the round and live the longest: a delay
        // of 1, a Duration of 2 and a life of up to 3 make 6 seconds, or 3 at a SimulationSpeed of
        // 2.
        float seconds = std::max(emitter.StartDelay, 0.f) + emitter.Duration + emitter.StartLife.Most();
        longest = std::max(longest, seconds / std::max(emitter.SimulationSpeed, 1e-3f));
    });
    return longest;
}
}

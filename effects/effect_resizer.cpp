/*
 * Fits an effect's emitters to the size of a thing. Resize walks the emitters that the base class
 * gathers, and those with an EffectResizerBinding on their object change in the ways its flags
 * choose. Size and the chosen axes become either one number, from GetUniformScale, or a factor for
 * each axis, from GetScale.
 */
#include "effects/effect_resizer.h"
#include "core/log/log.h"
#include "engine/render/particles.h"
#include <cmath>
#include <numeric>

static const Register<EffectResizerBinding> binding("EffectResizerBinding");
static const Register<ResizerEffectController> controller("ResizerEffectController");

void EffectResizerBinding::Describe(Fields& fields) {
    ENGINE_FIELDS(UseTransformScale, UniformTransformScale, ParticleSize, ShapeSize, ShapeUniformScale, ParticleCount,
                  StartSpeed, Gravity, NoiseStrength, Pivot, ScaleMutliplier);
}

void ResizerEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(Size, useX, useY, useZ, sizeMode);
}

void ResizerEffectController::Resize() {
    for (auto& particles : ParticleSystems())
        if (particles) ResizeParticleSystem(*particles);
}

// With Size {2, 4, 6} and y left out, the sides are 2 and 6: UseMax gives 6, UseMin 2 and
// UseAverage 4.
float ResizerEffectController::GetUniformScale(EffectResizerSizeMode mode) const {
    std::vector<float> sides;
    if (useX) sides.push_back(Size.x);
    if (useY) sides.push_back(Size.y);
    if (useZ) sides.push_back(Size.z);
    // An empty list has no largest or smallest element to read, and its average would divide by
    // zero. The 0 answered here makes whatever follows the uniform scale vanish.
    if (sides.empty()) {
        Log::Warning(this, "Most choose at least one axis for resize effect" + Object().Name());
        return 0;
    }
    switch (mode) {
    case EffectResizerSizeMode::UseMax: return *std::max_element(sides.begin(), sides.end());
    case EffectResizerSizeMode::UseMin: return *std::min_element(sides.begin(), sides.end());
    case EffectResizerSizeMode::UseAverage:
        return std::accumulate(sides.begin(), sides.end(), 0.f) / float(sides.size());
    }
    Log::Warning(this, "Invalid size mode " + std::to_string(int(mode)));
    return 0;
}

void ResizerEffectController::ResizeParticleSystem(engine::Emitter& particles) const {
    auto binding = particles.Object().Find<EffectResizerBinding>();
    if (!binding) return;
    // This scale is set, not multiplied, so it comes out the same however often it runs. The
    // values in DoCustomScale build on themselves: a particle size of 2 at scale 3 becomes 6, then
    // 18.
    if (binding->UseTransformScale)
        particles.Object().SetLocalScale(binding->UniformTransformScale ? Vector3(1, 1, 1) * GetUniformScale(sizeMode)
                                                                        : GetScale());
    DoCustomScale(*binding, particles);
}

// Curves follow the time and stay as they are.
static void ResizeCurve(engine::Amount& amount, float scale) {
    amount.from *= scale;
    // Both ends of a random range grow alike. Without a second end it stays a single value.
    if (amount.to) *amount.to *= scale;
}

void ResizerEffectController::DoCustomScale(const EffectResizerBinding& binding, engine::Emitter& particles) const {
    float scale = GetUniformScale(sizeMode) * binding.ScaleMutliplier;
    if (binding.ParticleSize) ResizeCurve(particles.StartSize, scale);
    if (binding.ShapeSize) {
        // Areas are made to lie on their back: their height is the depth of the thing.
        Vector3 sides = GetScale();
        // Sides of {2, 3, 4} give the factor {2, 4, 3}.
        Vector3 factor(sides.x, sides.z, sides.y);
        particles.ShapeSize =
            Scaled(particles.ShapeSize, binding.ShapeUniformScale ? Vector3(1, 1, 1) * scale : factor);
    }
    if (binding.ParticleCount) {
        ResizeCurve(particles.Rate, scale);
        for (auto& burst : particles.Bursts) {
            // Counts stay whole and are cut towards zero: 5 at scale 0.5 becomes 2, and 1 becomes
            // 0.
            burst.count = std::trunc(burst.count * scale);
            if (burst.countTo) burst.countTo = std::trunc(*burst.countTo * scale);
        }
    }
    if (binding.StartSpeed) ResizeCurve(particles.StartSpeed, scale);
    if (binding.Gravity) ResizeCurve(particles.Gravity, scale);
    if (binding.NoiseStrength) ResizeCurve(particles.NoiseStrength, scale);
    // What counts is how far it is from the middle.
    constexpr float middle = 0.5f;
    // A pivot of 0.7 at a size of 2 moves to 0.5 + 0.2 * 2 = 0.9, while 0.5 stays put at any size.
    if (binding.Pivot)
        particles.Pivot = {middle + (particles.Pivot.x - middle) * Size.x,
                           middle + (particles.Pivot.y - middle) * Size.y};
}

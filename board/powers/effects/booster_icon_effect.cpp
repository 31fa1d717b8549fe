/*
 * Sends out icon particles and leads them along a wavy path to a point. One class only gives its
 * emitter the picture and the bursts; the other rewrites the positions of the particles beside it
 * at each late update. A position follows from the particle's age alone, so moving the object or
 * DestPoint also redirects what is already flying.
 */
#include "board/powers/effects/booster_icon_effect.h"
#include "engine/render/particles.h"

static const Register<BoosterIconEffectController> boosterIcons("BoosterIconEffectController");
static const Register<ParticleGravitateToPoint2D> attractor("ParticleGravitateToPoint2D");

void BoosterIconEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    fields("iconEmitterRenderer", iconEmitterRenderer);
}

void BoosterIconEffectController::SetIconMaterialSprite(std::shared_ptr<engine::Picture> picture) {
    if (iconEmitterRenderer && picture) iconEmitterRenderer->Images = {std::move(picture)};
}

void BoosterIconEffectController::SetBursts(int count, float interval) {
    // The count becomes cycles of one icon each: 3 at an interval of 0.2 start at 0, 0.2 and 0.4.
    // A count of 0 or less keeps the old bursts.
    if (count > 0 && iconEmitterRenderer)
        iconEmitterRenderer->Bursts = {{.time = 0, .count = 1, .cycles = count, .interval = interval}};
}

// ---------------------------------------------------------------------- The way

void ParticleGravitateToPoint2D::Describe(Fields& fields) {
    fields("DestPoint", DestPoint);
    fields("CurveAmp", CurveAmp);
    fields("CurveFrequency", CurveFrequency);
    fields("CurveEaseInOut", CurveEaseInOut);
    fields("XMode", XMode);
    fields("YMode", YMode);
    fields("XCurve", XCurve);
    fields("YCurve", YCurve);
    fields("MovementEaseCurve", MovementEaseCurve);
}

static float Wave(ParticleGravitateToPoint2D::CurveMode mode, const engine::Curve& curve, float halves) {
    using enum ParticleGravitateToPoint2D::CurveMode;
    constexpr float half = 3.14159265f;
    switch (mode) {
    // Sin and Cos take half turns: 2 halves give a sine of 0 and a cosine of 1. A custom curve is
    // read at the number of halves itself.
    case Sin: return std::sin(halves * half);
    case Cos: return std::cos(halves * half);
    case Custom: return curve.At(halves);
    case None: break;
    }
    return 0;
}

void ParticleGravitateToPoint2D::OnLateUpdate() {
    if (!_system) _system = Object().Find<engine::Emitter>();
    if (!_system) return;
    Vector3 start = Object().Position();
    for (auto& particle : _system->Particles()) {
        float share = 1 - particle.life / particle.fullLife;
        if (!MovementEaseCurve.Empty()) share = MovementEaseCurve.At(share);
        // Easing widens the wave up to the middle and closes it again. With an amplitude of 3, a
        // share of 0.25 gives 1.5, 0.5 gives 3, and both ends give 0.
        float width = CurveAmp * (CurveEaseInOut ? 1 - std::abs(2 * share - 1) : 1);
        float halves = share * CurveFrequency;
        Vector3 aside{width * Wave(XMode, XCurve, halves), width * Wave(YMode, YCurve, halves), 0};
        // Only the way along the line is clamped, so an easing curve above 1 doesn't carry it past
        // DestPoint. The wave still uses the unclamped share.
        particle.position = Lerp(start, DestPoint, std::clamp(share, 0.f, 1.f)) + aside;
    }
}

/*
 * Moves the particles of an emitter along set paths by writing their positions at each late
 * update: towards a screen corner, along a wave, or down a closing spiral. The guides first ask
 * InitializeIfNeeded, which finds the emitter or ends the object. The wave and the spiral work
 * from the share of a particle's life that has passed, the corner pull from where the particle
 * was.
 */
#include "effects/particle_guides.h"
#include "app/game/game_manager.h"
#include "core/log/log.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/screen.h"

static const Register<ParticleGravitateToPoint> toCorner("ParticleGravitateToPoint");
static const Register<ParticleGravitateToPoint2D> onWave("ParticleGravitateToPoint2D");
static const Register<ParticleSpiral> spiral("ParticleSpiral");

// Runs from 0 at birth to 1 at the end, as life is what is left: 1.5 of 2 gives 0.25.
static float AgeOf(const engine::Particle& particle) { return 1 - particle.life / particle.fullLife; }

static void LookAt(SceneObject& object, Vector3 place) {
    Vector3 ahead = place - object.Position();
    // A place right where the object stands gives no direction to look in.
    if (ahead != Vector3()) object.SetRotation(engine::LookRotation(ahead));
}

bool ParticleGuide::InitializeIfNeeded() {
    if (!GameManager->Initialized()) {
        engine::Destroy(&Object());
        return false;
    }
    // The emitter is sought until it is found, then kept.
    if (!_system) _system = Object().Find<engine::Emitter>();
    return bool(_system);
}

// ---------------------------------------------------------------------- To the corner of the screen

void ParticleGravitateToPoint::Describe(Fields& fields) { ENGINE_FIELDS(screenPosition, depth, speed); }

void ParticleGravitateToPoint::OnLateUpdate() {
    auto camera = engine::Camera::Main();
    if (!camera || !InitializeIfNeeded()) return;
    float inset = screenPosition * float(engine::Screen->Width());
    // Both insets come from the width, so the point is as far from the top as from the left: 25
    // pixels on a screen 1000 wide at 0.025. Height is counted from below.
    Vector3 target = camera->ScreenToWorld({inset, float(engine::Screen->Height()) - inset, depth});
    if (!_system->WorldSpace) target = Object().ToLocal(target);
    for (auto& particle : _system->Particles())
        particle.position = Lerp(particle.position, target, std::clamp(speed, 0.f, 1.f));
}

// ---------------------------------------------------------------------- On a wave

void ParticleGravitateToPoint2D::Describe(Fields& fields) {
    ENGINE_FIELDS(DestPoint, UseParticlePosition, CurveAmp, CurveFrequency, CurveEaseInOut, XMode, YMode, XCurve,
                  YCurve, MovementEaseCurve, LookAtDestination);
}

float ParticleGravitateToPoint2D::Wave(CurveMode mode, const engine::Curve& curve, float halves) const {
    switch (mode) {
    case CurveMode::Sin: return std::sin(halves * engine::Pi);
    case CurveMode::Cos: return std::cos(halves * engine::Pi);
    // A custom curve is read from 0 up to CurveFrequency as the share goes from 0 to 1.
    case CurveMode::Custom: return curve.At(halves);
    case CurveMode::None: break;
    }
    return 0;
}

// One word about it is enough, however many particles fly.
static constinit engine::Global<bool> hasWarned;

void ParticleGravitateToPoint2D::OnLateUpdate() {
    if (!InitializeIfNeeded()) return;
    if ((YMode < CurveMode::None || YMode > CurveMode::Custom) && !std::exchange(*hasWarned, true))
        Log::Warning(this, "Unkown Curve Mode " + std::to_string(int(YMode)));
    if (LookAtDestination) LookAt(Object(), DestPoint);
    for (auto& particle : _system->Particles()) {
        float share = AgeOf(particle);
        if (!MovementEaseCurve.Empty()) share = MovementEaseCurve.At(share);
        // Widest halfway, nothing at both ends: with an amplitude of 3, a share of 0.25 gives 1.5
        // and 0.5 gives 3.
        float width = CurveAmp * (CurveEaseInOut ? 1 - std::abs(2 * share - 1) : 1);
        float halves = share * CurveFrequency;
        Vector3 start = UseParticlePosition ? particle.position : Object().Position();
        Vector3 aside{width * Wave(XMode, XCurve, halves), width * Wave(YMode, YCurve, halves), 0};
        particle.position = Lerp(start, DestPoint, std::clamp(share, 0.f, 1.f)) + aside;
    }
}

// ---------------------------------------------------------------------- On a spiral

void ParticleSpiral::Describe(Fields& fields) { ENGINE_FIELDS(CurveAmp, CurveFrequency, DestinationTransform); }

void ParticleSpiral::OnStart() {
    if (DestinationTransform) LookAt(Object(), DestinationTransform->Position());
}

void ParticleSpiral::OnLateUpdate() {
    if (!InitializeIfNeeded() || !DestinationTransform) return;
    Vector3 end = Object().ToLocal(DestinationTransform->Position());
    for (auto& particle : _system->Particles()) {
        float share = AgeOf(particle), angle = share * CurveFrequency * engine::Pi;
        Vector3 around{std::cos(angle), std::sin(angle), 0};
        // Worked out in the object's own space. Halfway through its life, with an amplitude of 3,
        // a particle is halfway to the end and 1.5 from the line.
        Vector3 place = end * std::clamp(share, 0.f, 1.f) + around * ((1 - share) * CurveAmp);
        particle.position = _system->WorldSpace ? Object().ToWorld().Point(place) : place;
    }
}

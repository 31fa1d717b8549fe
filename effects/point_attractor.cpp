/*
 * Each late update moves the particles of one emitter from an origin towards the destination, by
 * the share of their life that is over. The emitter is looked for until it is found, then kept.
 */
#include "effects/point_attractor.h"
#include "app/game/game_manager.h"
#include "engine/render/particles.h"

static const Register<ParticleGravitateToPoint3D> registered("ParticleGravitateToPoint3D");

void ParticleGravitateToPoint3D::Describe(Fields& fields) {
    ENGINE_FIELDS(destination, InterpolateCurve, UseParticlePosition, UseRemainingLifeTime);
}

void ParticleGravitateToPoint3D::OnLateUpdate() {
    if (!GameManager->Initialized()) return engine::Destroy(&Object());
    if (!_system) _system = Object().FindBelow<engine::Emitter>(Self::Include);
    if (!_system) return;
    auto& particles = _system->Particles();
    if (UseRemainingLifeTime && std::exchange(_initAge, false))
        for (auto& particle : particles) _particlesAge.push_back(particle.life);
    for (std::size_t i = 0; i < particles.size(); i++) {
        auto& particle = particles[i];
        float whole = particle.fullLife;
        // A particle without an entry in the record takes 0, and the test below then gives it a
        // share of 0 instead of dividing.
        if (UseRemainingLifeTime) whole = i < _particlesAge.size() ? _particlesAge[i] : 0;
        // With a whole life of 2 and 0.5 left, the share is 0.75.
        float share = whole > 0 ? 1 - particle.life / whole : 0;
        if (!InterpolateCurve.Empty()) share = InterpolateCurve.At(share);
        Vector3 origin = UseParticlePosition ? particle.position : Object().Position();
        particle.position = Lerp(origin, destination, std::clamp(share, 0.f, 1.f));
    }
}

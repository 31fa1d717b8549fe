#pragma once
#include "core/engine.h"

namespace engine {
class Emitter;
}

// Draws the particles of an effect to a point, which they reach at the end of their life. It takes the emitter on its
// object or the first below it.
class ParticleGravitateToPoint3D : public Component {
public:
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;
    void setDestination(Vector3 newDestination) { destination = newDestination; }

    // In the world.
    Vector3 destination;

    // How far a particle is on its way by the share of its life. Empty: evenly.
    engine::Curve InterpolateCurve;

    // From where a particle is, so that it gets faster and faster. Otherwise on the straight line from this object.
    bool UseParticlePosition = false;

    // The life of a particle begins with the first frame of this component.
    bool UseRemainingLifeTime = false;

private:
    Ref<engine::Emitter> _system;
    std::vector<float> _particlesAge;
    bool _initAge = true;
};

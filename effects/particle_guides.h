#pragma once
#include "core/engine.h"

namespace engine {
class Emitter;
}

// Leads the particles of the emitter beside it, each frame anew. It belongs to a running game: elsewhere its object goes.
class ParticleGuide : public Component {
protected:
    // Whether there is something to lead.
    bool InitializeIfNeeded();
    Ref<engine::Emitter> _system;
};

// Pulls particles to a point near the upper left corner of the screen, faster the further they are away.
class ParticleGravitateToPoint : public ParticleGuide {
public:
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;

    // The distance from the top and from the left, as a share of the screen's width.
    float screenPosition = 0.025f;

    // How far ahead of the camera the point lies.
    float depth = 5;

    // The share of the way that is left which a frame covers.
    float speed = 0.2f;
};

// Leads each particle to a place, on a wavy line, within its life.
class ParticleGravitateToPoint2D : public ParticleGuide {
public:
    ENGINE_INNER_ENUM(CurveMode, None, Sin, Cos, Custom)
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;

    // In the world.
    Vector3 DestPoint;

    // From where a particle is, so that it gets faster and faster. Otherwise on the line from this object.
    bool UseParticlePosition = false;

    // How far the wave goes to the side, and how many halves it has.
    float CurveAmp = 3, CurveFrequency = 4;

    // The wave begins and ends at the line.
    bool CurveEaseInOut = true;

    CurveMode XMode = CurveMode::Cos, YMode = CurveMode::Sin;
    engine::Curve XCurve, YCurve;

    // How far a particle is on its way by the share of its life. Empty: evenly.
    engine::Curve MovementEaseCurve;

    // This object looks there.
    bool LookAtDestination = true;

private:
    float Wave(CurveMode mode, const engine::Curve& curve, float halves) const;
};

// Leads particles into an object on a spiral that closes.
class ParticleSpiral : public ParticleGuide {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnLateUpdate() override;

    // How wide the spiral begins, and how many half turns it has.
    float CurveAmp = 3, CurveFrequency = 4;
    Ref<SceneObject> DestinationTransform;
};

#pragma once
#include "board/powers/effects/effect_controller.h"

// Icons of an item that fly one after the other, to wherever the attractor beside their emitter leads them.
//     icons->SetIconMaterialSprite(picture);
//     icons->SetBursts(3, 0.2f);
//     icons->PlayEffect();
class BoosterIconEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void SetIconMaterialSprite(std::shared_ptr<engine::Picture> picture);
    void SetBursts(int count, float interval);
    Ref<engine::Emitter> iconEmitterRenderer;
};

// Leads each particle of the emitter beside it to a place, on a wavy line, within its life.
class ParticleGravitateToPoint2D : public Component {
public:
    ENGINE_INNER_ENUM(CurveMode, None, Sin, Cos, Custom)
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;

    // In the world.
    Vector3 DestPoint;

    // How far the wave goes to the side, and how many halves it has.
    float CurveAmp = 3, CurveFrequency = 4;

    // The wave begins and ends at the line.
    bool CurveEaseInOut = true;

    CurveMode XMode = CurveMode::Cos, YMode = CurveMode::Sin;
    engine::Curve XCurve, YCurve;

    // How far a particle is on its way by the share of its life. Empty: evenly.
    engine::Curve MovementEaseCurve;

private:
    Ref<engine::Emitter> _system;
};

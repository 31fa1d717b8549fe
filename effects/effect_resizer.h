#pragma once
#include "effects/effect_controller.h"

// Which of the chosen sides of a thing counts for what has only one size.
ENGINE_ENUM(EffectResizerSizeMode, UseMax, UseMin, UseAverage)

// On a part of an effect: what of it follows the size of the thing that the effect is for.
class EffectResizerBinding : public Component {
public:
    void Describe(Fields& fields) override;

    // The scale of its object, on each axis by itself or on all alike.
    bool UseTransformScale = false, UniformTransformScale = false;

    // The area in which particles begin, in the same way. It lies on its back: the depth of the thing is its height.
    bool ShapeSize = false, ShapeUniformScale = false;

    bool ParticleSize = false, ParticleCount = false, StartSpeed = false, Gravity = false, NoiseStrength = false,
         Pivot = false;

    // On top for all but the scale of its object.
    float ScaleMutliplier = 1;
};

// An effect that fits the thing that it is for:
//     effect->Size = bounds.size;
//     effect->Resize();
//     effect->PlayEffect();
// Resizing adds up, so that an effect serves one thing only and comes from no pool.
class ResizerEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { Resize(); }
    void Resize();

    // In units of the world, and which of its axes count.
    Vector3 Size{1, 1, 1};
    bool useX = true, useY = true, useZ = true;
    EffectResizerSizeMode sizeMode = EffectResizerSizeMode::UseMax;

    // The chosen sides as one number.
    float GetUniformScale(EffectResizerSizeMode mode) const;

    // Of an axis that isn't chosen it is 1.
    Vector3 GetScale() const { return {useX ? Size.x : 1, useY ? Size.y : 1, useZ ? Size.z : 1}; }

private:
    void ResizeParticleSystem(engine::Emitter& particles) const;
    void DoCustomScale(const EffectResizerBinding& binding, engine::Emitter& particles) const;
};

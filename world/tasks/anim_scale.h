#pragma once
#include "world/tasks/anim_base.h"

// What surrounds an object that appears or vanishes.
ENGINE_ENUM(AppearEffectType, None, Custom, Stars, LeavesGreen, LeavesBlue, Poof, Confetti, Dust, Dots)

// Its entry in the catalogue of effects. Empty for None.
const EffectData& AppearEffect(AppearEffectType type, const EffectData& custom);

// Objects grow from nothing, or shrink and are hidden.
class AnimScale : public AnimBase {
public:
    ENGINE_INNER_ENUM(ScaleModeType, In, Out)
    ENGINE_INNER_ENUM(ScaleCurveType, Back, Linear)
    ENGINE_INNER_ENUM(SpinAxisType, X, Y, Z)
    using ScaleEffectType = AppearEffectType;

    float Duration = 0.5f;
    ScaleModeType ScaleMode = ScaleModeType::In;
    ScaleCurveType scaleCurve = ScaleCurveType::Back;

    // By how much the height is there earlier than the width.
    float SquashAndStretch = 0.2f;

    // Pictures turn like cards.
    bool Spin = false;
    SpinAxisType SpinAxis = SpinAxisType::Y;
    float SpinAmount = 720;

    ScaleEffectType ScaleEffect = ScaleEffectType::None;
    EffectData CustomEffect;
    EffectPositionType EffectPosition = EffectPositionType::BoundsCenter;
    Ref<SceneObject> CustomEffectPosition;
    Vector3 ScaleEffectSizeBias;
    float ScaleEffectDelay = 0;

    void Describe(Fields& fields) override;
    float PlayAnimation(float delay) override;

private:
    void PlayScale(const AnimObject& object, float delay);
    void PlaySpin(const Ref<SceneObject>& base, float delay);
    Ease Easing() const;
    Ref<EffectController> CreateEffect(Vector3 position, Vector3 size);
};

#pragma once
#include "engine/render/renderer.h"
#include "world/tasks/anim_scale.h"

// Movements that change how things are drawn, not where they stand. They take in all that is drawn below their object.

// Things fade in or out.
class AnimFade : public AnimBase {
public:
    ENGINE_INNER_ENUM(FadeModeType, In, Out)
    using FadeEffectType = AppearEffectType;

    FadeModeType FadeMode = FadeModeType::In;
    float Duration = 0.5f;
    FadeEffectType FadeEffect = FadeEffectType::None;
    EffectData CustomEffect;
    EffectPositionType EffectPosition = EffectPositionType::BoundsCenter;
    Ref<SceneObject> CustomEffectPosition;
    Vector3 FadeEffectSizeBias;
    float FadeEffectDelay = 0;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    float PlayAnimation(float delay) override;
    void SetMaterialAlpha(float alpha);

private:
    Ref<EffectController> CreateEffect(Vector3 position, Vector3 size);
    std::vector<Ref<engine::Renderer>> _drawn;
};

// Things go over from one look into another: their new material reads how far they are as "_Lerp".
class AnimCrossFadeTexture : public AnimBase {
public:
    std::shared_ptr<engine::Material> LerpMat;
    float Duration = 0.5f;

    void Describe(Fields& fields) override;
    float PlayAnimation(float delay) override;

private:
    void assignLerpMaterial();
    void setMaterialLerp(float value);
    std::vector<Ref<engine::Renderer>> _drawn;
};

// Water becomes clear: the material of its object reads how far it is as "_Blend".
class AnimWaterTint : public AnimBase {
public:
    static constexpr auto BLEND_NAME = "_Blend";
    float Duration = 2;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    float PlayAnimation(float delay) override;

private:
    void SetBlend(float value);
    Ref<engine::Renderer> _water;
};

#pragma once
#include "world/tasks/anim_base.h"

// Objects shake until they break and are gone.
class AnimBreak : public AnimBase {
public:
    ENGINE_INNER_ENUM(BreakEffectType, None, Custom, RockBreak)
    float Duration = 0.5f;

    // How far they shake, in units.
    float ShakeAmount = 0.2f;

    BreakEffectType BreakEffect = BreakEffectType::None;
    EffectData CustomEffect;
    EffectPositionType BreakEffectPosition = EffectPositionType::BoundsCenter;
    float BreakEffectSizeBias = 0;

    void Describe(Fields& fields) override;
    float PlayAnimation(float delay) override;

private:
    void PlayBreak(const Ref<SceneObject>& base, float delay);
    Ref<EffectController> CreateEffect(Vector3 position, float size);
};

// Effects that the world shows all the time begin or end.
class AnimEffect : public AnimBase {
public:
    ENGINE_INNER_ENUM(EffectAnimMode, Start, Stop)
    std::vector<Ref<EffectController>> Effects;

    // What the task waits for.
    float Duration = 0.5f;

    EffectAnimMode AnimMode = EffectAnimMode::Stop;

    void Describe(Fields& fields) override;
    float PlayAnimation(float delay) override;

private:
    void executeEffect(bool start);
};

#pragma once
#include "world/tasks/anim_base.h"

namespace engine {
class Controller;
}

// Movements that an animator plays. It gets one object below its base, ANIMROOT, that holds all the rest, so that the same
// clips move everything.
class AnimMechanim : public AnimBase {
public:
    void OnCreated() override;
    void AssignAnimatorController(const std::shared_ptr<engine::Controller>& controller);
};

// Objects fall into place.
class AnimFall : public AnimMechanim {
public:
    ENGINE_INNER_ENUM(FallEffectType, None, Custom, DustRing, Dust)
    ENGINE_INNER_ENUM(FallTypeEnum, HEAVY, MEDIUM, LIGHT)

    FallEffectType FallEffect = FallEffectType::DustRing;
    EffectData CustomEffect;
    Vector3 FallEffectSizeBias;
    FallTypeEnum FallType = FallTypeEnum::LIGHT;
    float AnimDuration = 0.7f;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    float PlayAnimation(float delay) override;

private:
    void PlayFall(const AnimObject& object, float delay);
    void Drop(const Ref<SceneObject>& base);
    void Land(const Ref<SceneObject>& base, Vector3 size);
    Ref<EffectController> CreateEffect(Vector3 position, Vector3 size);

    // The state of the animator, and when in it the object touches the ground.
    std::string _animationName;
    float _landingEffectDelayFraction = 0;
};

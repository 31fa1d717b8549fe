#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"
#include "effects/effect_names.h"

namespace engine {
class Animator;
}

// What clips of creatures call at the frames where something shows besides the figure. They stand beside its animator.

// The parakeet that was freed from the ice lands in its nest.
class ParakeetAnimationEvent : public Component {
public:
    void Describe(Fields& fields) override;
    void CreateLandingEffect();
    Ref<SceneObject> effectLocator;
    float ParakeetScenePlaneHeight = 0;
    Ref<engine::Animator> ParakeetNestAnimator;
};

// The chick that has hatched lands, slides and walks. Its effects lie on the ground.
class BabyPenguinAnimationEvent : public Component {
public:
    void Describe(Fields& fields) override;
    void CreateLandingEffect();
    void CreateLightLandingEffect();
    void CreateSlidingEffect();
    void CreateStepEffect();
    Ref<SceneObject> effectLocator;

    // The height of that ground.
    float PenguinScenePlaneHeight = 4.62f;

private:
    void SpawnEffect(EffectId id) const;
};

// The panda's heart glows, and leaves a trail.
class PandaAnimationEvent : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void StartHeartGlow();
    void PlayHeartTrailEffect();
    void StopHeartTrailEffect();
    Ref<SceneObject> Heart;

private:
    Ref<EffectController> Attach(EffectId id) const;
    Ref<EffectController> _heartGlowEffect, _heartTrailEffect;
};

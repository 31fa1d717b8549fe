#pragma once
#include "effects/effect_controller.h"

// An effect whose particles bounce off the ground, with shadows that slide along below them.
class CollisionEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { LayGround(); }
    void OnLateUpdate() override;
    using EffectController::PlayEffect;
    void PlayEffect() override;

    // How high the ground lies in the world.
    float GroundPlaneLevel = 0;
    bool UseHeight = true, UseShadows = false;

    // Each shadow belongs to the particles of the same place in the list.
    std::vector<Ref<engine::Emitter>> CollisionParticleSystems, ShadowParticleSystems;

private:
    void LayGround();
    void setupShadows();
};

// What bursts out of a reward of the world. Whoever gives it says how much.
class WorldRewardEffectController : public CollisionEffectController {
public:
    void Describe(Fields& fields) override;

    // All at once, or one after the other. A count below 1 changes nothing.
    void SetBurst(int count);
    void SetCascadeBurst(int count, float interval);

    // Each particle lives between so many seconds.
    void SetLifeTime(float min, float max);

    Ref<engine::Emitter> emitter;
};

#pragma once
#include "core/engine.h"

class EffectController;
namespace engine {
class Animator;
}

// A small creature or plant of the world that now and then plays an animation of its own.
class AnimatedObjectController : public Component {
public:
    // The modes are also the names of the animations.
    ENGINE_INNER_ENUM(AnimatedObjectWanderMode, Stale, Wander, Exit)

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    // By its mode. These kinds have nothing for Wander and Exit.
    void PlayAnimation();
    virtual void PlayWanderAnimation() {}
    virtual void PlayExitAnimation() {}
    virtual void PlayStaleAnimation();
    void PlayEffect();

    // In seconds: before it begins, and the pause between two animations. Who wanders goes round once in that time.
    float Delay = 0, Interval = 5;

    // How far it wanders.
    float RangeMultiplier = 1;

    AnimatedObjectWanderMode AnimationMode = AnimatedObjectWanderMode::Stale;
    Ref<EffectController> Effect;

    // Plays by itself whenever it is switched on.
    bool DebugMode = false;

protected:
    // The animation of its mode. Empty when its animator has none.
    std::string Animation() const;
    Ref<engine::Animator> _animator;
};

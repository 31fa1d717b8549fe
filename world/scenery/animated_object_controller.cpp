/*
 * Plays the animation that belongs to an object's mode. The mode picks a method: the stale one
 * repeats its animation with pauses, and the other two are left to derived classes. In debug mode,
 * enabling starts this and disabling cancels it; otherwise someone has to call PlayAnimation.
 */
#include "world/scenery/animated_object_controller.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"

static const Register<AnimatedObjectController> registered("AnimatedObjectController");

void AnimatedObjectController::Describe(Fields& fields) {
    ENGINE_FIELDS(Delay, Interval, RangeMultiplier, AnimationMode, Effect, DebugMode);
    fields("PlayEffect", &AnimatedObjectController::PlayEffect);
}

void AnimatedObjectController::OnCreated() { _animator = Object().FindBelow<engine::Animator>(); }
void AnimatedObjectController::OnEnabled() {
    if (DebugMode) PlayAnimation();
}
void AnimatedObjectController::OnDisabled() {
    if (DebugMode) engine::CancelTweens(&Object());
}

void AnimatedObjectController::PlayAnimation() {
    switch (AnimationMode) {
    case AnimatedObjectWanderMode::Stale: return PlayStaleAnimation();
    case AnimatedObjectWanderMode::Wander: return PlayWanderAnimation();
    case AnimatedObjectWanderMode::Exit: return PlayExitAnimation();
    }
    // Each known mode has returned by now, so just a value outside the enum gets here.
    Log::Warning(this, "Undefined track critter animation type.");
}

std::string AnimatedObjectController::Animation() const {
    std::string name(engine::NameOf(AnimationMode));
    return _animator && _animator->HasState(name) ? name : "";
}

void AnimatedObjectController::PlayStaleAnimation() {
    auto animation = Animation();
    if (animation.empty()) return;
    // The pause comes on top of the animation's own length. With Delay 1, Interval 5 and an
    // animation of 2 seconds, a cycle is 7: the first play comes after 8 seconds, the next ones 7
    // apart.
    float cycle = Interval + CGUtil::GetAnimDuration(_animator, animation);
    engine::Every(&Object(), Delay + cycle, cycle, [this, animation] {
        // Checked again at each round, as the animator may have gone since the repeat was set up.
        if (_animator) _animator->Play(animation);
    });
}

void AnimatedObjectController::PlayEffect() {
    if (Effect) Effect->PlayEffect();
}

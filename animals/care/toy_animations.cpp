/*
 * Plays the toys' side of a visit: ball, bubble wand and skateboard each run their own clips and
 * effects. The ball follows the animal's animation events, the skateboard waits for
 * SkateboardActivatedEvent, and the bubble wand is started by direct calls. Ball and skateboard
 * share Fade for their clips, while the wand uses a ClipPlayer with a lock; wand and skateboard
 * end through the same helper.
 */
#include "animals/care/toy_animations.h"
#include "animals/care/animal_interact_manager.h"
#include "animals/care/interact_animal_particles.h"
#include "core/constants/animations.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_player.h"

using AnimalInteractManager::Now;

static const Register<BallToyAnimations> ball("BallToyAnimations");
static const Register<BubbleToyAnimation> bubbles("BubbleToyAnimation");
static const Register<SkateboardToyAnimation> skateboard("SkateboardToyAnimation");

static void Fade(const SceneObject& toy, std::string_view animation, float seconds) {
    // Hidden objects are searched too, so an animator is found even while the toy is turned off.
    // Without one the call does nothing.
    if (auto animator = toy.FindBelow<engine::Animator>(Self::Include, Hidden::Include))
        animator->CrossFadeSeconds(animation, seconds);
}
static void End(SceneObject& toy, const Ref<EffectController>& effect) {
    toy.SetActive(false);
    if (effect) effect->StopEffect();
}

// ---------------------------------------------------------------------- The ball

void BallToyAnimations::OnStart() {
    GlobalEvent->AnimalAnimationEndedEvent.Register(this, &BallToyAnimations::OnAnimationEndedEvent);
    GlobalEvent->AnimalAnimationStartedEvent.Register(this, &BallToyAnimations::OnAnimationStartEvent);
}
void BallToyAnimations::OnDestroyed() {
    // The scaling begun when the ball was laid down may still be running, and would go on with a
    // mesh whose toy is gone.
    engine::CancelTweens(BallMesh);
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &BallToyAnimations::OnAnimationEndedEvent);
    GlobalEvent->AnimalAnimationStartedEvent.UnRegister(this, &BallToyAnimations::OnAnimationStartEvent);
}
void BallToyAnimations::playAnimWithName(std::string_view animation, float fadeSeconds) {
    Fade(Object(), animation, fadeSeconds);
}

void BallToyAnimations::OnAnimationStartEvent(const std::string& name) {
    if (name != GameConst::INT_Fetch_Intro_01 || !BallMesh) return;
    // Undoes the growth from the last round. The tween has to be cancelled first, or it would
    // overwrite the scale of 1 in the following frames.
    engine::CancelTweens(BallMesh);
    BallMesh->SetLocalScale(1);
}

// The animal has laid it down, and it rolls to the player.
void BallToyAnimations::OnAnimationEndedEvent(const std::string& name) {
    if (name != GameConst::INT_Fetch_End_Ball) return;
    // Without a craving the hearts have no place to fly to, so the destination stays empty.
    if (Now->InteractParticles) Now->InteractParticles->PlayHeartExplosion({0, 0.5f, 2}, false, {});
    engine::Scale(BallMesh, 1.5f, 1.5f);
}

// ---------------------------------------------------------------------- Bubbles

void BubbleToyAnimation::Describe(Fields& fields) { ENGINE_FIELDS(ToyEffect, EffectLoc, SecondaryEffectLoc); }

// The place is also the parent, so the effect moves along with the toy. A place that isn't set
// gives no effect.
static Ref<EffectController> PlayAt(const Ref<SceneObject>& place, EffectId effect) {
    return place ? ParticleManager::Play(effect, place->Position(), place->Rotation(), -1, place) : nullptr;
}

void BubbleToyAnimation::playAnim(float fadeSeconds, bool force) {
    // The effect starts at EffectLoc and is then moved 0.485 along that object's own y axis.
    if (auto effect = PlayAt(EffectLoc, EffectId::InteractBubbleWandEffect))
        effect->Object().SetLocalPosition({0, 0.485f, 0});
    PlayAt(SecondaryEffectLoc, EffectId::InteractSingleBubbleEffect);
    // Must come before the lock is set, or a first call without force would be refused. On a
    // second such call the effects start anew while the clip runs on.
    playAnimWithName("INT_Bubbles_Lion_01", fadeSeconds, force);
    _isLocked = true;
    if (ToyEffect) ToyEffect->PlayEffect();
}
void BubbleToyAnimation::playAnimWithName(std::string_view animation, float fadeSeconds, bool force) {
    auto player = Object().FindBelow<engine::ClipPlayer>(Self::Include, Hidden::Include);
    if (player && (!_isLocked || force)) player->CrossFade(animation, fadeSeconds);
}
void BubbleToyAnimation::CancelAnim() {
    // Lifts the lock, so that the next playAnim starts the clip even without force.
    _isLocked = false;
    End(Object(), ToyEffect);
}

// ---------------------------------------------------------------------- The skateboard

void SkateboardToyAnimation::OnCreated() {
    Now->SkateboardActivatedEvent.Register(this, &SkateboardToyAnimation::OnActivated);
}
void SkateboardToyAnimation::OnDestroyed() {
    Now->SkateboardActivatedEvent.UnRegister(this, &SkateboardToyAnimation::OnActivated);
}
void SkateboardToyAnimation::OnActivated() {
    // The state sends this event on later taps as well, and just the first one counts. CancelAnim
    // leaves _activated set, so a cancelled ride can't be started again this way.
    if (std::exchange(_activated, true)) return;
    Object().SetActive(true);
    playAnim(0.1f);
}
void SkateboardToyAnimation::playAnim(float fadeSeconds) {
    playAnimWithName("INT_Skateboard_Default", fadeSeconds);
    if (ToyEffect) ToyEffect->PlayEffect();
}
void SkateboardToyAnimation::playAnimWithName(std::string_view animation, float fadeSeconds) {
    Fade(Object(), animation, fadeSeconds);
}
void SkateboardToyAnimation::CancelAnim() { End(Object(), ToyEffect); }

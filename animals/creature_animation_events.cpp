/*
 * Turns events in the clips of three creatures into particle effects. Each Describe registers its
 * methods under the names by which clips call them, so renaming one of those strings breaks the
 * link to the clip. The parakeet and the chick start an effect at a locator and keep no hold on
 * it. The panda keeps its two effects, so that it can start, stop and finally destroy them.
 */
#include "animals/creature_animation_events.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"

static const Register<ParakeetAnimationEvent> parakeet("ParakeetAnimationEvent");
static const Register<BabyPenguinAnimationEvent> penguin("BabyPenguinAnimationEvent");
static const Register<PandaAnimationEvent> panda("PandaAnimationEvent");

// ---------------------------------------------------------------------- The parakeet

void ParakeetAnimationEvent::Describe(Fields& fields) {
    ENGINE_FIELDS(effectLocator, ParakeetScenePlaneHeight, ParakeetNestAnimator);
    fields("CreateLandingEffect", &ParakeetAnimationEvent::CreateLandingEffect);
}
void ParakeetAnimationEvent::CreateLandingEffect() {
    // The effect and the nest's clip do not depend on each other: either one may be left unset in
    // the template.
    if (effectLocator) ParticleManager::Play(EffectId::BirdLandingEffect, effectLocator->Position());
    if (ParakeetNestAnimator) ParakeetNestAnimator->Play("Land");
}

// ---------------------------------------------------------------------- The chick

void BabyPenguinAnimationEvent::Describe(Fields& fields) {
    ENGINE_FIELDS(effectLocator, PenguinScenePlaneHeight);
    fields("CreateLandingEffect", &BabyPenguinAnimationEvent::CreateLandingEffect);
    fields("CreateLightLandingEffect", &BabyPenguinAnimationEvent::CreateLightLandingEffect);
    fields("CreateSlidingEffect", &BabyPenguinAnimationEvent::CreateSlidingEffect);
    fields("CreateStepEffect", &BabyPenguinAnimationEvent::CreateStepEffect);
}
// Takes x and z from the locator but the height from the ground, so effects lie flat even while
// the figure is in the air. With the default height, a locator at (1, 5, 2) gives (1, 4.62, 2).
void BabyPenguinAnimationEvent::SpawnEffect(EffectId id) const {
    if (!effectLocator) return;
    Vector3 place = effectLocator->Position();
    place.y = PenguinScenePlaneHeight;
    ParticleManager::Play(id, place);
}
void BabyPenguinAnimationEvent::CreateLandingEffect() { SpawnEffect(EffectId::BabyPenguinLandingEffect); }
void BabyPenguinAnimationEvent::CreateLightLandingEffect() { SpawnEffect(EffectId::BabyPenguinLightLandingEffect); }
void BabyPenguinAnimationEvent::CreateSlidingEffect() { SpawnEffect(EffectId::BabyPenguinSlidingEffect); }
void BabyPenguinAnimationEvent::CreateStepEffect() { SpawnEffect(EffectId::BabyPenguinStepEffect); }

// ---------------------------------------------------------------------- The panda

void PandaAnimationEvent::Describe(Fields& fields) {
    ENGINE_FIELDS(Heart);
    fields("StartHeartGlow", &PandaAnimationEvent::StartHeartGlow);
    fields("PlayHeartTrailEffect", &PandaAnimationEvent::PlayHeartTrailEffect);
    fields("StopHeartTrailEffect", &PandaAnimationEvent::StopHeartTrailEffect);
}
void PandaAnimationEvent::OnDestroyed() {
    // This component made both effects and attached them to Heart, so it removes them itself.
    for (auto& effect : {_heartGlowEffect, _heartTrailEffect})
        if (effect) engine::Destroy(&effect->Object());
}

// Callers check Heart first. An empty result leaves the caller's field empty, so the next event
// tries again.
Ref<EffectController> PandaAnimationEvent::Attach(EffectId id) const {
    auto effect = ParticleManager::Play(id, {});
    if (!effect) return effect;
    effect->Object().SetParent(Heart);
    CGUtil::ResetTransformLocal(&effect->Object());
    return effect;
}
void PandaAnimationEvent::StartHeartGlow() {
    // A clip that loops may call this repeatedly; the stored effect keeps a second glow from
    // piling up on the first.
    if (Heart && !_heartGlowEffect) _heartGlowEffect = Attach(EffectId::PurchaseLifeHeartGlowEffect);
}
void PandaAnimationEvent::PlayHeartTrailEffect() {
    if (!Heart) return;
    // Made at the first call and reused later, since StopHeartTrailEffect stops the trail but
    // keeps the reference.
    if (!_heartTrailEffect) _heartTrailEffect = Attach(EffectId::PurchaseLifeHeartTrailEffect);
    if (_heartTrailEffect) _heartTrailEffect->PlayEffect();
}
void PandaAnimationEvent::StopHeartTrailEffect() {
    if (_heartTrailEffect) _heartTrailEffect->StopEffect();
}

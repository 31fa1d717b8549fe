/*
 * Handles two kinds of effects around an animal. Three lasting ones are made at the start, kept
 * silent below the figure and then switched by Play and Stop until they are destroyed with it. The
 * others are bursts, placed anew at each call and given the layer of the figure. A camera layer
 * may be asked for before the lasting effects exist; it is then kept until OnStart has made them.
 */
#include "animals/care/interact_animal_particles.h"
#include "core/util/objects.h"
#include "effects/particle_guides.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"

static const Register<InteractAnimalParticles> registered("InteractAnimalParticles");

// ---------------------------------------------------------------------- What goes on

// Places are in units of the figure, since the camera of the album is close to a small one.
void InteractAnimalParticles::OnStart() {
    _heartStreamEffect = Create(EffectId::InteractHeartStream, {0.25f, 1.5f, -0.5f});
    _powerUpGlowEffect = Create(EffectId::InteractPowerUpGlow, {});
    _musicalNotesStreamEffect = Create(EffectId::InteractMusicalNotes, {0, 1.25f, 1});
    // Empties the stored name before the call, because SetCameraLayer stores it again if one of
    // the effects couldn't be made.
    if (!_targetLayer.empty()) SetCameraLayer(std::exchange(_targetLayer, {}));
}

InteractAnimalParticles::Effect InteractAnimalParticles::Create(EffectId id, Vector3 offset) {
    auto effect = ParticleManager::Play(id, Object().Position(), {}, -1, &Object());
    if (!effect) return {};
    // A local place grows and shrinks with the figure: at a scale of 0.5, a height of 1.5 is 0.75
    // in the world.
    effect->Object().SetLocalPosition(offset);
    // ParticleManager hands it over playing, but it should wait for its first Play.
    Stop(effect);
    // Nor does it begin when an animal that was hidden for another one comes back.
    for (auto& part : effect->Object().FindAllBelow<engine::Emitter>()) part->PlayOnStart = false;
    return effect;
}

void InteractAnimalParticles::OnDestroyed() {
    for (auto& effect : {_heartStreamEffect, _powerUpGlowEffect, _musicalNotesStreamEffect})
        if (effect) engine::Destroy(&effect->Object());
}
void InteractAnimalParticles::Play(const Effect& effect) {
    if (effect) effect->PlayEffect();
}
void InteractAnimalParticles::Stop(const Effect& effect) {
    if (effect) effect->StopEffect();
}

void InteractAnimalParticles::SetCameraLayer(const std::string& layer) {
    // The three change layer together. While one is missing, none is touched and the name waits in
    // _targetLayer.
    if (!_heartStreamEffect || !_powerUpGlowEffect || !_musicalNotesStreamEffect) {
        _targetLayer = layer;
        return;
    }
    for (auto& effect : {_heartStreamEffect, _powerUpGlowEffect, _musicalNotesStreamEffect})
        CGUtil::SetLayerAll(&effect->Object(), layer);
}

// ---------------------------------------------------------------------- What comes once

InteractAnimalParticles::Effect InteractAnimalParticles::Burst(EffectId id, Vector3 offset, float duration,
                                                               Ref<SceneObject> parent) {
    // Here the offset is added to the place in the world, so unlike in Create it doesn't shrink
    // with a small figure: 1.25 stays 1.25.
    auto effect = ParticleManager::Play(id, Object().Position() + offset, {}, duration, parent);
    if (effect) effect->Object().InheritLayer(Object().Layer());
    return effect;
}

void InteractAnimalParticles::PlayHeartExplosion(Vector3 offset, bool craving, Vector3 dest) {
    // The caller's offset counts from 0.75 above the figure's origin, so one of 0.5 upwards bursts
    // at 1.25.
    offset = offset + Vector3(0, 0.75f, 0);
    if (!craving) {
        Burst(EffectId::InteractHeartExplosion, offset);
        return;
    }
    auto hearts = Burst(EffectId::InteractHeartExplosionCrave, offset);
    // Only the hearts of a craving are drawn to dest. Without the pulling part they still burst,
    // but go nowhere in particular.
    auto pull = hearts ? hearts->Object().FindBelow<ParticleGravitateToPoint2D>() : nullptr;
    if (pull) pull->DestPoint = dest;
}
void InteractAnimalParticles::PlayStarExplosion() { Burst(EffectId::InteractStarExplosion, {0, 1.25f, 0}); }
void InteractAnimalParticles::PlayBigStarExplosion() { Burst(EffectId::InteractStarBigExplosion, {0, 1.25f, 0}); }
// Given the figure as its parent, so that the splashes go along while it shakes.
void InteractAnimalParticles::PlayWaterShakeEffect() { Burst(EffectId::AnimalCleanSplashEffect, {}, 5, &Object()); }
void InteractAnimalParticles::AnimalRankUpEffect() {
    // Attached after Burst has set place and layer, so that it follows the figure from there.
    if (auto effect = Burst(EffectId::InteractRankUpEffect, {})) effect->Object().SetParent(&Object());
}
void InteractAnimalParticles::PlayOneTimeEffect(const EffectData& effect, Vector3 offset, float duration) {
    // Unlike a burst it also takes the rotation of the figure, so an effect with a direction turns
    // with it.
    auto played = ParticleManager::Play(effect, Object().Position() + offset, Object().Rotation(), duration, &Object());
    if (played) played->Object().InheritLayer(Object().Layer());
}

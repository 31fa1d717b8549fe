/*
 * Creates one particle effect at its object and plays, stops or destroys it. _effect and
 * _isPlaying keep repeated calls from doubling anything.
 */
#include "world/cutscene_effect_locator.h"
#include "board/powers/effects/particle_manager.h"

static const Register<CutsceneEffectLocator> registered("CutsceneEffectLocator");

void CutsceneEffectLocator::Describe(Fields& fields) {
    fields("Effect", Effect);
    fields("ParentToLocator", ParentToLocator);
    fields("PositionOffset", PositionOffset);
    fields("ScaleOffset", ScaleOffset);
}

void CutsceneEffectLocator::Spawn() {
    auto effects = ParticleManager::instance();
    // May be called ahead of Play, which then uses the effect that is there.
    if (_effect || !effects) return;
    _effect = effects->CreateEffect(Effect, Object().Position() + PositionOffset, Object().Rotation(), -1,
                                    ParentToLocator ? &Object() : nullptr);
    // Added, not multiplied: a scale of 1 with an offset of 0.5 becomes 1.5.
    if (_effect) _effect->Object().SetLocalScale(_effect->Object().LocalScale() + ScaleOffset);
}

void CutsceneEffectLocator::Play() {
    Spawn();
    if (!_effect || std::exchange(_isPlaying, true)) return;
    _effect->PlayEffect();
}

void CutsceneEffectLocator::Stop() {
    // A persistent effect is kept for the next Play. Another kind is let go, so that Spawn makes a
    // new one.
    if (!std::exchange(_isPlaying, false) || !_effect) return;
    // Others end by themselves.
    if (_effect->Persistent)
        _effect->StopEffect();
    else
        _effect = nullptr;
}

void CutsceneEffectLocator::Destroy() {
    if (_effect) engine::Destroy(&_effect->Object());
    _effect = nullptr;
    _isPlaying = false;
}

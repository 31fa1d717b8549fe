/*
 * Places a map effect at this object and starts, ends or removes it. Play creates the effect if
 * Spawn hasn't, and _isPlaying keeps a second Play from starting it again before Stop.
 */
#include "story/cutscene_effect_locator.h"
#include "effects/effect_controller.h"
#include "effects/standing_picture.h"
#include "world/map_effect.h"

static const Register<CutsceneEffectLocator> registered("CutsceneEffectLocator");

void CutsceneEffectLocator::Describe(Fields& fields) {
    ENGINE_FIELDS(Effect, ParentToLocator, PositionOffset, ScaleOffset);
}

void CutsceneEffectLocator::Spawn() {
    if (_effect) return;
    _effect = CreateMapEffect(Effect, Object().Position() + PositionOffset, ParentToLocator ? &Object() : nullptr);
    if (!_effect) return;
    // The offset is added, not multiplied: a scale of 1 with an offset of 0.5 becomes 1.5.
    _effect->Object().SetLocalScale(_effect->Object().LocalScale() + ScaleOffset);
    _effect->Object().Find<StandingPicture>()->Turn = Object().LocalRotation();
}

void CutsceneEffectLocator::Play() {
    Spawn();
    if (!_effect || std::exchange(_isPlaying, true)) return;
    _effect->PlayEffect();
}

void CutsceneEffectLocator::Stop() {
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
    // Lets a later Play create and start a new effect.
    _isPlaying = false;
}

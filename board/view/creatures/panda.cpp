/*
 * Plays the panda's reactions through triggers on its animator, with sounds beside them. Win and
 * Lose both pass through EndGame, which sets _gameEnded and so shuts out any later Collect.
 */
#include "board/view/creatures/panda.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"

static const Register<Panda> registered("Panda");

void Panda::Describe(Fields& fields) {
    fields("PandaMouthLocator", _pandaMouthLocator);
    fields("Win", &Panda::Win);
    fields("Lose", &Panda::Lose);
    fields("Collect", &Panda::Collect);
}

void Panda::OnCreated() { _animator = Object().FindBelow<engine::Animator>(Self::Include, Hidden::Include); }
void Panda::OnDestroyed() {
    // The effect was started by Win as an object of its own, so it has to be removed here.
    if (_eatEffect) engine::Destroy(&_eatEffect->Object());
}

Vector3 Panda::MouthPosition() const { return _pandaMouthLocator ? _pandaMouthLocator->Position() : Vector3(); }

void Panda::Fire(PandaTrigger trigger) {
    if (_animator) _animator->SetTrigger(engine::NameOf(trigger));
}

void Panda::EndGame(PandaTrigger trigger) {
    _gameEnded = true;
    // The idle sound would otherwise go on under the ending.
    SoundManager::StopSFX(SFXNames::PANDA_IDLE);
    Fire(trigger);
}

void Panda::Win() {
    _eatEffect = ParticleManager::Play(EffectId::PandaWaffleEatEffect, Object().Position());
    EndGame(PandaTrigger::GameWon);
    SoundManager::PlaySFX(SFXNames::PANDA_HAPPY);
}

void Panda::Lose() { EndGame(PandaTrigger::GameLost); }

void Panda::Collect() {
    if (_gameEnded || _justAte) return;
    // Locks out further bites for one second. What is collected meanwhile is dropped, not queued.
    _justAte = true;
    if (engine::Chance->Range(0, 2) == 1) SoundManager::PlaySFX(SFXNames::PANDA_HAPPY);
    Fire(PandaTrigger::Collect);
    After(1, [this] { _justAte = false; });
}

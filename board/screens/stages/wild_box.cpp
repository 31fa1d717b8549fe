#include "board/screens/stages/wild_box.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/clip_player.h"

static const Register<WildBox> registered("WildBox");

void WildBox::Describe(Fields& fields) { ENGINE_FIELDS(AnimationCtrl); }

void WildBox::OnStart() {
    if (AnimationCtrl) AnimationCtrl->Play();
    _openBoxEffect = ParticleManager::Play(EffectId::PostGameOpenBoxEffect, Object().Position());
    // Only the camera of the stage sees it.
    if (_openBoxEffect) CGUtil::SetLayerAll(&_openBoxEffect->Object(), Object().Layer());
}

// What is in the air is gone soon.
void WildBox::StopEffects() {
    constexpr float speed = 10;
    if (!_openBoxEffect) return;
    _openBoxEffect->SetSimulationSpeed(speed);
    _openBoxEffect->StopEffect();
}

void WildBox::OnDestroyed() {
    if (_openBoxEffect) engine::Destroy(&_openBoxEffect->Object());
}

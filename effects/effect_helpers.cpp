/*
 * Hooks small behaviours onto objects through the engine's callbacks: an effect played on
 * enabling, an object switched off when the quality config asks for it, one timed turn, a pulsing
 * icon and a chest. They share no state. The chest alone does nothing by itself: it waits for
 * calls to the methods listed among its fields and hands them on to its effect controllers.
 */
#include "effects/effect_helpers.h"
#include "app/config/quality_config.h"
#include "effects/effect_controller.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"

static const Register<SpawnEffectOnEnable> spawnEffectOnEnable("SpawnEffectOnEnable");
static const Register<DisableOnLowDevice> disableOnLowDevice("DisableOnLowDevice");
static const Register<EffectRotator> effectRotator("EffectRotator");
static const Register<EffectNoticeIcon> effectNoticeIcon("EffectNoticeIcon");
static const Register<ChestEffectController> chestEffectController("ChestEffectController");

void SpawnEffectOnEnable::OnEnabled() {
    // The handle outlives a disabling, so the same effect is played again next time. Play may give
    // nothing, hence the second test.
    if (!_effect) _effect = ParticleManager::Play(effectData, Object().Position(), Object().Rotation(), -1, &Object());
    if (_effect) _effect->PlayEffect();
}

void DisableOnLowDevice::OnStart() {
    if (QualityConfig::Current().DisablePostScreenEffects) Object().SetActive(false);
}

void EffectRotator::Describe(Fields& fields) { ENGINE_FIELDS(RotateTo, RotateTime, Axis_X, Axis_Y, Axis_Z); }

void EffectRotator::OnStart() {
    if (!Axis_X && !Axis_Y && !Axis_Z) return;
    // The chosen axes all get the same angle. As the fields stand by default this is {0, 0, 180}
    // over 10 seconds.
    engine::Turn(&Object(), {Axis_X ? RotateTo : 0, Axis_Y ? RotateTo : 0, Axis_Z ? RotateTo : 0}, RotateTime);
}

// ---------------------------------------------------------------------- An icon that calls

void EffectNoticeIcon::OnStart() {
    engine::After(&Object(), 3, [this] { StartNoticeEffect(); });
}

void EffectNoticeIcon::StartNoticeEffect() {
    constexpr float pause = 3;
    // Clears what still runs on the object, or an earlier round would fight this one over the
    // scale.
    engine::CancelTweens(&Object());
    engine::Scale(&Object(), 1, 1).With(Ease::Punch);
    engine::After(&Object(), 0.5f, [this] {
        engine::Scale(&Object(), 1, 1).With(Ease::Punch);
        // A round lasts 0.5 + 3 seconds: the punches come 3 and 3.5 seconds after the start, then
        // at 6.5 and 7.
        engine::After(&Object(), pause, [this] {
            Object().SetLocalScale(EFFECT_ICON_SCALE_UP_FACTOR);
            StartNoticeEffect();
        });
    });
}

// ---------------------------------------------------------------------- A chest

void ChestEffectController::Describe(Fields& fields) {
    ENGINE_FIELDS(PeekEffect, FlashEffect, OpenEffect, CloseEffect);
    fields("PlayPeekEffect", &ChestEffectController::PlayPeekEffect);
    fields("StopPeekEffect", &ChestEffectController::StopPeekEffect);
    fields("PlayFlashEffect", &ChestEffectController::PlayFlashEffect);
    fields("PlayOpenEffect", &ChestEffectController::PlayOpenEffect);
    fields("PlayCloseEffect", &ChestEffectController::PlayCloseEffect);
}

static void Play(const Ref<EffectController>& effect) {
    // A chest may go without some of its effects.
    if (effect) effect->PlayEffect();
}
void ChestEffectController::PlayPeekEffect() { Play(PeekEffect); }
void ChestEffectController::PlayFlashEffect() { Play(FlashEffect); }
void ChestEffectController::PlayOpenEffect() { Play(OpenEffect); }

void ChestEffectController::StopPeekEffect() {
    if (!PeekEffect) return;
    PeekEffect->StopEffect();
    PeekEffect->Object().SetActive(false);
}

void ChestEffectController::PlayCloseEffect() {
    SoundManager::PlaySFX("tap_chest");
    Play(CloseEffect);
}

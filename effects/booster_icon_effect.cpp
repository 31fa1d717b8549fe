/*
 * Gives one emitter its picture and its bursts before the effect is played; a missing emitter, an
 * empty picture or a count below 1 changes nothing.
 */
#include "effects/booster_icon_effect.h"
#include "engine/render/particles.h"

static const Register<BoosterIconEffectController> boosterIcons("BoosterIconEffectController");

void BoosterIconEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(iconEmitterRenderer);
}

void BoosterIconEffectController::SetIconMaterialSprite(std::shared_ptr<engine::Picture> picture) {
    if (iconEmitterRenderer && picture) iconEmitterRenderer->Images = {std::move(picture)};
}

void BoosterIconEffectController::SetBursts(int count, float interval) {
    // With 3 and 0.2, one icon leaves at 0, 0.2 and 0.4 seconds.
    if (count > 0 && iconEmitterRenderer)
        iconEmitterRenderer->Bursts = {{.time = 0, .count = 1, .cycles = count, .interval = interval}};
}

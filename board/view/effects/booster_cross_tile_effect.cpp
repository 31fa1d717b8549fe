/*
 * Fades a tile in, starts the light bars once the fade is over, and undoes both on StopEffect. The
 * tile's alpha at creation is remembered as full strength, and each fade starts from the alpha of
 * that moment.
 */
#include "board/view/effects/booster_cross_tile_effect.h"
#include "effects/light_bar_effect.h"
#include "engine/render/renderer.h"

static const Register<BoosterCrossTileEffectController> registered("BoosterCrossTileEffectController");

void BoosterCrossTileEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(Tile, FadeDuration, PlayOnAwake);
}

void BoosterCrossTileEffectController::OnCreated() {
    _lightBarEmitters = Object().FindAllBelow<LightBarEffect>();
    if (Tile) {
        // Read before the alpha goes to 0, or every fade would aim at 0.
        _originalColor = Tile->Tint();
        Tile->SetAlpha(0);
        if (PlayOnAwake) PlayEffect();
    }
    EffectController::OnCreated();
}

void BoosterCrossTileEffectController::OnDestroyed() {
    // The fade belongs to the tile's object but calls into this one, so it must not outlive it.
    if (Tile) engine::CancelTweens(&Tile->Object());
}

void BoosterCrossTileEffectController::PlayEffect() {
    FadeTile(1);
    PlayLightBarEffects(FadeDuration);
    EffectController::PlayEffect();
}

void BoosterCrossTileEffectController::StopEffect() {
    FadeTile(0);
    StopLightBarEffects();
    EffectController::StopEffect();
}

// From how it looks now: it may have been stopped as soon as it was lit.
void BoosterCrossTileEffectController::FadeTile(float share) {
    if (!Tile) return;
    engine::CancelTweens(&Tile->Object());
    // With a full alpha of 0.8, a stop at 0.4 fades from 0.4 to 0.
    engine::Schedule->Value(&Tile->Object(), Tile->Alpha(), _originalColor.a * share, FadeDuration,
                            [this](float alpha) { Tile->SetAlpha(alpha); });
}

void BoosterCrossTileEffectController::PlayLightBarEffects(float delay) {
    _lights = engine::After(&Object(), delay, [this] {
        for (auto& bar : _lightBarEmitters)
            if (bar) bar->Play();
    });
}
void BoosterCrossTileEffectController::StopLightBarEffects() {
    // Without this, a stop during the fade would be followed by bars that start late.
    _lights.Cancel();
    for (auto& bar : _lightBarEmitters)
        if (bar) bar->Stop();
}

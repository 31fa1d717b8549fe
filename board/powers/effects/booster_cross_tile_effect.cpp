/*
 * Fades a tile in and starts the light bars below this object once the fade is over; stopping
 * fades the tile out and stops the bars at once. Both fades scale the alpha that OnCreated
 * remembers, so it has to run before either.
 */
#include "board/powers/effects/booster_cross_tile_effect.h"
#include "effects/light_bar_effect.h"
#include "engine/render/renderer.h"

static const Register<BoosterCrossTileEffectController> registered("BoosterCrossTileEffectController");

void BoosterCrossTileEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    fields("Tile", Tile);
    fields("FadeDuration", FadeDuration);
    fields("PlayOnAwake", PlayOnAwake);
}

void BoosterCrossTileEffectController::OnCreated() {
    _lightBarEmitters = Object().FindAllBelow<LightBarEffect>();
    if (Tile) {
        // Read before the tile is hidden, or the remembered alpha would be 0 and no fade could
        // show it.
        _originalColor = Tile->Tint();
        Tile->SetAlpha(0);
        // Without a tile PlayOnAwake starts nothing, the light bars included.
        if (PlayOnAwake) PlayEffect();
    }
    EffectController::OnCreated();
}

void BoosterCrossTileEffectController::OnDestroyed() {
    // The fade runs on the tile's object but calls back into this one, so it must not outlive it.
    if (Tile) engine::CancelTweens(&Tile->Object());
    EffectController::OnDestroyed();
}

void BoosterCrossTileEffectController::PlayEffect() {
    FadeTile(0, 1);
    PlayLightBarEffects(FadeDuration);
    EffectController::PlayEffect();
}

void BoosterCrossTileEffectController::StopEffect() {
    FadeTile(1, 0);
    StopLightBarEffects();
    EffectController::StopEffect();
}

void BoosterCrossTileEffectController::FadeTile(float from, float to) {
    if (!Tile) return;
    // With an original alpha of 0.8, half way through fading in the tile stands at 0.4.
    engine::Schedule->Value(&Tile->Object(), from, to, FadeDuration,
                            [this](float share) { Tile->SetAlpha(_originalColor.a * share); });
}

void BoosterCrossTileEffectController::PlayLightBarEffects(float delay) {
    engine::After(&Object(), delay, [this] {
        for (auto& bar : _lightBarEmitters)
            if (bar) bar->Play();
    });
}
void BoosterCrossTileEffectController::StopLightBarEffects() {
    for (auto& bar : _lightBarEmitters)
        if (bar) bar->Stop();
}

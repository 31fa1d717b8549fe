#pragma once
#include "effects/effect_controller.h"

class LightBarEffect;
namespace engine {
class Sprite;
}

// A cell that the cross will take: its ground lights up and stays lit, with lights that run along its sides.
class BoosterCrossTileEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    using EffectController::PlayEffect;
    void PlayEffect() override;
    void StopEffect() override;

    Ref<engine::Sprite> Tile;
    float FadeDuration = 0.5f;
    bool PlayOnAwake = false;

private:
    void FadeTile(float share);
    void PlayLightBarEffects(float delay);
    void StopLightBarEffects();

    Color _originalColor;
    std::vector<Ref<LightBarEffect>> _lightBarEmitters;

    // They begin when the cell is lit.
    Tween _lights;
};
